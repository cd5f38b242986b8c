import type { Cart, CartCustomer, CustomerRecord, Datas } from '../records'

// Whose each field is, how long it lives, and where it may go. Whatever empties, stores, copies or hides them reads it here, and
// a field that nobody has entered doesn't compile. The marks are numbers, which the build joins.

/** The device's: stays whoever comes. */
const ofDevice = 1
/** What is ordered. The order of a customer whose session has ended is still there for whoever comes next. */
export const ofOrder = 2
/** His who orders, with an account or without: it may tell who he is or where he lives, and goes with him. */
export const ofCustomer = 4
/** By this the page knows a guest. It goes with him too, and when he signs in. */
export const ofGuest = 8

/** Goes with the dishes when the cart is emptied, also after an order. */
export const untilEmptied = 16
/** Goes once the order has left. A customer who only empties his cart keeps it. */
export const untilOrdered = 32
/** Lives in the memory of the page: never stored. */
export const untilReload = 64

/** Nobody has chosen it: it is worked out from the rest, or noted on the way. */
export const notChosen = 128
/** The server doesn't get it. */
export const unsent = 256
/** The server gets it with an order that is brought to an address. */
export const forAddress = 512
/** Serves to pay once. No log, report or store has it, and no copy of the order but the one that is paid with it. */
export const secret = 1024

/** The fields of the order being built, and those of its customers' rows. */
const fields: Record<string, number> = {
  // Where, how and when.
  branch: ofDevice,
  mode: ofDevice,
  previousBranch: ofDevice,
  duetime: ofOrder,
  duedate: ofOrder,
  inhouse_config: ofOrder,
  scannedAt: ofOrder | unsent,
  userAddress: ofCustomer,
  customerAddress: ofCustomer | untilReload | notChosen,
  formerAddress: ofCustomer | notChosen | unsent,
  homeSearch: ofCustomer | forAddress,
  searchOptions: ofCustomer | forAddress,
  zoneid: ofCustomer | notChosen,
  shipping: ofCustomer | untilEmptied,

  // Who.
  userPhone: ofCustomer,
  anonymous: ofCustomer,
  name: ofCustomer,
  asGuest: ofGuest | untilReload | notChosen,
  guest: ofGuest | untilOrdered | notChosen,
  guest_clicked: ofGuest | untilReload | notChosen,
  guestInfos: ofGuest | untilReload | notChosen,
  guestAddress: ofGuest | untilReload | notChosen | forAddress,

  // What.
  customers: ofOrder,
  items: ofOrder,
  products: ofOrder,
  code_promo: ofOrder,
  tip: ofOrder | untilEmptied,
  seatingNumber: ofOrder | untilEmptied,
  seatingLabel: ofOrder | untilEmptied,
  catering: ofCustomer | untilEmptied,
  fav: ofCustomer | untilEmptied,
  memos: ofCustomer | untilEmptied | untilReload | notChosen | unsent,
  oldID: ofCustomer | untilEmptied,
  orderName: ofCustomer | untilEmptied,
  paypalPayment: ofCustomer | untilEmptied | untilReload | notChosen | secret,
  stripePayment: ofCustomer | untilEmptied | untilReload | notChosen | secret,
  unCompletedOrder: ofCustomer | untilOrdered,
  held: ofCustomer | untilOrdered | notChosen | unsent,

  // What follows from it. Fees may tell where he lives.
  custDelFees: ofCustomer | notChosen | unsent,
  deliveryFees: ofCustomer | notChosen,
  deliveryFeesExempt: ofCustomer | notChosen,
  deliveryFeesRegular: ofCustomer | notChosen,
  orderMinAmount: ofCustomer | notChosen,
  _codes: ofOrder | notChosen,
  cartBlocksBtns: ofOrder | notChosen | unsent,
  clock: ofOrder | notChosen,
  complements: ofOrder | notChosen,
  composition: ofOrder | notChosen,
  crow: ofOrder | notChosen,
  depositamt: ofOrder | notChosen,
  depositpct: ofOrder | notChosen,
  discount: ofOrder | notChosen,
  faultyUsers: ofOrder | notChosen | unsent,
  freeDelivery: ofOrder | notChosen,
  hasMeal: ofOrder | notChosen,
  hasUnavailableItem: ofOrder | notChosen,
  meal: ofOrder | notChosen | unsent,
  nb: ofOrder | notChosen,
  needidcard: ofOrder | notChosen,
  NoTaxPromo: ofOrder | notChosen,
  noTaxST: ofOrder | notChosen,
  nutrition: ofOrder | notChosen | unsent,
  prepTime: ofOrder | notChosen,
  productsList: ofOrder | notChosen,
  promos: ofOrder | notChosen,
  subtotal: ofOrder | notChosen,
  Taxable: ofOrder | notChosen,
  taxAmount: ofOrder | notChosen,
  taxlist: ofOrder | notChosen,
  total: ofOrder | notChosen,
  unavailableItems: ofOrder | notChosen,
  useDeposit: ofOrder | notChosen,

  // How the page shows and keeps it.
  category: ofOrder | untilReload | notChosen | unsent,
  currentClient: ofOrder | unsent,
  deviceInfos: ofDevice | untilReload | notChosen,
  isLeft: ofOrder | untilReload | notChosen,
  lastChanged: ofOrder | notChosen,
  lastSent: ofOrder,
  layoutopts: ofDevice | unsent,
  source: ofDevice,
  storedAt: ofOrder | notChosen,
} satisfies Record<keyof Cart | keyof CartCustomer, number>

/** An order without anybody's address. */
export const ofNobody = { userAddress: null, userPhone: null, zoneid: null } satisfies Partial<Cart>

/** What the data store holds that is the merchant's, the page's or the order's. */
type Others =
  | '_cartLastSavedHash'
  | '_modernizrTests'
  | 'animatedCartAmount'
  | 'branchs'
  | 'cart'
  | 'categories'
  | 'changelog'
  | 'countries'
  | 'divisions_index'
  | 'erroredImages'
  | 'fullCount'
  | 'locales'
  | 'messages'
  | 'options'
  | 'productBuilder'
  | 'products'
  | 'siteInfos'
  | 'states'
  | 'timezones'
  | 'tpls'
  // An order on its way takes these along itself.
  | 'myorder'
  | 'processingorders'
  | 'sendingOrder'
  | 'sendingOrderClearTimer'

/** What it holds of the customer, which goes with him. */
export const customersDatas = {
  facebook: true,
  lastOrderedProducts: true,
  pageAfterSignin: true,
  user: true,
  userFavs: true,
  userOrders: true,
} satisfies Record<Exclude<keyof Datas, Others>, true>

/** What the server tells with the customer's record. */
type Told =
  | 'accountConfig'
  | 'accountStatus'
  | 'birthdate'
  | 'bounced'
  | 'cellulaire'
  | 'configs'
  | 'country'
  | 'dateformat'
  | 'email'
  | 'firstname'
  | 'id'
  | 'language'
  | 'lastname'
  | 'mobile'
  | 'name'
  | 'newUser'
  | 'newsoptin'
  | 'phone'
  | 'phone_work'
  | 'phonetype'
  | 'sendPushNotifications'
  | 'sendconfmail'
  | 'timezone'
  | 'type'
  | 'validation'

/** What comes in messages of its own, before or after the record, and what follows from it: another record doesn't end it. */
export const customersParts = {
  addresses: true,
  cards: true,
  favoriteProducts: true,
  favoriteProductsArray: true,
  isNew: true,
  loyaltyCards: true,
  posAccount: true,
  prepaid: true,
  stats: true,
} satisfies Record<Exclude<keyof CustomerRecord, Told>, true>

/** Whether a field has one of these marks. One that a merchant's script has added may be the customer's. */
export const isMarked = (field: string, marks: number): boolean => ((fields[field] ?? ofCustomer) & marks) > 0

/** Takes what has one of these marks out of an order, and out of the rows of its customers. */
export function drop(cart: Partial<Cart>, marks: number): void {
  for (const record of [cart, ...(cart.customers ?? [])] as Record<string, unknown>[])
    for (const field in record) if (isMarked(field, marks)) delete record[field]
}

/** What has one of these marks, as a record of its own. */
export const pick = (cart: Partial<Cart>, marks: number): Partial<Cart> =>
  Object.fromEntries(Object.entries(cart).filter(([field]) => isMarked(field, marks)))
