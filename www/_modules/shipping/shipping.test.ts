/*
 * Checks how carriers' rates are sorted and floored, then drives the shipping module from question
 * to stored result. Requests end in a spy, and answers go straight into the module's event route,
 * so each test decides their order and repetition. The module keeps its current inquiry outside
 * the site object, and a new question that isn't for a single unit replaces it, so the tests start
 * with one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import '../../core/forms'
import '../../core/functions/language'
import type { Cart } from '../../core/records'
import { vimo } from '../../core/vimo'
import { lettersOf, ratesView } from './fcts'
import type { Rate, RateAnswer } from './protocol'
import './shipping'

const rate = (name: string, base: number, days = 2): Rate => ({
  price: { base },
  service: { name },
  serviceStandard: { expectedTransitTime: days },
})

test('rates show from the cheapest on, none below the flat rate, with a day to pack', () => {
  const given = [rate('Regular Parcel', 15), rate('Xpresspost™', 7.25), rate('Priority', 12.4, 1)]
  // The name, the price, the days told to the customer and the day of the month.
  const seen = (flatRate?: string): unknown[] =>
    ratesView(given, flatRate, new Date(2027, 0, 30)).map((one) => [
      one.service.name,
      one.price.base,
      one.expected.days,
      one.expected.date.getDate(),
    ])
  // The flat rate lifts 7.25 to 10 before the sorting. Two days of transit lead from 30 January to
  // 1 February and show as 3 days.
  expect(seen('10')).toEqual([
    ['Xpresspost', 10, 3, 1],
    ['Priority', 12.4, 2, 31],
    ['RegularParcel', 15, 3, 1],
  ])
  expect(seen('').map((one) => (one as unknown[])[1])).toEqual([7.25, 12.4, 15])
  // The view is built from copies: the given rate keeps its sign and its price.
  expect(given[1]).toEqual(rate('Xpresspost™', 7.25))
  expect(lettersOf('Regular Parcel 2')).toBe('RegularParcel')
})

const sent = vi.fn()
const small = { size: { depth: 10, height: 2, width: 5 }, weight: 1 }
const large = { size: { depth: 20, height: 4, width: 5 }, weight: 3 }
const answer = (datas: RateAnswer): void =>
  vimo.modules.shipping.routeEvent({ module: 'shipping', action: 'calculatePrice', datas } as never)
/**
 * Read afresh at each call: the question for the whole cart comes first, those for single units
 * follow.
 */
const questions = (): { bundle: boolean; parcel: RateAnswer['parcel'] }[] => sent.mock.calls.map(([{ datas }]) => datas)
/**
 * Stands in for the display that follows a finished inquiry, so its calls count the inquiries that
 * ended with a result.
 */
const shown = vi.fn()

beforeEach(() => {
  document.body.innerHTML = ''
  vi.useFakeTimers()
  sent.mockReset()
  shown.mockReset()
  openSite({ _emit: sent })
  vimo.modules.shipping.show._init = shown
  vimo.datas.branchs = { shop: { id: 'shop', address: { zipcode: 'h2h 1x1' } } }
  vimo.datas.user = { addresses: {} }
  const items = [
    { id: 'a', qty: 2, shipping: small },
    { id: 'b', qty: 1, shipping: large },
  ]
  // The cart has no measures of its own yet, so the whole parcel is asked for with 1 on each side.
  vimo.datas.cart = { branch: 'shop', customers: [{ crow: 0, items }] } as unknown as Cart
})

// The card's height and weight of 0 must become 1 before the parcel is built, or the cart's 8 and
// 6 would fill the gaps.
test('a unit that nobody has measured weighs nothing of the others', () => {
  const { cart } = vimo.datas
  Object.assign(cart, { shipping: { size: { depth: 20, height: 8, width: 5 }, weight: 6 } })
  cart.customers[0]!.items = [
    { id: 'card', qty: 1, shipping: { size: { depth: 15, height: 0, width: 10 }, weight: 0 } },
  ]
  vimo.modules.shipping.requestDeliveryFees({ to: 'h2x 1y4' })
  answer({ rates: [], to: 'H2X1Y4' })
  expect(questions()[1]!.parcel).toMatchObject({ length: 15, height: 1, width: 10, weight: 1 })
})

test('what no single parcel holds is asked for by the unit, and shows once every answer is there', () => {
  vimo.modules.shipping.requestDeliveryFees({ to: 'h2x 1y4' })
  expect(questions()[0]!.parcel).toMatchObject({ from: 'H2H1X1', to: 'H2X1Y4', length: 1, weight: 1 })
  // An empty answer for the whole parcel starts the questions by unit; its repetition must not
  // start three more.
  answer({ rates: [], to: 'H2X1Y4' })
  // The link brings it twice.
  answer({ rates: [], to: 'H2X1Y4' })
  const units = questions().slice(1)
  expect(units.map(({ bundle, parcel }) => [bundle, parcel!.length, parcel!.weight])).toEqual([
    [true, 10, 1],
    [true, 10, 1],
    [true, 20, 3],
  ])
  const [one, same, other] = units.map(({ parcel }) => parcel!)
  const light = [rate('Slow', 5, 6), rate('Fast', 10, 1), rate('Tiny', 1)]
  const heavy = [rate('Fast', 20.1, 2), rate('Slow', 8, 5)]
  answer({ bundle: true, parcel: other, rates: heavy, to: 'H2X1Y4' })
  // Only one unit has these measures, so the repetition is dropped. The two small units share
  // theirs, and both of their answers count.
  answer({ bundle: true, parcel: other, rates: heavy, to: 'H2X1Y4' })
  answer({ bundle: true, parcel: one, rates: light, to: 'H2X1Y4' })
  expect(shown).not.toHaveBeenCalled()
  answer({ bundle: true, parcel: same, rates: light, to: 'H2X1Y4' })
  expect(shown).toHaveBeenCalledOnce()
  const { parcel, rates, result } = vimo.datas.cart.shipping!.result!
  // Fast costs 20.1 + 10 + 10 and takes the longest time, 2 days; Slow costs 8 + 5 + 5. Tiny is
  // missing for the large unit and falls out.
  expect(rates).toEqual([rate('Fast', 40.1, 2), rate('Slow', 18, 6)])
  expect([parcel!.length, parcel!.weight, result]).toEqual([40, 5, 'success'])
})

test('only the latest question is answered, and a carrier who is silent is told of', () => {
  const { requestDeliveryFees } = vimo.modules.shipping
  requestDeliveryFees({ to: 'H2X 1Y4' })
  requestDeliveryFees({ to: 'V5K 0A1' })
  answer({ rates: [rate('Near', 5)], to: 'H2X1Y4' })
  expect(shown).not.toHaveBeenCalled()
  // The first answer ends the inquiry, so the second finds nobody waiting.
  for (let times = 0; times < 2; times++) answer({ rates: [rate('Far', 50)], to: 'V5K0A1' })
  expect(shown).toHaveBeenCalledOnce()
  expect(vimo.datas.cart.shipping!.result!.rates).toEqual([rate('Far', 50)])
  requestDeliveryFees({ to: 'H2X 1Y4' })
  // The old rates go as soon as a new question is asked, not when its answer comes.
  expect(vimo.datas.cart.shipping!.result).toBeUndefined()
  vi.advanceTimersByTime(30_000)
  expect(vimo.toastr).toHaveBeenCalledWith('error', expect.any(String))
})

test('a rate is chosen for the address of the order; for another one it only tells what that would cost', () => {
  Object.assign(vimo, {
    Date: { get: () => new Date() },
    spin: vi.fn(),
    layout: { outContent: (place: JQuery, html: string) => void $(place).html(html) },
  })
  $.fn.modal = vi.fn()
  // The update never runs its callback, so choosing a rate needs no cart page to redraw.
  Object.assign(vimo.modules, { cart: { update: vi.fn() } })
  document.body.innerHTML = '<div id="noShippingAddrCalculate"><div class="shippingResults"></div></div>'
  vimo.datas.user = { addresses: { home: { id: 'home', zipcode: 'h2x 1y4' } } }
  vimo.datas.cart.userAddress = 'home'
  const { show, requestDeliveryFees } = vimo.modules.shipping
  const ratesTo = (to: string): number => {
    requestDeliveryFees({ to })
    answer({ rates: [rate('Fast', 12)], to })
    // The display is a spy here, so the table has to be drawn by hand.
    show.updateModal()
    return $('.selectShipping').length
  }
  // The elements are evaluated in order: the table is drawn before the link for changing the
  // address is counted.
  expect([ratesTo('K1P 5M7'), $('.changeShippingAddress').length]).toEqual([0, 1])
  expect([ratesTo('H2X 1Y4'), $('.changeShippingAddress').length]).toEqual([1, 0])
  $('.selectShipping').trigger('click')
  expect(vimo.datas.cart.shipping).toMatchObject({ selection: { price: 12 }, selectedFor: { to: 'H2X1Y4' } })
})
