import type { BranchRecord, Cart, CustomerRecord, ProductRecord, SiteOptions } from '../../core/records'
import { addressOf, countsZones, isServed } from '../../core/rules/delivery'
import { isOn, overrideOf } from '../../core/rules/flags'
import { isGuest } from '../../core/rules/guests'
import { toNumber } from '../../core/rules/money'
import type { Phone } from '../account/protocol'
import type { BranchStatus } from '../branchs/fcts'
import { isEmpty } from '../cart/fcts'
import { chosenService, enabledCarriers } from '../cart/rules/carriers'
import { unitsLeft } from '../cart/rules/stock'

/** What the order gate looks at. */
export interface GateFacts {
  cart: Cart
  branch?: BranchRecord
  /** The answers of the branch checks; none for a branch that nobody knows. */
  status?: BranchStatus
  options: SiteOptions
  isShop: boolean
  /** A kiosk on which nobody needs an account. */
  isAnonymous: boolean
  customer: CustomerRecord | null
  /** The address of the page that shows, such as "#!/checkout". */
  route: string
  isConnected: boolean
  /** Whole minutes between the clocks of the device and of the server. */
  drift: number
  /** An order is on its way to the server. */
  isSending: boolean
  /** What was sent last was an order or its payment. */
  hasOrdered: boolean
  /** The server has the order, and it waits for another try to pay: what the cart holds now is no part of it. */
  isPayingAgain: boolean
  product(id: string): ProductRecord | undefined
  /** The checkout's judgement of the customer's address for an order of this size; it shows its own notice. */
  isEmailValid(): boolean
  /** The merchant has offered the quotation as it is. */
  isQuoteAgreed(): boolean
  /** The checkout's judgement of what was entered to pay with. */
  isPaymentReady(): boolean
  /** The number at which the customer can be reached; its absence shows a notice of its own. */
  phone(): Phone | undefined
}

interface Reason {
  code: string
  /** The customer can mend it in the cart: the buttons that lead on lead back there. */
  inCart?: true
  /** It stands in the way of a payment too, whatever is paid for. */
  ofPayment?: true
  /** Whether this reason is looked at; it always is without this. */
  asked?: (facts: GateFacts) => boolean
  stands: (facts: GateFacts) => boolean
}

/** One test of the gate and its outcome. */
export interface Verdict {
  code: string
  stands: boolean
  inCart: boolean
}

const isRestaurant = ({ isShop }: GateFacts): boolean => !isShop
const isCheckout = ({ route }: GateFacts): boolean => route === '#!/checkout'
/** Whether the order needs a known customer: on a kiosk without accounts only a delivery does. */
export const needsCustomer = ({ isAnonymous, cart }: Pick<GateFacts, 'isAnonymous' | 'cart'>): boolean =>
  !isAnonymous || cart.mode === 'Delivery'
const isNobody = ({ customer }: GateFacts): boolean => !Object.keys(customer ?? {}).length

/** The pages that only a customer who has signed in, or given his name as a guest, gets to. */
const signinRoutes = ['#!/checkout', '#!/category/complements', '#!/signin']
export const needsSignin = ({ cart, route }: Pick<GateFacts, 'cart' | 'route'>): boolean =>
  !cart.guestInfos && signinRoutes.includes(route)

/** The cart has somebody to order for. */
function hasCustomers({ customers }: Partial<Cart>): boolean {
  return Object.values(customers ?? {}).some(Boolean)
}

function isOutOfStock(facts: GateFacts): boolean {
  const items = facts.cart.customers.flatMap((customer) => customer?.items ?? [])
  return items.some((item) => item && (unitsLeft(facts, facts.product(item.id)) ?? 0) < 0)
}

/** Something that is ordered can't be had, or hasn't come yet. */
const lacks = ({ cart, product }: GateFacts, isAwaited: boolean): boolean =>
  !!cart.unavailableItems?.some(({ id }) => Boolean(product(id)?.isAwaited) === isAwaited)

/** A shop sends its orders as parcels, and the customer has to choose how. */
function needsCarrier({ cart, options, isShop }: GateFacts): boolean {
  const sendsParcels = isOn(options.shipping?.enabled) && !countsZones({ options, isShop })
  if (!sendsParcels || cart.mode !== 'Delivery' || isEmpty(cart)) return false
  return enabledCarriers(options).length > 0 && !chosenService(cart)
}

/** What may stand between the customer and his order, in the order in which it is told. */
const reasons: Reason[] = [
  { code: 'socket_offline', ofPayment: true, stands: ({ isConnected }) => !isConnected },
  { code: 'no_branch_selected', stands: ({ branch }) => !branch },
  { code: 'branch_is_offline', inCart: true, stands: ({ branch }) => !isOn(branch?.online) },
  {
    code: 'gateway_override_offline',
    inCart: true,
    asked: isRestaurant,
    stands: ({ branch }) => (overrideOf(branch?.configs?.pos?.status?.override) || 'default') !== 'default',
  },
  { code: 'branch_is_down', inCart: true, asked: isRestaurant, stands: ({ status }) => !status?.isOn },
  { code: 'branch_unavailable_at_time', inCart: true, asked: isRestaurant, stands: ({ status }) => !status?.isInHours },
  { code: 'branch_disabled', inCart: true, stands: ({ status }) => !status?.isEnabled },
  {
    code: 'address_not_served',
    inCart: true,
    asked: ({ branch, cart }) => !!branch && cart.mode === 'Delivery',
    stands: (facts) => !isServed({ ...facts, address: addressOf(facts.cart, facts.customer) }),
  },
  {
    code: 'quotation_not_agreed',
    inCart: true,
    asked: (facts) => isCheckout(facts) && facts.cart.mode === 'Catering',
    stands: ({ isQuoteAgreed }) => !isQuoteAgreed(),
  },
  { code: 'validEmailRequired', stands: ({ isEmailValid }) => !isEmailValid() },
  { code: 'system_is_adrift', asked: isCheckout, stands: ({ drift }) => drift > 5 },
  { code: 'order_already_processing', ofPayment: true, asked: isCheckout, stands: ({ isSending }) => isSending },
  {
    code: 'checkout_validation_failed',
    ofPayment: true,
    asked: isCheckout,
    stands: ({ isPaymentReady }) => !isPaymentReady(),
  },
  {
    code: 'products_awaited',
    stands: (facts) =>
      lacks(facts, true) ||
      facts.cart.customers.some((one) => one?.items?.some((item) => item && !facts.product(item.id))),
  },
  {
    code: 'hasUnavailableItem',
    stands: (facts) => !!facts.cart.hasUnavailableItem && (!facts.cart.unavailableItems?.length || lacks(facts, false)),
  },
  { code: 'customer_object_empty', inCart: true, stands: ({ cart }) => !hasCustomers(cart) },
  { code: 'out_of_stock_item', asked: ({ cart }) => hasCustomers(cart), stands: isOutOfStock },
  {
    code: 'min_amount_lower_than_zone_min',
    inCart: true,
    asked: (facts) => facts.cart.mode === 'Delivery' && countsZones(facts),
    stands: ({ branch, cart }) =>
      toNumber(cart.subtotal) < toNumber(branch?.configs?.zones?.[cart.zoneid ?? '']?.min_amount),
  },
  {
    code: 'guest_max_amount',
    asked: (facts) => isGuest(facts.cart, facts.customer) && isOn(facts.options.menu?.guestCheckout?.enabled),
    stands({ cart, options }) {
      const most = Math.trunc(toNumber(options.menu?.guestCheckout?.maxAmnt))
      const subtotal = toNumber(cart.subtotal)
      return most !== 0 && subtotal > 0 && subtotal >= most
    },
  },
  { code: 'meal_fault', inCart: true, stands: ({ cart }) => Boolean(cart.meal?.fault?.length) },
  {
    code: 'hasMeal_error',
    inCart: true,
    asked: (facts) => isRestaurant(facts) && !facts.hasOrdered,
    stands: ({ cart }) => cart.hasMeal === false,
  },
  { code: 'cartBlocksBtns', inCart: true, stands: ({ cart }) => cart.cartBlocksBtns === true },
  {
    code: 'user_not_signed_in',
    inCart: true,
    asked: (facts) => needsCustomer(facts) && !facts.cart.guestInfos,
    stands: (facts) => isNobody(facts) && needsSignin(facts),
  },
  {
    code: 'user_not_signed_in',
    inCart: true,
    asked: (facts) => needsCustomer(facts) && !facts.cart.guestInfos,
    stands: ({ route }) => route === '#!/signin',
  },
  {
    code: 'no_phone_number',
    inCart: true,
    asked: (facts) => needsCustomer(facts) && !(facts.cart.guest && facts.route === '#!/cart'),
    stands: ({ cart, customer, phone }) => !phone()?.number && Boolean(customer?.id || cart.guestInfos?.signup),
  },
  {
    code: 'shipping_method_not_selected',
    inCart: true,
    stands: needsCarrier,
  },
  { code: 'already_sending_order', ofPayment: true, stands: ({ isSending }) => isSending },
]

/** Every test that applies, with its outcome. An order may go on when nothing stands in its way. */
export function judgeOrder(facts: GateFacts): Verdict[] {
  return reasons
    .filter(({ asked, ofPayment }) => (ofPayment || !facts.isPayingAgain) && (asked?.(facts) ?? true))
    .map(({ code, inCart = false, stands }) => ({ code, inCart, stands: stands(facts) }))
}
