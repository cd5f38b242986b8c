import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openAllDay } from '../demo/merchant/branches'
import { type Demo, startDemo } from '../demo/server'
import type { Cart } from '../www/core/records'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

interface HostMessage {
  module: string
  action: string
  datas?: unknown
}
interface Host {
  /** The host's page. */
  page: Page
  demo: Demo
  complaints: string[]
  /** Runs in the client's frame. */
  client: Page['evaluate']
  /** How often the client has loaded. */
  loads: () => number
  heard: () => Promise<string[]>
}

async function openServer(): Promise<Demo> {
  const demo = await startDemo({ dist: inject('dist') })
  demo.merchant.options.menu!.guestCheckout = { enabled: '0' }
  for (const branch of Object.values(demo.merchant.branches)) openAllDay(branch)
  return demo
}
const branchOf = ({ merchant }: Demo, name: string): string =>
  Object.values(merchant.branches).find((branch) => branch.name === name)!.id

/** A host page that says the same whenever the client reports ready. */
async function openHost(demo: Demo, messages: HostMessage[], path = '/'): Promise<Host> {
  const { page, complaints } = await openClient({ demo, path: 'changelog.json' })
  const body = `
    import { connect, WindowMessenger } from '/host/penpal.js'
    globalThis.heard = []
    const frame = document.getElementById('frame')
    const msg = async (text) => {
      const { module, action } = JSON.parse(text)
      heard.push(module + '/' + action)
      if (module !== 'system' || action !== 'init') return
      const client = await connection.promise
      for (const message of ${JSON.stringify(messages)}) client.msg(JSON.stringify(message))
    }
    frame.src = '${path}'
    const messenger = new WindowMessenger({ remoteWindow: frame.contentWindow, allowedOrigins: [location.origin] })
    const connection = connect({ messenger, methods: { msg } })`
  await page.route('**/host/host.js', (route) => route.fulfill({ contentType: 'text/javascript', body }))
  // The first page is nobody's.
  complaints.length = 0
  let loads = 0
  page.on('request', (request) => {
    if (request.isNavigationRequest() && request.frame() !== page.mainFrame()) loads++
  })
  await page.goto(`${demo.url}/host`)
  const frame = page.frames()[1]!
  return {
    page,
    demo,
    complaints,
    client: frame.evaluate.bind(frame) as Page['evaluate'],
    loads: () => loads,
    heard: () => page.evaluate(() => (globalThis as unknown as { heard: string[] }).heard),
  }
}

const setParams = (datas: object): HostMessage => ({ module: 'system', action: 'setParams', datas })
const cartOf = ({ client }: Host): Promise<Partial<Cart>> =>
  client(() => {
    const { branch, duetime, mode } = vimo.datas.cart
    return { branch, duetime, mode }
  })

test.each([
  ['all of it', (choice: object) => [setParams(choice)], '#!/category/featured'],
  ['a mode', () => [setParams({ mode: 'Carryout' })], '#!/home'],
  ['a mode for the cart', () => [{ module: 'cart', action: 'mode', datas: 'Carryout' }], '#!/home'],
])('what a host page chooses at the first moment counts: %s', async (_, say, hash) => {
  const demo = await openServer()
  const choice = { branch: branchOf(demo, 'Plateau'), mode: 'Carryout', duetime: 'asap' }
  const session = demo.hold('sessions/init')
  const host = await openHost(demo, say(choice))
  await expect.poll(host.heard).toContain('system/init')
  await host.page.waitForTimeout(300)
  session.release()
  await expect.poll(host.heard).toContain('system/hashChanged')
  await expect.poll(() => host.client(() => location.hash)).toBe(hash)
  expect(await cartOf(host)).toMatchObject(hash === '#!/home' ? { mode: 'Carryout' } : choice)
  expect(host.complaints).toEqual([])
})

test('a host page that names a category each time the client is ready loads it once', async () => {
  const demo = await openServer()
  const params = { branch: branchOf(demo, 'Plateau'), mode: 'Carryout', duetime: 'asap', category: 'featured' }
  const host = await openHost(demo, [setParams(params)])
  const products = host.page.frameLocator('#frame').locator('#productsPage .ItemContainer')
  await products.first().waitFor()
  await host.client(() => location.reload())
  await host.page.waitForTimeout(1000)
  await products.first().waitFor()
  expect(host.loads()).toBe(2)

  // Without a branch there is no category to show.
  const other = await openHost(demo, [setParams({ category: 'featured' })])
  await other.page.waitForTimeout(2000)
  await expect.poll(() => other.client(() => location.hash)).toBe('#!/home')
  expect(other.loads()).toBe(1)
})

test('a branch that a host page or an address names brings its own menu, and nothing of another one goes along', async () => {
  const demo = await openServer()
  const [first, second] = [branchOf(demo, 'Plateau'), branchOf(demo, 'Agricola, the coffee counter')]
  const host = await openHost(demo, [setParams({ branch: first, mode: 'Carryout', duetime: 'asap' })])
  const products = host.page.frameLocator('#frame').locator('#productsPage .ItemContainer')
  await products.first().waitFor()
  const drink = Object.values(demo.merchant.products).find(({ clientid }) => clientid === second)!
  const order = (): Promise<void> =>
    host.client(() => {
      const { addToCart } = vimo.modules.products
      const [id] = Object.keys(vimo.datas.products)
      return new Promise((resolve) => addToCart.build.item({ id, cback: (item) => addToCart.isListed(item, resolve) }))
    })
  const isEmpty = (): Promise<boolean> => host.client(() => vimo.modules.cart.isEmpty())
  await order()
  expect(await isEmpty()).toBe(false)
  await host.client(
    (params) => vimo.modules.system.routeMsg({ module: 'system', action: 'setParams', datas: params }),
    { branch: second, mode: 'Carryout', category: drink.divisionid },
  )
  // The customer can still say no.
  const agree = host.page.frameLocator('#frame').locator('#questionModal .yesBtn')
  await agree.waitFor()
  expect(await isEmpty()).toBe(false)
  await agree.click()
  await expect.poll(isEmpty).toBe(true)
  await products.getByText(drink.locales!.en_CA!.name!).first().waitFor()
  expect(await cartOf(host)).toEqual({ branch: second, mode: 'Carryout', duetime: 'asap' })

  await order()
  await host.client((branch) => {
    location.hash = `#!/guestSelectBranch/${branch}/mode=Carryout&duetime=asap`
  }, first)
  await agree.click()
  await expect.poll(isEmpty).toBe(true)
  await products.first().waitFor()
  expect(await cartOf(host)).toMatchObject({ branch: first })
  expect(host.complaints).toEqual([])
})

test('a branch that is gone leads to the start screen', async () => {
  const demo = await openServer()
  const { page } = await openClient({ demo, path: '#!/guestSelectBranch/gone/mode=Carryout&duetime=asap' })
  await page.locator('.welcomePage').waitFor()
  await page.evaluate(() => {
    Object.assign(vimo.datas.cart, { branch: 'gone', mode: 'Carryout', duetime: 'asap' } satisfies Partial<Cart>)
    vimo.modules.cart.saveNow()
    location.hash = '#!/category/featured'
  })
  await page.reload()
  await page.locator('.welcomePage').waitFor()
})

test('an idle kiosk that gives up its branch tells the host so, and no touch of anybody', async () => {
  const demo = await openServer()
  const host = await openHost(demo, [], '/kiosk')
  await host.page.frameLocator('#frame').locator('.kioskBranchPage').waitFor()
  await host.client(
    (branch) => {
      Object.assign(vimo.datas.cart, { branch, mode: 'Carryout' })
      vimo.modules.sessions.inactivityTimer._do()
    },
    branchOf(demo, 'Plateau'),
  )
  await expect.poll(host.heard).toContain('branch/clear')
  const heard = await host.heard()
  expect(heard.slice(heard.indexOf('session/inactive'))).not.toContain('screensaver/hide')
})
