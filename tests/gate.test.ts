import { expect, inject, test } from 'vitest'
import { openAllDay } from '../demo/merchant/branches'
import { startDemo } from '../demo/server'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

test('the order buttons end up right, whatever comes late and in whatever order', async () => {
  const demo = await startDemo({ dist: inject('dist') })
  const { branches, options } = demo.merchant
  const branch = Object.values(branches).find(({ name }) => name === 'Plateau')!
  openAllDay(branch)
  const { page } = await openClient({ demo, path: `#!/guestSelectBranch/${branch.id}/mode=Delivery&duetime=asap` })
  await page.waitForURL('**/#!/category/featured')
  // An order that could go on, on the page that says what stands in its way.
  // Pizzas are sold at any hour, lunches aren't.
  const meal = Object.values(demo.merchant.products).find(({ isMeal, type }) => isMeal && type?.main === 'pizza')!
  await page.evaluate((id) => {
    Object.assign(vimo.datas.cart, { hasMeal: true, subtotal: 100 })
    vimo.datas.cart.customers[0]!.items.push({ id, qty: 5 })
    vimo.modules.cart.saveNow()
    location.hash = '#!/cart'
  }, meal.id)
  const sessionid = await page.evaluate(() => vimo.vars.sessionID)
  // Only a button that somebody else looks after tells: to ask the gate would make it look.
  await page.addInitScript(() =>
    addEventListener('DOMContentLoaded', () => {
      document.body.insertAdjacentHTML(
        'beforeend',
        '<button class="vimocanblock nextStepBtn" id="order" disabled>Order</button>',
      )
    }),
  )
  const isBlocked = (blocked: boolean): Promise<unknown> =>
    page.waitForFunction((wanted) => document.querySelector<HTMLButtonElement>('#order')?.disabled === wanted, blocked)

  const arrivals = {
    options: () => demo.push('system/getSiteOptions', options),
    branches: () => demo.push('system/getBranchs', branches),
    health: () => demo.push('branchs/branchStatusChange', { id: branch.id, online: true, enabled: true, health: 'OK' }),
  }
  // The session opens, and what the server sends after it is left to the test.
  demo.disturb('sessions/init', { reply: { sessionid } })
  for (const late of ['options', 'branches', 'health'] as const) {
    await page.reload()
    await page.waitForFunction(() => vimo.socketStatus === 'Connected')
    for (const [name, arrive] of Object.entries(arrivals)) if (name !== late) arrive()
    // Long enough for whatever follows what has come.
    await page.waitForTimeout(300)
    if (late === 'branches') expect(await page.locator('#order').isDisabled()).toBe(true)
    arrivals[late]()
    await isBlocked(false)
  }

  demo.push('branchs/branchStatusChange', { id: branch.id, online: false })
  await isBlocked(true)
  demo.push('system/getBranchs', branches)
  await isBlocked(false)
})
