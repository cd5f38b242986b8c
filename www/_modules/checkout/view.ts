import { abroad } from '../../core/abroad'
import { cleanNames } from '../../core/clean'
import { customerNames, nameAt } from '../../core/customer'
import { $ } from '../../core/dom'
import { atHand } from '../../core/late'
import { escapeMarkup, textOf } from '../../core/markup'
import { addressOf, destinationOf } from '../../core/rules/delivery'
import { toFixed, toNumber } from '../../core/rules/money'
import { dayjs } from '../../core/time/dates'
import { vimo } from '../../core/vimo'
import type { AddressRecord, Phone } from '../account/protocol'
import { soonest } from '../branchs/hours'
import { isOnlyBranch } from '../branchs/selection'
import { sortAddresses } from '../cart/modules/main/fcts'
import { amountLines } from '../cart/rules/amountLines'
import type { CustomerView } from '../cart/rules/display'
import { customerLines, sumsNow } from '../cart/sums'
import '../account/wallet'
import type { LoyaltyCardView } from '../loyalty/protocol'
import { guestOf } from './fcts'
import { hasTerminal } from './kioskHost'
import { possibleModes } from './modes'
import { followedOrder } from './modules/journey/journey'
import { type PaymentModel, paymentModel } from './rules/payment'

/** Who orders, and where: a card is mostly his own. */
interface Owner {
  firstname: string
  lastname: string
  address: string
  city: string
  zipcode: string
  state: string
  country: string
}

interface Places {
  /** Cards are read beside the kiosk. */
  hasTerminal: boolean
  countries: { value: string; label: string }[]
  states: { groups: { label: string; cls: string; values: { value: string; label: string }[] }[] }
}

const money = (amount: unknown): string => toFixed(toNumber(amount), 2)
const unlessZero = (amount: unknown): string | 0 => toNumber(amount) && money(amount)

export const isGuest = (): unknown => guestOf(vimo.datas.cart, vimo.datas.user)
export const needsAddress = (): boolean => ['Delivery', 'Catering'].includes(vimo.datas.cart.mode ?? '')

/** Where the order goes; nothing for one that is fetched at the branch. */
export const destination = (): AddressRecord | undefined => destinationOf(vimo.datas.cart, vimo.datas.user)

/** The number at which the customer can be reached about this order. */
export function phoneOf(): Phone | '' {
  const { cart, user } = vimo.datas
  const number = cart.guestInfos?.signup?.phone
  if (number) return { type: 'home', number }
  const phone = vimo.modules.account.getUserPhone(user, user?.addresses?.[cart.userAddress ?? ''])
  return typeof phone === 'object' && phone.number ? phone : ''
}

/** Where the owner of a card lives: mostly where the order goes, else where his orders usually go. */
function homeOf(address?: AddressRecord): AddressRecord {
  const { cart, user } = vimo.datas
  if (cart.mode === 'Delivery' && address) return address
  return addressOf(cart, user) ?? sortAddresses(user?.addresses)[0] ?? {}
}

/** The names of whoever orders. Somebody without an account has told one for this order, also at a kiosk. */
function namesNow(): ReturnType<typeof customerNames> {
  const { cart, user } = vimo.datas
  const told = isGuest() ? cart.guestInfos?.signup : user?.id ? user : cart.anonymous
  return customerNames(told ?? {})
}

function ownerOf(address?: AddressRecord): Owner {
  const { branch } = vimo.datas.cart
  const { firstname, lastname } = namesNow()
  const at = homeOf(address)
  // Most who fetch their order live around there.
  const near = vimo.datas.branchs[branch ?? '']?.address
  return {
    firstname,
    lastname,
    address: at.street ? streetOf(at) : '',
    city: at.city ?? '',
    zipcode: at.zipcode ?? '',
    state: at.state ?? near?.state ?? '',
    country: at.country ?? near?.country ?? '',
  }
}

const streetOf = ({ stnumber, street }: AddressRecord): string => [stnumber, street].filter(Boolean).join(', ')

/** The address in lines, as markup. */
function linesOf(address: AddressRecord): string {
  const { alias, apartment, city, zipcode } = address
  const lines = [
    alias,
    streetOf(address) + (apartment ? `, #${apartment}` : ''),
    [city, zipcode].filter(Boolean).join(', '),
    abroad(address),
  ]
  return lines
    .filter(Boolean)
    .map((line) => escapeMarkup(line!))
    .join('<br>')
}

function whereTo(address?: AddressRecord): {
  customerInfos_address: string
  customerInfos_near: string | false
  customerInfos_note: string | false
} {
  const { cart } = vimo.datas
  const isDelivered = cart.mode === 'Delivery' && !!address
  const pickup =
    cart.mode === 'Catering' ? 'cart.catering.fields.deliveryAddress.takeout' : `system.fields.mode.${cart.mode}`
  return {
    customerInfos_address: address ? linesOf(address) : textOf(pickup),
    customerInfos_near: isDelivered && (address.near ?? ''),
    customerInfos_note: isDelivered && (address.note ?? ''),
  }
}

function branchInfos(): object | false {
  const { branchs, cart } = vimo.datas
  const branch = branchs[cart.branch ?? '']
  if (!branch || vimo.cfg.site.mode === 'retail') return false
  const { stnumber, street, city, zipcode: zip } = branch.address ?? {}
  return { branch: branch.name, stnumber, street, city, zip, tel: vimo.modules.branchs.functions.branchPhone(branch) }
}

/** A catering is due at the moment that was agreed upon. */
function agreedTime(): { value: number; date: string; text: string } | false {
  const { catering, duedate, mode } = vimo.datas.cart
  const agreed = mode === 'Catering' && (catering?.duedate ?? duedate)
  if (!agreed) return false
  const moment = dayjs(agreed)
  return {
    value: moment.hour() * 60 + moment.minute(),
    date: moment.format('YYYY-MM-DD'),
    text: moment.format('HH:mm'),
  }
}

/** What the order comes to, as texts with 2 decimals. */
export function amountsNow() {
  const { cart } = vimo.datas
  const withFees = toNumber(cart.subtotal) + toNumber(cart.deliveryFees)
  return {
    subtotal: money(withFees),
    newSubtotal: money(withFees - toNumber(cart.discount)),
    discount: unlessZero(cart.discount),
    deliveryFees: unlessZero(cart.deliveryFees),
    custDelFees: unlessZero(cart.custDelFees),
    tip: money(cart.tip),
    total: money(cart.total),
    taxlist: cart.taxlist ?? [],
    amountLines: amountLines(sumsNow()),
    ...(cart.useDeposit && {
      useDeposit: [true] as const,
      depositpct: cart.depositpct,
      depositamt: money(cart.depositamt),
    }),
  }
}

/** The merchant's registration numbers, which an invoice has to name: markup, for taxes have a name in each language. */
function taxNumbers(): string {
  const { branchs, cart } = vimo.datas
  return Object.entries(branchs[cart.branch ?? '']?.configs?.taxes ?? {})
    .filter(([, number]) => number)
    .map(([code, number]) => `${textOf(`system.taxs.${code.toUpperCase()}`)}: ${escapeMarkup(String(number))}`)
    .join(' | ')
}

/** The customer's loyalty and gift cards, with what is left on them. */
export const loyaltyCards = (): (LoyaltyCardView & { amount: string })[] =>
  atHand(vimo.modules.loyalty.userCards)().map((card) => ({
    ...card,
    amount: vimo.functions.financial.parseSymbol(money(card.balance)),
  }))

/** What the customer may pay with now. */
export function waysToPay(): PaymentModel {
  const { cfg, datas, modules } = vimo
  const { branchs, options, user } = datas
  // The cart may hold something else by the time that an order is paid anew.
  const order = $('#timeline').length ? followedOrder() : undefined
  const cart = order ? { ...datas.cart, branch: order.branchid, mode: order.mode } : datas.cart
  return paymentModel({
    options,
    branch: branchs[cart.branch ?? ''],
    cart,
    user,
    loyaltyCards: loyaltyCards(),
    balance: atHand(modules.account.prepaid).balance.get(),
    points: modules.account.getPosBalance(),
    isAnonymous: modules.checkout.isAnonymous(),
    isKiosk: !!cfg.kiosk,
    isRetail: cfg.site.mode === 'retail',
    modes: possibleModes(cart.branch),
  })
}

/** The same, with all else that the templates of the payment show. */
export const paymentNow = (): PaymentModel & Places & { guestCheckout: unknown } => ({
  ...waysToPay(),
  ...places(),
  hasTerminal: hasTerminal(),
  guestCheckout: isGuest(),
})

function places(): Omit<Places, 'hasTerminal'> {
  const { countries = {}, states } = vimo.datas
  const known = Object.entries(states).filter(([, list]) => list)
  const nameOf = (code: string): string => countries[code]?.name ?? code
  return {
    countries: known
      .map(([code]) => ({ value: countries[code]?.iso ?? code, label: nameOf(code) }))
      .sort((one, other) => one.label.localeCompare(other.label)),
    states: {
      groups: known.map(([code, list]) => ({
        label: nameOf(code),
        cls: `select-state-${code}`,
        values: Object.values(list!).map(({ iso, state }) => ({ value: iso, label: state })),
      })),
    },
  }
}

/** The people of the order with their lines: nothing is copied or moved here. */
export function linesNow(): CustomerView[] {
  const customers = atHand(vimo.modules.cart.formatForDisplay)()
  for (const customer of customers) {
    cleanNames(customer.items)
    const { crow } = customer
    Object.assign(customer, {
      custList: undefined,
      name: nameAt(crow) || (crow === 0 && namesNow().firstname),
      amountLines: customerLines(customer),
    })
  }
  return customers
}

/** The branch takes the order at its due time. */
export const isOpenNow = (): boolean =>
  vimo.cfg.site.mode === 'retail' || vimo.modules.branchs.functions.branchIsOpen({ b: vimo.datas.cart.branch ?? '' })

/** What the templates of the page show. */
export type CheckoutView = ReturnType<typeof viewOf>

export function viewOf() {
  const { cart } = vimo.datas
  const address = destination()
  const payment = paymentNow()
  return {
    ...payment,
    // The tiles of the cards take the place of the list, or there is nothing to choose.
    hasTiles:
      payment.balanceMandatory ||
      (payment.loyaltyMandatory && !!payment.userLoyaltyCards && payment.userLoyaltyCards.length > 0),
    ...amountsNow(),
    ...whereTo(address),
    ...ownerOf(address),
    cart: linesNow(),
    branchIsOpen: isOpenNow(),
    isOnlyBranch: isOnlyBranch(),
    changeAddr: !!isGuest() && cart.mode === 'Delivery',
    orderInfos_address: branchInfos(),
    orderInfos_mode: textOf(`system.fields.mode.${cart.mode}`),
    orderInfos_duetime:
      cart.duetime === 'asap' ? soonest(vimo.datas.branchs[cart.branch ?? ''], cart.mode).text : cart.duetime,
    orderInfos_zone: '',
    tax_numbers: taxNumbers(),
    fav: cart.fav,
    orderName: cart.orderName,
    due: agreedTime(),
    remark: cart.mode === 'Catering' && cart.catering?.remark,
    deliveryAddress: address,
    phone: phoneOf(),
    orderMinAmount: toNumber(cart.orderMinAmount),
    amountMissing: money(toNumber(cart.orderMinAmount) - toNumber(cart.subtotal)),
  }
}
