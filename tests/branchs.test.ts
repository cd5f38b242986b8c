import { expect, inject, test } from 'vitest'
import { keepOnly } from '../demo/merchant'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { productId } from '../demo/merchant/menu/card'
import { startDemo } from '../demo/server'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

test('an address chooses a branch, and the page follows its state', async () => {
  const demo = await startDemo({ dist: inject('dist') })
  const branch = Object.values(demo.merchant.branches).find(({ name }) => name === 'Plateau')!
  openAllDay(branch)

  const path = `#!/guestSelectBranch/${branch.id}/mode=Delivery&duetime=asap`
  const { page, complaints } = await openClient({ demo, path })
  await page.waitForURL('**/#!/home')
  const menu = page.locator('#InformationsMenuDropdown')
  await menu.locator('.infoLink').click()
  await menu.locator('span.branchIsOnline').waitFor()
  const reasons = (): Promise<string[]> => page.evaluate(() => vimo.functions.btnsCheck(false, true))
  // Nothing is in the cart yet.
  expect(await reasons()).toEqual(['hasMeal_error'])

  const lastActive = new Date(Date.now() - 31 * 60_000).toISOString()
  // The server says so at once, and again after the reload below.
  Object.assign(branch, { health: 'FAIL', lastActive })
  demo.push('branchs/branchStatusChange', { id: branch.id, health: 'FAIL', lastActive })
  await menu.locator('span.branchIsOffline').waitFor()
  expect(await reasons()).toEqual(['branch_is_down', 'hasMeal_error'])

  await page.evaluate(() => vimo.modules.cart.openHours())
  const days = page.locator('#openHours .businessHours tr')
  await days.first().waitFor()
  expect(await days.allInnerTexts()).toHaveLength(7)
  expect(await days.first().innerText()).toMatch(/Sunday\s+All day \(24h\)/)

  // No need to wait for the cart to be written.
  await page.evaluate(() => vimo.modules.cart.update())
  await page.reload()
  await menu.locator('.infoLink').click()
  await menu.locator('span.branchIsOffline').waitFor()
  expect(await page.evaluate(() => vimo.datas.cart)).toMatchObject({
    branch: branch.id,
    mode: 'Delivery',
    duetime: 'asap',
  })
  expect(complaints).toEqual([])
})

test.each([true, false])('who wants another time keeps his restaurant; it is the only one: %s', async (isOnly) => {
  const own = branchId('plateau')
  const { page, demo } = await openClient({
    path: `?branch=${own}&mode=Carryout&duetime=asap`,
    prepare({ merchant }) {
      if (isOnly) keepOnly(merchant, own)
      openAllDay(merchant.branches[own]!)
    },
  })
  await page.locator('#productsPage .ItemContainer').first().waitFor()
  const { configs } = structuredClone(demo.merchant.branches[own]!)
  // The kitchen closes while he orders.
  for (const mode of Object.values(configs!.modes!))
    mode!.hours = Array(7).fill({ status: 'open', rows: [{ enabled: '1', start: 1, end: 2 }] })
  demo.push('branchs/configUpdated', { id: own, configs: configs! })
  await page.evaluate((id) => {
    vimo.datas.cart.customers = [{ crow: 0, items: [{ id, qty: 1 }] }]
    location.hash = '#!/cart'
  }, productId('margherita-md'))
  await page.locator('#fullCart .whyCartBlocked .changeBranch').click()
  await page.locator('#timeDialog .takeTime').waitFor()
  expect(await page.locator('#timeDialog .otherBranch').count()).toBe(isOnly ? 0 : 1)
  expect(await page.evaluate(() => vimo.datas.cart.branch)).toBe(own)
})
