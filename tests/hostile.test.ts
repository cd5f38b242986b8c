import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import type { Demo } from '../demo/server'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root
declare const ran: string[]

/** What people and merchants write, by the names of its fields or of the group that holds it by language. */
const isWritten = (path: string): boolean =>
  /(name|alias|business|street|apartment|note|city|label|description|ingredients|message|custom|issuer|refund|memos\.\d+)(\.[a-z]{2}_CA)?$/.test(
    path,
  )
/** Markup that acts, as it is and as character references. */
const hostile = (path: string): string =>
  ` & <img src=x onerror="ran.push('${path}')"> {{x}} &lt;img src=x onerror="ran.push('${path}')"&gt;`
/** The same, as somebody reads it who sees it as it was written. */
const read = ' & <img src=x onerror="ran.push('

function spoil(record: object, path = ''): void {
  for (const [key, value] of Object.entries(record)) {
    const at = `${path}.${key}`
    if (typeof value === 'string' && isWritten(at)) Object.assign(record, { [key]: value + hostile(at) })
    else if (typeof value === 'object' && value) spoil(value, at)
  }
}

function prepare({ merchant }: Demo): void {
  const { accounts, branches, categories, infos, options, products, promotions } = merchant
  for (const branch of Object.values(branches)) openAllDay(branch)
  spoil({ accounts, branches, categories, infos, options, products, promotions })
}

const goTo = (page: Page, route: string): Promise<void> =>
  page.evaluate((hash) => {
    location.hash = `#!/${hash}`
  }, route)

test('nothing that records, messages or the address say runs, and texts show as they were written', async () => {
  const { page, demo, complaints } = await openClient({ path: 'favicon.ico', prepare })
  await page.route('**/x', (route) => route.fulfill({ status: 404 }))
  await page.addInitScript(() => Object.assign(globalThis, { ran: [] }))
  await page.goto(demo.url)
  await signIn(page)
  const pizza = productId('margherita-md')
  await page.evaluate(
    ([branch, id]) => {
      const items = [{ id, qty: 1 }] as never[]
      Object.assign(vimo.datas.cart, { branch, mode: 'Delivery', duetime: 'asap', customers: [{ crow: 0, items }] })
      vimo.datas.cart.userAddress = Object.keys(vimo.datas.user!.addresses!)[0]!
      vimo.modules.cart.update()
    },
    [branchId('plateau'), pizza] as const,
  )
  /** The screens, each with a place of a text that is plain. */
  const screens: [route: string, place: string][] = [
    ['category/featured', '.ProductsList .ProductName'],
    [`product/${pizza}`, '.productPage h1'],
    ['cart', '#fullCart .product_name_span'],
    ['cart/selectAddress', '.colwrapper'],
    ['checkout', '#checkoutPage .customerName'],
    ['checkout', '#checkoutPage blockquote'],
    ['account', '.userAccountInfos td'],
    ['account', '.cardLabel'],
    ['account/orderHistory', '#orderHistory'],
    ['account/order/latest', '.orderDetailsPage blockquote'],
    ['account/savedOrders', '.colwrapper'],
  ]
  for (const [route, place] of screens) {
    await goTo(page, route)
    await page.locator(place, { hasText: read }).first().waitFor()
    // No sign of a text is written as a reference twice.
    expect(await page.locator('body').innerText(), route).not.toContain('&amp;')
  }

  demo.control('toastr', { type: 'info', message: hostile('message'), title: hostile('title') })
  demo.push('account/verifyEmail', { bounced: { status: { id: '550', description: hostile('bounced') } } })
  for (const id of ['__proto__', 'constructor', `x"]'`]) {
    demo.push('products/stockUpdate', { id, units: 1 })
    demo.push('products/imageUpdate', { id, image: 'x' })
    demo.push('branchs/settings.set', { id: branchId('plateau'), path: `${id}.ran`, value: 'x' })
    demo.push('system/configUpdate', { field: `${id}.ran`, value: 'x' })
    for (const route of ['product', 'category', 'account/order']) {
      await goTo(page, `${route}/${encodeURIComponent(id)}`)
      await page.waitForTimeout(150)
    }
  }
  const order = Object.values(demo.merchant.accounts).flatMap(({ orders }) => Object.keys(orders))[0]!
  await page.evaluate((id) => vimo.modules.orders.confirmationEmail.show(id), order)
  await page.locator('.colwrapper table', { hasText: read }).waitFor()
  const changed = (): Promise<string[]> => page.evaluate(() => [...Object.keys(Object.prototype), ...ran])
  expect(await changed()).toEqual([])
  // All e-mails and tickets.
  await page.goto(`${demo.url}/host/emails/en_CA`)
  await page.locator('#posFailed', { hasText: read }).waitFor()
  expect(await changed()).toEqual([])
  expect(complaints.filter((text) => !text.includes('404'))).toEqual([])
})
