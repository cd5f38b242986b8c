/*
 * Prices a cart in place: a reset, then the delivery fees, then each customer's items, and the
 * sums of the cart last. Most of the work goes through the steps held by the pricing object, so a
 * replaced step takes effect without a change here. Customer and cart records are the shared
 * state. A step adds to what earlier ones left there, which is why the reset has to come first and
 * the total last.
 */
import type { CartCustomer } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { toCents, toFixed, toNumber } from '../../../core/rules/money'
import { noNutrition } from '../fcts'
import { counted } from './counted'
import { setDeliveryFees } from './delivery'
import { priceExtras, priceHalf, priceInclusions, priceItem } from './items'
import { addNutrients, addPreparation, addToParcel, dropOldRate, emptyParcel } from './measures'
import type { Pricing, PricingSteps } from './pricing'
import { regionOf, taxCustomer } from './taxes'
import { takesTips } from './tip'

/** The steps of the calculation as they are unless somebody replaces them. */
export function stepsOf(pricing: Pricing): PricingSteps {
  return {
    extras: (asked) => priceExtras(pricing, asked),
    hnh: (asked) => priceHalf(pricing, asked),
    inclusions: (asked) => priceInclusions(pricing, asked),
    delivFees: () => setDeliveryFees(pricing),
    taxes: { cust: (customer) => taxCustomer(pricing, customer) },
    nutrition: addNutrients,
    prepTime: (item, quantity) => addPreparation(pricing, item, quantity),
    shipping: (item) => addToParcel(pricing, item),
    reset: { cust: resetCustomer },
    clock: () => {
      pricing.cart.clock = pricing.clock()
    },
  }
}

function resetCustomer(customer: CartCustomer, index: number): CartCustomer {
  // Changes the record it is given and returns that same one. The total is text here, as it is
  // once summed up.
  return Object.assign(customer, {
    crow: index,
    nb: index + 1,
    Taxable: 0,
    subtotal: 0,
    total: '0.00',
    discount: 0,
    noTaxST: 0,
    NoTaxPromo: 0,
    taxAmount: 0,
    hasUnavailableItem: false,
    unavailableItems: [],
  })
}

/**
 * Works out every amount of the cart anew and writes it into its records. Amounts are rounded at fixed points only, and the
 * sums between those are carried as they are.
 */
export function calculateCart(pricing: Pricing): void {
  const { cart, branch, options, steps } = pricing
  const isNutritionShown = isOn(branch?.configs?.display?.nutritionfacts?.enabled)
  // A missing address gets an object of its own on the branch record; one written as text is left
  // alone, as it can't take the region's fields.
  if (branch && typeof branch.address !== 'string') Object.assign((branch.address ??= {}), regionOf(branch))
  Object.assign(cart, {
    deliveryFees: 0,
    custDelFees: 0,
    discount: 0,
    prepTime: 0,
    orderMinAmount: 0,
    noTaxST: 0,
    taxAmount: 0,
    NoTaxPromo: 0,
    hasUnavailableItem: false,
    unavailableItems: [],
    taxlist: [],
  })
  delete cart.deliveryFeesRegular
  steps.clock()
  if (pricing.isShop) {
    emptyParcel(pricing)
    dropOldRate(pricing)
  }
  if (cart.mode === 'Delivery') steps.delivFees()
  // Rounded before the loop, since every customer with items adds this share to his own total.
  cart.custDelFees = toCents(cart.custDelFees)

  let subtotal = 0
  // An empty place is skipped but still counts: the customer at index 2 gets nb 3 even if index 1
  // is empty.
  for (const [crow, customer] of cart.customers.entries()) {
    if (!customer) continue
    steps.reset.cust(customer, crow)
    // A copy for each customer, so that nothing written to it reaches the shared constant.
    if (isNutritionShown) customer.nutrition = structuredClone(noNutrition)
    for (const line of customer.taxlist ?? []) line.amount = '0.00'
    // Each promotion is counted by itself: where the site uses points, two of 2.75 take off 2 + 2
    // = 4, not 5.
    for (const { discount } of Object.values(customer.promos ?? {}))
      customer.discount = toNumber(customer.discount) + counted(toCents(discount), options)
    // Whoever has no items has been reset by now, but adds nothing to the cart's sums.
    if (!customer.items?.length) continue
    for (const [irow, item] of customer.items.entries())
      if (item) priceItem(pricing, customer, item, [crow, irow], isNutritionShown)
    subtotal += totalCustomer(pricing, customer)
  }

  cart.subtotal = toCents(subtotal)
  cart.discount = toCents(cart.discount)
  // A tip for another branch is dropped where none are taken.
  if (branch && !takesTips(branch, pricing.isShop)) cart.tip = 0
  cart.tip ??= 0
  // Takes the unrounded subtotal, not cart.subtotal. Taxes 1.30, items 20, delivery 5, discount 2
  // and tip 3 give 27.30.
  cart.total = toCents(
    toNumber(cart.taxAmount) +
      subtotal +
      toNumber(cart.deliveryFees) -
      cart.discount +
      counted(toCents(cart.tip), options),
  )
  const { paymentMode, defaultDeposit } = branch?.configs?.modes?.[cart.mode ?? ''] ?? {}
  // What the merchant asks for a quotation counts in place of what he mostly asks.
  const quoted = cart.mode === 'Catering' ? cart.catering?.fees?.deposit?.amount : undefined
  // A quoted 0 turns the deposit off even where the mode asks for one.
  cart.useDeposit = quoted === undefined ? paymentMode === 'deposit' : toNumber(quoted) > 0
  if (!cart.useDeposit) return
  cart.depositpct = quoted ?? defaultDeposit
  cart.depositamt = (cart.total * toNumber(cart.depositpct)) / 100
}

/** Sums up a customer's items, less what promotions take off them, with the taxes and the share of the delivery. */
function totalCustomer({ cart, steps }: Pricing, customer: CartCustomer): number {
  const subtotal = toNumber(customer.noTaxST) + toNumber(customer.Taxable)
  if (customer.unavailableItems?.length) {
    cart.hasUnavailableItem = true
    const known = new Set(cart.unavailableItems?.map(({ id }) => id))
    for (const entry of customer.unavailableItems)
      if (!known.has(entry.id)) {
        // Also keeps out a second entry with the same id from this customer.
        known.add(entry.id)
        cart.unavailableItems?.push(entry)
      }
  }
  // Promotions can't take off more than the items cost: 12 off a subtotal of 10 becomes 10.
  customer.discount = Math.min(toNumber(customer.discount), toCents(subtotal))
  customer.subtotal = toFixed(subtotal, 2)
  cart.discount = toNumber(cart.discount) + toCents(customer.discount)
  steps.taxes.cust(customer)
  // Read after the tax step, so that what it writes into the customer counts.
  const { discount, taxAmount } = customer
  customer.total = toFixed(subtotal - discount + toNumber(cart.custDelFees) + toNumber(taxAmount), 2)
  // Still without the discount, which the cart's total takes off once through cart.discount.
  return subtotal
}
