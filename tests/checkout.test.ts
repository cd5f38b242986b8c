import { expect, test } from 'vitest'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { id } from '../demo/merchant/id'
import { productId } from '../demo/merchant/menu/card'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

test('an order is looked over and paid: what is missing is a tap away, and nothing that was typed is lost', async () => {
  const [branch, faraway] = [branchId('plateau'), branchId('saint-roch')]
  const { page, demo, complaints } = await openClient({
    context: { viewport: { width: 390, height: 844 }, hasTouch: true, locale: 'en-CA' },
    prepare: ({ merchant }) => {
      for (const one of [branch, faraway]) openAllDay(merchant.branches[one]!)
    },
  })
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await signIn(page)
  const [pizza, water] = [productId('margherita-md'), productId('sparkling-water')]
  await page.evaluate(
    ([context, items]) => {
      Object.assign(vimo.datas.cart, context, { customers: [{ crow: 0, items }] })
      location.hash = '#!/checkout'
    },
    [
      { branch, mode: 'Delivery', duetime: 'asap', userAddress: id('address', 'home') },
      [
        { id: pizza, qty: 2 },
        { id: water, qty: 1 },
      ] as never[],
    ] as const,
  )
  const button = page.locator('.checkoutPageSubmit')
  const field = (name: string): ReturnType<typeof page.locator> => page.locator(`[name="checkout.${name}"]`)
  const isReady = (ready: boolean): Promise<void> => expect.poll(() => button.isEnabled()).toBe(ready)

  // The notice leads to the ways to pay, with the keyboard too.
  await page.locator('.whyNoSend .noPayMeth').tap()
  await page.locator('.payChoice:focus').waitFor()
  await page.locator('.payChoice[value="new"]').tap()
  await field('memos[]').first().fill('No onions')
  // The keyboard of an app makes the page smaller: the field stays in sight while it is filled in.
  for (const height of [315, 508]) {
    await page.setViewportSize({ width: 320, height })
    await field('cc.newcc.ccnumber').fill('4242 4242 4242 4241')
    const isCovered = field('cc.newcc.ccnumber').evaluate((input) => {
      input.scrollIntoView({ block: 'end' })
      const { bottom, left } = input.getBoundingClientRect()
      return document.elementFromPoint(left + 20, bottom - 5) !== input
    })
    expect([height, await isCovered]).toEqual([height, false])
  }
  await page.setViewportSize({ width: 390, height: 844 })
  await field('cc.newcc.cvv').fill('123')
  await page
    .locator('.grp-ccnumber .input-status-message:visible, .form-group-type-creditcard .input-status-message:visible')
    .waitFor()
  await field('cc.newcc.ccnumber').fill('5555 5555 5555 4444')
  await isReady(false)
  // The card of this very month is good, once somebody has looked at its date.
  await page.locator('.whyNoSend .paymentMissing').tap()
  await isReady(true)
  // All digits can be read beside the sign that they are right.
  await page.setViewportSize({ width: 360, height: 640 })
  expect(await field('cc.newcc.ccnumber').evaluate((input) => input.scrollWidth - input.clientWidth)).toBe(0)
  await page.setViewportSize({ width: 390, height: 844 })

  // Whoever goes from the tip straight to the button sees what it comes to before he pays it.
  await field('amount.tip').fill('15%')
  await field('amount.tip').press('Enter')
  await page.locator('.whyNoSend .paymentMissing', { hasText: 'montant' }).waitFor()
  await page.locator('.tipRow .input-status-message:visible').waitFor()
  await field('amount.tip').fill('1550')
  await button.tap()
  await expect.poll(() => button.textContent()).toMatch(/\b15\d\d[.,]/)
  expect(demo.received.filter(({ name }) => name === 'checkout/submitOrder')).toEqual([])
  await page.locator('[data-tip="15"]').tap()
  await field('amount.tip').press('Enter')
  const total = await page.evaluate(() => vimo.datas.cart.total!)
  await expect.poll(() => button.textContent()).toContain(total.toFixed(2).replace('.', ','))

  // The branch closes and opens, and something has run out: it leaves the order right here.
  demo.push('branchs/branchStatusChange', { id: branch, online: false })
  await page.locator('.whyNoSend .offLine:visible').waitFor()
  demo.push('branchs/branchStatusChange', { id: branch, online: true })
  await isReady(true)
  await page.evaluate((gone) => {
    Object.assign(vimo.datas.products[gone]!, { enabled: '0' })
    vimo.modules.cart.update()
  }, water)
  await isReady(false)
  await page.locator('.orderContent .removeProduct').tap()
  await isReady(true)
  const form = await page.evaluate(() => vimo.forms.read('#checkoutPage form'))
  expect(form).toMatchObject({
    checkout: {
      memos: ['No onions', '', ''],
      cc: { select: 'new', newcc: { ccnumber: '5555-5555-5555-4444', cvv: '123', lastname: 'Tremblay' } },
      amount: { tip: '5.14' },
    },
  })
  expect(await page.evaluate(() => vimo.datas.cart.tip)).toBe(5.14)

  // He would pick it up in another city, and then wants it brought after all: by the branch that delivers to him.
  await field('mode').selectOption('Carryout')
  await page.evaluate((id) => vimo.modules.branchs.branchSelect(id, null, '#!/checkout'), faraway)
  await page.locator('.orderInfos', { hasText: 'Saint-Roch' }).waitFor()
  expect(await field('mode').locator('option').count()).toBe(3)
  await field('mode').selectOption('Delivery')
  await page
    .locator('.whyCartBlocked [data-error="address_not_served"]:visible', { hasText: '4455 rue Fabre' })
    .waitFor()
  await page.locator('.orderFromServer').tap()
  await page.locator('.orderInfos', { hasText: 'Plateau' }).waitFor()
  await expect
    .poll(() => page.evaluate(() => vimo.datas.cart))
    .toMatchObject({ branch, mode: 'Delivery', deliveryFees: 2.99 })
  await isReady(true)

  // Another way to pay begins without a tip, and the card that was typed stays here.
  await page.locator('.payChoice[value="cash"]').tap()
  await isReady(true)
  expect(JSON.stringify(await page.evaluate(() => vimo.forms.read('#checkoutPage form')))).not.toContain('4242')
  // A price changes: the customer hears of it, and what the button names is what is charged.
  Object.assign(demo.merchant.products[pizza]!.price!, { Delivery: '16.00' })
  demo.push('products/productUpdate', { id: pizza })
  await page.getByText('Certains prix ont changé').first().waitFor()
  // What the branch takes no more is no longer on offer.
  const { configs } = demo.merchant.branches[branch]!
  configs!.pos!.invoice!.options!.cod!.card = { enable: 'false' }
  demo.push('branchs/configUpdated', { id: branch, configs: configs! })
  await page.locator('.payChoice[value="card"]').waitFor({ state: 'detached' })
  await isReady(true)
  const shown = await page.evaluate(() => vimo.datas.cart.total)
  await button.tap()
  await expect
    .poll(() => Object.values(demo.merchant.book)[0]?.order)
    .toMatchObject({ total: shown, amounts: { tip: 0 } })
  expect(complaints).toEqual([])
})
