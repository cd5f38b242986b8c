import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { sendParcels } from '../demo/host'
import { branchId, openAllDay } from '../demo/merchant/branches'
import { id } from '../demo/merchant/id'
import { productId } from '../demo/merchant/menu/card'
import type { OrderRecord } from '../www/_modules/checkout/protocol'
import type { Cart } from '../www/core/records'
import { dayjs } from '../www/core/time/dates'
import type { Root } from '../www/core/vimo'
import { openClient, signIn } from './harness'

declare const vimo: Root

const plateau = branchId('plateau')

/** Signs a customer in, and opens the page of his order. */
async function order(page: Page, more: Partial<Cart>): Promise<void> {
  await page.locator('#splashScreen').waitFor({ state: 'hidden' })
  await signIn(page)
  await page.evaluate(
    (record) => {
      Object.assign(vimo.datas.cart, record)
      location.hash = '#!/cart'
    },
    { branch: plateau, duetime: 'asap', ...more },
  )
}
const basket = (qty: number, more: object = {}): Cart['customers'] => [
  { crow: 0, items: [{ id: productId('margherita-md'), qty, ...more }] },
]

test('a catering is quoted, agreed to, opened again and ordered on a day when there is none', async () => {
  const { page, demo, complaints } = await openClient({
    context: { locale: 'fr-CA' },
    prepare({ merchant }) {
      openAllDay(merchant.branches[plateau]!)
      merchant.branches[plateau]!.configs!.modes!.Catering!.hours![new Date().getDay()]!.status = 'closed'
      merchant.pace = 50
    },
  })
  // On a slow link the order shows before the form of the quotation has come.
  let come = (): void => {}
  const isShown = new Promise<void>((resolve) => (come = resolve))
  await page.route(/\/catering-.*\.js/, (route) => isShown.then(() => route.continue()))
  await order(page, { mode: 'Catering', customers: basket(8) })
  await page.evaluate(() => {
    const clock = performance.now.bind(performance)
    performance.now = () => clock() * 50
  })
  await page.locator('#fullCart .ItemContainer').waitFor()
  await page.locator('.blockUIEnabled').first().waitFor({ state: 'detached' })
  await page.evaluate(() => Reflect.deleteProperty(performance, 'now'))
  come()
  const field = (name: string): ReturnType<Page['locator']> => page.locator(`[name="catering.${name}"]`)
  const button = (name: string): ReturnType<Page['locator']> => page.getByRole('button', { name })
  await field('duedate').click()
  // Nobody hears of today's hours who orders for another day.
  expect(await page.locator('.offHoursWarning').isVisible()).toBe(false)
  const day = dayjs().add(2, 'day').format('YYYY-MM-DD')
  if (day.endsWith('-01') || day.endsWith('-02')) await page.locator('[data-vc-arrow="next"]').click()
  await page.locator(`[data-vc-date="${day}"] button`).click()
  await page.locator('.datePopupTime input').fill('12:30')
  await page.locator('.datePopupTime button').click()
  await field('billingAddress').selectOption(id('address', 'home'))
  await field('deliveryAddress').selectOption('takeout')
  await field('remark').fill('Sans noix')
  // Nobody has agreed to it yet.
  await page.evaluate(() => (location.hash = '#!/checkout'))
  await page.waitForURL(/#!\/cart$/)
  await button('Envoyer ma soumission').click()
  expect((await demo.wait('cart/catering.submit')).datas).toMatchObject({
    remark: 'Sans noix',
    cart: { catering: { duedate: `${day} 12:30`, deliveryAddress: 'takeout' } },
  })
  await page.getByText('Avec plaisir! Pains et couverts compris.').first().waitFor()
  // What has been quoted is what he would order.
  await page.locator('.product_subtotal').getByText('13,95$').waitFor()

  // Days later, on another device.
  await page.evaluate(() => vimo.modules.cart.empty())
  await page.locator('.pendingQuotes a').click()
  await page.locator('.editQuote').click()
  await button('Passer ma commande').click()
  await page.waitForURL(/#!\/checkout/)
  await page.locator('.payChoice', { hasText: 'Visa perso' }).click()
  await page.locator('[name^="checkout.cc.existcc"]:visible').fill('123')
  await page.locator('.checkoutPageSubmit').click()
  await expect
    .poll(() => Object.values(demo.merchant.book).map(({ order }) => [order.mode, order.duedatetime]))
    .toEqual([['Catering', `${day} 12:30`]])
  expect((await demo.wait('checkout/submitOrder')).datas.cart.catering).toMatchObject({
    remark: 'Sans noix',
    remarks: [{ remarks: 'Avec plaisir! Pains et couverts compris.' }],
  })
  await page.locator('.pendingQuotes').waitFor({ state: 'detached' })
  expect(complaints).toEqual([])
})

test('a parcel goes by the service that the customer chooses, until there is more to send', async () => {
  const { page, complaints } = await openClient({ prepare: ({ merchant }) => sendParcels(merchant) })
  const shipping = { size: { depth: 30, height: 5, width: 30 }, weight: 0.6 }
  await order(page, { mode: 'Delivery', userAddress: id('address', 'home'), customers: basket(1, { shipping }) })
  const calculator = page.locator('.cartBottomButtonsRight .deliveryCalculator')
  await calculator.waitFor()
  // No branch delivers to the cabin, but a carrier does.
  await page.evaluate((cabin) => vimo.modules.cart.selectAddress.select(cabin), id('address', 'cabin'))
  await page.waitForFunction((cabin) => vimo.datas.cart.userAddress === cabin, id('address', 'cabin'))
  await calculator.click()
  const prices = page.locator('.shippingRates [vimo-lang-price]')
  await prices.first().waitFor()
  // 11.74 for the slowest is less than the flat rate.
  expect(await prices.allTextContents()).toEqual(['12,00$', '13,56$', '29,12$'])
  await page.locator('.selectShipping').nth(1).click()
  await page.locator('.vimoCartContinueBtn').waitFor()
  expect(await page.evaluate(() => vimo.datas.cart.deliveryFees)).toBe(13.56)
  await page.locator('.stepper button').last().click()
  await calculator.waitFor()
  expect(await page.evaluate(() => vimo.datas.cart.deliveryFees)).toBe(0)
  expect(complaints).toEqual([])
})

test('a kiosk asks for a name once, and a phone begins with what there is to do', async () => {
  const kiosk = await openClient({ setting: 'kiosk' })
  const prompt = kiosk.page.locator('#kioskaskAnonymousInfosModal')
  await prompt.waitFor()
  await kiosk.page.keyboard.press('Escape')
  await prompt.locator('.btn-primary').click()
  await prompt.locator('.input-status-message:visible').waitFor()
  await prompt.locator('input').fill('Léa')
  await kiosk.page.keyboard.press('Enter')
  await prompt.waitFor({ state: 'detached' })
  await kiosk.page.evaluate(() => vimo.modules.home.show())
  await kiosk.page.waitForTimeout(300)
  expect([await prompt.count(), await kiosk.page.evaluate(() => vimo.datas.cart.anonymous)]).toEqual([
    0,
    { firstname: 'Léa' },
  ])
  // It stands on what she takes along.
  const printed = kiosk.page.evaluate(
    () => new Promise((print) => Object.assign(window, { _kiosk: { printer: { print } } })),
  )
  await kiosk.page.evaluate(() =>
    vimo.modules.orders.printTicket({ id: '1', mode: 'Carryout', pos_orderid: '12544' } as OrderRecord),
  )
  expect(await printed).toMatchObject({ datas: { text: expect.stringMatching(/Léa,.*Pour emporter.*12<b>544<\/b>/) } })

  const { page, complaints } = await openClient({
    context: { viewport: { width: 390, height: 844 }, hasTouch: true },
    prepare: ({ merchant }) => void (merchant.options.menu!.guestCheckout = { enabled: '0' }),
  })
  const menu = page.locator('.mobileHomeMenu')
  await menu.locator('[data-element="newCustomerBox"]').tap()
  await page.locator('.modeTiles').waitFor()
  expect(await menu.isVisible()).toBe(false)
  await page.locator('.newCustomerBox .homeBackBtn').tap()
  await menu.locator('[data-element="existingCustomerBox"]').tap()
  await page.locator('.existingCustomerBox input').first().waitFor()
  await page.goBack()
  await menu.locator('[data-element="newCustSignUpEmailCheck"]').tap()
  await page.locator('.signinPage .newCustomerBox.isOpen [name="signin.emailcheck.email"]').waitFor()
  expect([...complaints, ...kiosk.complaints]).toEqual([])
})
