import { onCustomerLeaves } from '../../core/customer'
import { $, type Target } from '../../core/dom'
import { join, type Late } from '../../core/late'
import { textOf } from '../../core/markup'
import { dialog } from '../../core/page/dialog'
import { request } from '../../core/request'
import { routed } from '../../core/routed'
import { addressOf } from '../../core/rules/delivery'
import { toCents } from '../../core/rules/money'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import type { CartShipping, ChosenParcel, ShippingSelection } from '../cart/protocol'
import { enabledCarriers } from '../cart/rules/carriers'
import { itemsOf } from '../cart/rules/contents'
import { emptyParcel, parcelNow, postalCode } from '../cart/rules/measures'
import { unitsOf } from '../cart/rules/stock'
import { lettersOf, measuresOf, parcelOf, type RateView, ratesView, sumOf } from './fcts'
import type { Rate, RateAnswer, RateQuestion, ShippingResult } from './protocol'
import './template'

const calculator = '#noShippingAddrCalculate'
const defaultCarrier = 'canadapost'
/** Milliseconds for which a carrier is waited for. */
const patience = 30_000

/** What the carrier is being asked. */
interface Inquiry {
  /** Where the parcel goes. */
  to: string
  /** The single parcels whose answers are still to come, once the carrier takes no parcel that holds them all. */
  awaited?: string[]
  answers: RateAnswer[]
}
let inquiry: Inquiry | undefined
/** The parcel that the rates on show are for. */
let asked: ChosenParcel | undefined
let timer: ReturnType<typeof setTimeout> | undefined

function end(): void {
  clearTimeout(timer)
  inquiry = undefined
}
onCustomerLeaves(end)

/** Whoever has closed the calculator wants no rates any more, wherever he is when they come. */
export function stopAsking(): void {
  if (!$(calculator).length) end()
}

/** The postal code of the order's own address. */
function ownAddress(): string | undefined {
  return addressOf(vimo.datas.cart, vimo.datas.user)?.zipcode
}

function parcelOfCart(): CartShipping {
  const { cart } = vimo.datas
  if (!cart.shipping) emptyParcel({ cart })
  return cart.shipping!
}

/** Asks a carrier for its rates. Each question takes the place of the one before; single parcels belong to the present one. */
function requestDeliveryFees({ to, carrier = defaultCarrier, bundle = false, unit }: RateQuestion = {}): void {
  const { branchs, cart } = vimo.datas
  const places = { from: branchs[cart.branch ?? '']?.address?.zipcode, to: to || ownAddress() }
  const parcel = parcelOf(places, unit, cart.shipping)
  if (bundle) inquiry?.awaited?.push(measuresOf(parcel))
  else {
    end()
    inquiry = { to: parcel.to, answers: [] }
    asked = { ...parcelNow({ branch: branchs[cart.branch ?? ''], cart }), to: parcel.to }
    timer = setTimeout(giveUp, patience)
    delete cart.shipping?.result
  }
  request('shipping/calculatePrice', { bundle, carrier, parcel })
  if ($(calculator).length) vimo.spin(`${calculator} .shippingResults`)
}

/** The carrier takes no parcel that holds the whole order: each unit travels by itself. */
function retry({ datas: { carrier, to } }: { datas: RateAnswer }): void {
  inquiry ??= { to: postalCode(to), answers: [] }
  inquiry.awaited = []
  const destination = to || inquiry.to
  for (const { qty, shipping: item } of itemsOf(vimo.datas.cart.customers)) {
    if (!item) continue
    const { depth, height, width } = item.size ?? {}
    // What is missing would be taken from the cart: a card would weigh as much as the whole order.
    const unit = { depth: depth || 1, height: height || 1, width: width || 1, weight: item.weight || 1 }
    for (let count = unitsOf(qty); count > 0; count--)
      vimo.modules.shipping.requestDeliveryFees({ bundle: true, carrier, to: destination, unit })
  }
  if (!inquiry.awaited.length) finish({ carrier, rates: [] })
}

/** Takes the answer for one unit. What all of them cost together shows when the last one is there. */
function bundle(answer: RateAnswer): void {
  if (!inquiry?.awaited) return
  const { answers, awaited } = inquiry
  const measures = measuresOf(answer.parcel)
  const place = awaited.indexOf(measures)
  // The link may bring an answer twice.
  if (place < 0 && answers.some(({ parcel }) => measuresOf(parcel) === measures)) return
  awaited.splice(Math.max(place, 0), 1)
  answers.push(answer)
  if (!awaited.length) finish(sumOf(answers))
}

function finish({ bundle = false, carrier, parcel, rates = [], to }: RateAnswer): void {
  end()
  const result = rates.length ? 'success' : 'failed'
  const kept: ShippingResult = { bundle, carrier, parcel, rates, ...(bundle && { to }), result }
  parcelOfCart().result = kept
  vimo.modules.shipping.show._init()
}

function giveUp(): void {
  end()
  $(`${calculator} .shippingResults`).empty()
  vimo.toastr('error', textOf('shipping.noAnswer'))
}

/** Makes a rate the one that the order pays. */
function select({ carrier, delay, price, service }: Omit<ShippingSelection, 'time'>): void {
  const { datas, modules } = vimo
  const { cart } = datas
  const time = String(Math.floor(Date.now() / 1000))
  const parcel = parcelOfCart()
  parcel.selection = { carrier, delay, price, service, time }
  parcel.selectedFor = { ...asked }
  Object.assign(cart, { deliveryFees: price, lastChanged: { time } })
  openChoice.close()
  $(calculator).modal('hide')
  modules.cart.update({}, () => modules.cart.main.redraw())
}

/** What the table of the rates shows. */
interface Table {
  carrier: string
  rows: RateView[]
  /** They are for another address than that of the order: they tell what it would cost, and none can be chosen. */
  isElsewhere?: boolean
}

function isElsewhere(): boolean {
  const own = postalCode(ownAddress())
  return !!own && !!asked?.to && asked.to !== own
}

const show = {
  _init(): void {
    if ($(calculator).length) show.updateModal()
    else show.selectServiceModal()
  },

  _str: lettersOf,

  formatForDisplay: (rates: Rate[]): RateView[] =>
    ratesView(rates, vimo.datas.options.shipping?.flatrate, vimo.Date.get()),

  /** Shows the rates in an element. A tap on one of them chooses it. */
  render({ el, opts, isModal }: { el: Target; opts: Table; isModal?: boolean }): void {
    const view = { ...opts, hasRows: opts.rows.length > 0 }
    const text = render('shippingResults', () => template.shipping.results.table(), view)
    vimo.layout.outContent(el, text)
    const place = $(el as JQuery)
    if (isModal) place.closest('.modal').modal('show')
    place
      .find('.selectShipping')
      .off('click')
      .on('click', ({ currentTarget }) => {
        const { carrier, cost, delay, service } = (currentTarget as HTMLElement).dataset
        vimo.modules.shipping.select({
          carrier: carrier || false,
          delay: delay || false,
          price: toCents(cost),
          service: service || false,
        })
      })
    place
      .find('.changeShippingAddress')
      .off('click')
      .on('click', () => {
        openChoice.close()
        $(calculator).modal('hide')
        vimo.modules.cart.selectAddress.change()
      })
  },

  /** Shows the rates in a dialog of their own. */
  selectServiceModal: (): void => openChoice(),

  /** Shows the rates where the customer has asked for them. */
  updateModal(): void {
    show.render({ el: `${calculator} .shippingResults`, opts: tableNow() })
  },
}

const openChoice = dialog({
  markup: () => render('selectShippingService', () => template.shipping.results.selectServiceModal()),
  bind: (element) => show.render({ el: element.find('.shippingResults'), opts: tableNow() }),
})

function tableNow(): Table {
  const { carrier, rates = [] } = vimo.datas.cart.shipping?.result ?? {}
  return { carrier: show._str(carrier), rows: show.formatForDisplay(rates), isElsewhere: isElsewhere() }
}

const shipping = {
  routeEvent: routed<'shipping'>({
    calculatePrice(answer, message) {
      const { modules } = vimo
      if (!inquiry) return vimo.log('D', 'Nobody waits for these rates any more')
      // The customer has asked for another place since.
      const to = answer.to ?? answer.parcel?.to
      if (to && postalCode(to) !== inquiry.to) return
      if (answer.bundle) modules.shipping.bundle(answer)
      else if (inquiry.awaited) vimo.log('D', 'The carrier has refused the whole parcel before')
      else if (answer.rates?.length) finish(answer)
      else modules.shipping.retry(message)
    },
  }),
  getEnabledCarriers: (): string[] => enabledCarriers(vimo.datas.options),
  requestDeliveryFees,
  retry,
  bundle,
  select,
  show,
}
join(vimo.modules, { shipping })

declare module '../../core/vimo' {
  interface Modules {
    /** Rates of carriers, for shops that send parcels. */
    shipping: Late<typeof shipping>
  }
}
