/**
 * The names by which the screens of the cart and what fills them find each other: pages draw them, the refresh writes into
 * them. Merchants' templates and style sheets know them too.
 */
export const names = {
  // Attributes
  /** Row of the customer, on the block that holds his items. */
  customer: 'data-customer',
  /** Row of the item among those of its customer. */
  itemRow: 'data-item-row',
  /** Product id, on an item row of a page and on each of its parts. */
  product: 'data-id',
  /** Product id, on an item row of the side cart. */
  sideProduct: 'data-item-id',
  taxCode: 'data-tax-code',
  /** On a button that leads on: the page from which it does so, in place of the present one. */
  emulatedHash: 'data-emulate-hash',

  // Elements by id
  fullCart: 'fullCart',
  sideCart: 'sideCart',
  sideCartFooter: 'sideCartFooter',
  checkoutPage: 'checkoutPage',
  needIdCard: 'needidcard',
  top: 'toTopOfTheWorld',

  // Classes of places
  /** The body of the side cart and that of the floating cart. */
  sideBody: 'smallCartContentWrapper',
  /** The blocks of the customers, in whatever cart. */
  content: 'cartContent',
  footer: 'cartFooter',
  emptyNotice: 'cartEmpty',
  /** On the side cart while there is nothing in it. */
  isEmpty: 'vimoCartEmpty',
  /** The panel of a customer on the cart page. */
  customerPanel: 'customerPanel',
  noItems: 'noItemsForCustomer',
  /** The amounts of a customer, and the summary of the order. */
  amounts: 'customerAmountsResume',
  /** Each block with the amounts of the whole order. */
  totals: 'orderTotals',
  belowMinimum: 'minimalAmountNotMet',
  minimum: 'order_min_amount',
  unitCount: 'itemsCount',

  // Classes of an item row
  item: 'ItemContainer',
  name: 'product_name',
  quantity: 'product_qty',
  /** "2x" in the side cart. */
  sideQuantity: 'product_qty_span',
  /** The product's own price, without what was chosen for it. */
  basePrice: 'product_unitprice',
  unit: 'product_subtotal',
  price: 'product_price',
  partPrice: 'extra_price',
  halfSurcharge: 'secondHalf_unitprice',

  /** The figure in a line of amounts. The lines themselves have their names in `rules/amountLines.ts`. */
  amount: 'amount',
  /** The amounts below the side cart. */
  sideTotals: 'CartTotal',
  sideSubtotal: 'cartSubtotal',
  /** An amount that a promotion has lowered, and the promotions in an item row. */
  reduced: 'GreenDiscount',
  /** Value of `data-type` on a promotion in an item row. */
  itemPromo: 'ItemPromo',

  // Classes of controls. A click on the first two works wherever they are drawn: nobody has to bind them.
  empty: 'emptyCart',
  remove: 'removeProduct',
  viewCart: 'viewCart',
  next: 'nextStepBtn',
} as const

type Name = keyof typeof names

/** A selector of classes, each inside the one before: `within('price', 'amount')`. */
export const within = (...inside: Name[]): string => inside.map((name) => `.${names[name]}`).join(' ')

/** The selector of an element by its id. */
export const byId = (name: Name): string => `#${names[name]}`
