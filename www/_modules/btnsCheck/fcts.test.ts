/*
 * Puts the order gate, judgeOrder, through a table of situations and compares the codes of the
 * reasons that stand with those expected. Each row overrides a few facts of a complete order in
 * which nothing stands, so that an unexpected code comes from the override alone. The cart and the
 * branch are merged field by field at their top level, while other facts are replaced whole.
 */
import { expect, test } from 'vitest'
import type { BranchRecord, Cart, CartCustomer, SiteOptions } from '../../core/records'
import type { AddressRecord } from '../account/protocol'
import { type GateFacts, judgeOrder } from './fcts'

/**
 * Both this and the stock switch in the default branch are set for the stock rows; without these
 * options the same cart of four pizzas gives no shortage.
 */
const stocked: SiteOptions = { stocks: { enabled: '1' } }
/**
 * One enabled carrier is enough for the gate to demand a choice. Delivery zones aren't counted
 * with these options: a parcel of 9 passes although the zone's minimum is 20.
 */
const parcels: SiteOptions = { shipping: { enabled: '1', carriers: { post: { enabled: '1' } } } }
/**
 * The gate cuts the cents off this limit and includes the limit itself: 50.90 becomes 50, so a
 * guest's 50 is stopped and 49.99 passes.
 */
const guests: SiteOptions = { menu: { guestCheckout: { enabled: '1', maxAmnt: '50.90' } } }

/** A signed-in customer on the cart page whose order may go on, unless something else is said. */
function reasonsOf({
  cart,
  branch,
  ...facts
}: Partial<Omit<GateFacts, 'cart' | 'branch'>> & {
  cart?: Partial<Cart>
  /**
   * Null stands for a branch that nobody knows and takes the status away with it; leaving the
   * field out keeps the default branch.
   */
  branch?: Partial<BranchRecord> | null
}): string[] {
  // The defaults sit close to the limits: 30 against a minimum of 20, and two pizzas against two
  // units. The merge is shallow, so a row that gives `customers` replaces the whole list, and one
  // that gives `configs` drops the zones and the stock switch too.
  const verdicts = judgeOrder({
    cart: {
      branch: 'b',
      mode: 'Delivery',
      zoneid: 'z',
      subtotal: 30,
      hasMeal: true,
      customers: [{ crow: 0, items: [{ id: 'pizza', qty: 2 }] }],
      ...cart,
    } as Cart,
    branch:
      branch === null
        ? undefined
        : {
            id: 'b',
            online: '1',
            configs: { zones: { z: { min_amount: '20' } }, pos: { stockunits: { enabled: '1' } } },
            ...branch,
          },
    status: branch === null ? undefined : { branch: 'b', isOn: true, isInHours: true, isEnabled: true, global: true },
    options: {},
    isShop: false,
    isAnonymous: false,
    customer: { id: 'c', type: 'user' },
    route: '#!/cart',
    isConnected: true,
    drift: 0,
    isSending: false,
    hasOrdered: false,
    isPayingAgain: false,
    // Any id is known here, since an unknown product would raise products_awaited. Two ordered
    // units leave 0, which passes; only a remainder below 0 is a shortage.
    product: (id) => ({ id, stock: { units: 2 } }),
    isQuoteAgreed: () => true,
    isEmailValid: () => true,
    isPaymentReady: () => true,
    phone: () => ({ number: '514 555-0100' }),
    ...facts,
  })
  // The order of the gate and repeated codes are kept. A test that wasn't asked and one that
  // doesn't stand look alike here, as both are absent.
  return verdicts.filter(({ stands }) => stands).map(({ code }) => code)
}

/**
 * Four units over two customers, against a stock of two: the shortage shows only when the lines of
 * all customers are added up.
 */
const twoPizzasEach = [1, 2].map(() => ({ items: [{ id: 'pizza', qty: 2 }] })) as CartCustomer[]
/**
 * A missing number counts only for a customer with an id or a guest whose infos hold a signup.
 */
const noPhone = { phone: () => undefined }
/** An order to the address of a customer. */
const to = (home: AddressRecord, cart: Partial<Cart> = {}): Parameters<typeof reasonsOf>[0] => ({
  customer: { id: 'c', type: 'user', addresses: { home } },
  cart: { userAddress: 'home', ...cart },
})
/**
 * Matches the id and the zone of the default branch; the rows after it change one or the other.
 */
const served: AddressRecord = { lastgeocoderesult: 'SUCCESS', branch: { uid: 'b', zone: 'z' } }
/**
 * The clock, the payment and an order being processed are judged on this route only, so the
 * default cart page leaves them out.
 */
const checkout = { route: '#!/checkout' }
/**
 * As guestInfos this lifts both sign-in tests, but it also makes a missing telephone number count.
 */
const signup = { signup: { firstname: 'Léa' } }

// Codes are listed in the order of the gate's own list. On the sign-in page user_not_signed_in
// comes twice, because two entries share that code: one for a nobody on a route that needs signing
// in, one for the route itself. When an order is paid again, only the reasons marked as being of
// payment are asked, so the empty cart and the offline branch go unmentioned. A drift of 5 still
// passes, as the limit is "more than 5". The fault [0] names row 0: what counts is the length of
// the list, not the value in it.
test.each<[string, Parameters<typeof reasonsOf>[0], string[]]>([
  ['nothing', {}, []],
  ['a lost connection', { isConnected: false }, ['socket_offline']],
  [
    'no branch',
    { branch: null },
    ['no_branch_selected', 'branch_is_offline', 'branch_is_down', 'branch_unavailable_at_time', 'branch_disabled'],
  ],
  [
    'no branch in a shop',
    { branch: null, isShop: true },
    ['no_branch_selected', 'branch_is_offline', 'branch_disabled'],
  ],
  ['a branch that is offline', { branch: { online: '0' } }, ['branch_is_offline']],
  [
    'a point of sale that says no',
    { branch: { configs: { pos: { status: { override: { value: 'offline' } } } } } },
    ['gateway_override_offline'],
  ],
  ['an e-mail address that bounces', { isEmailValid: () => false }, ['validEmailRequired']],
  ['a clock five minutes off', { ...checkout, drift: 5 }, []],
  ['a clock six minutes off', { ...checkout, drift: 6 }, ['system_is_adrift']],
  ['a wrong clock before the checkout', { drift: 6, isPaymentReady: () => false }, []],
  ['an order on its way', { isSending: true }, ['already_sending_order']],
  ['the same at the checkout', { ...checkout, isSending: true }, ['order_already_processing', 'already_sending_order']],
  ['no card', { ...checkout, isPaymentReady: () => false }, ['checkout_validation_failed']],
  [
    'an empty cart, when an order is paid again',
    { ...checkout, isPayingAgain: true, cart: { subtotal: 0 }, branch: { online: '0' }, isPaymentReady: () => false },
    ['checkout_validation_failed'],
  ],
  ['something that is gone', { cart: { hasUnavailableItem: true } }, ['hasUnavailableItem']],
  ['nobody to order for', { cart: { customers: [null as never] }, options: stocked }, ['customer_object_empty']],
  ['the last units', { options: stocked }, []],
  ['more than the stock holds', { options: stocked, cart: { customers: twoPizzasEach } }, ['out_of_stock_item']],
  ['a stock that is not counted', { cart: { customers: twoPizzasEach } }, []],
  ['too small an order', { cart: { subtotal: 19.99 } }, ['min_amount_lower_than_zone_min']],
  ['an address of the branch', to(served), []],
  ['an address in a zone that is no more', to({ branch: { uid: 'b', zone: 'removed' } }), ['address_not_served']],
  ['an address of another branch', to({ branch: { uid: 'other', zone: 'z' } }), ['address_not_served']],
  ['an address to which nobody delivers', to({ lastgeocoderesult: 'SUCCESS' }), ['address_not_served']],
  ['an address of an older record, which says nothing of branches', to({ street: 'rue Fabre' }), []],
  ['one that only names its zone', to({ lastgeocoderesult: 'SUCCESS', zone: { zone: 'z' } }), []],
  ['a faraway address of who picks his order up', to({ branch: { uid: 'other' } }, { mode: 'Carryout' }), []],
  [
    'a guest who has moved away',
    { customer: { type: 'guest' }, cart: { guest: true, guestAddress: { lastgeocoderesult: 'SUCCESS' } } },
    ['address_not_served'],
  ],
  [
    'a faraway address for a parcel',
    { ...to({ branch: { uid: 'other' } }), isShop: true, options: { shipping: { enabled: '1' } } },
    [],
  ],
  ['a small one that is picked up', { cart: { subtotal: 19.99, mode: 'Carryout' } }, []],
  ['a large order of a registered customer', { options: guests, cart: { subtotal: 50 } }, []],
  [
    'a large order of a guest',
    { options: guests, cart: { subtotal: 50 }, customer: { id: 'c', type: 'guest' } },
    ['guest_max_amount'],
  ],
  ['a smaller one', { options: guests, cart: { subtotal: 49.99, guest: true }, customer: {} }, []],
  ['an order without a meal', { cart: { hasMeal: false } }, ['hasMeal_error']],
  ['the same, already sent', { cart: { hasMeal: false }, hasOrdered: true }, []],
  ['the same in a shop', { cart: { hasMeal: false }, isShop: true }, []],
  [
    'a promotion that was declined',
    { cart: { cartBlocksBtns: true, meal: { fault: [0] } } },
    ['meal_fault', 'cartBlocksBtns'],
  ],
  ['nobody signed in', { ...checkout, customer: {} }, ['user_not_signed_in']],
  [
    'nobody signed in, on the way to it',
    { route: '#!/signin', customer: null },
    ['user_not_signed_in', 'user_not_signed_in'],
  ],
  ['nobody signed in, before the checkout', { customer: {} }, []],
  ['a guest with a name', { ...checkout, customer: {}, cart: { guestInfos: signup } }, []],
  [
    'a kiosk without accounts',
    { ...checkout, ...noPhone, customer: {}, isAnonymous: true, cart: { mode: 'Inhouse' } },
    [],
  ],
  ['no telephone', noPhone, ['no_phone_number']],
  [
    'a guest without telephone',
    { ...checkout, ...noPhone, customer: {}, cart: { guest: true, guestInfos: signup } },
    ['no_phone_number'],
  ],
  ['the same on the cart page', { ...noPhone, customer: {}, cart: { guest: true, guestInfos: signup } }, []],
  ['no carrier', { isShop: true, options: parcels }, ['shipping_method_not_selected']],
  [
    'no carrier for a guest’s parcel',
    { isShop: true, options: parcels, customer: { type: 'guest' }, cart: { guest: true, guestInfos: signup } },
    ['shipping_method_not_selected'],
  ],
  [
    'too small an order for a zone',
    { isShop: true, options: { shipping: { useDeliveryZones: '1' } }, cart: { subtotal: 19.99 } },
    ['min_amount_lower_than_zone_min'],
  ],
  [
    'a small parcel',
    { isShop: true, options: parcels, cart: { subtotal: 9, shipping: { selection: { price: 9 } } as never } },
    [],
  ],
  ['no carrier for what is collected', { isShop: true, options: parcels, cart: { mode: 'Carryout' } }, []],
  ['a carrier', { isShop: true, options: parcels, cart: { shipping: { selection: { price: 9 } } as never } }, []],
])('%s stands in the way as it should', (_name, facts, codes) => {
  // Order and number matter: a missing, extra or moved code fails the row.
  expect(reasonsOf(facts)).toEqual(codes)
})
