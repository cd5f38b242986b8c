import type { CartCustomer, CartItem } from '../../../core/records'
import { isOn, isTurnedOff } from '../../../core/rules/flags'
import { toCents, toFixed, toNumber } from '../../../core/rules/money'
import { canOrder } from '../../products/fcts'
import type { CartPart, UnavailableItem } from '../protocol'
import { builderOf, groupsOf, insideOf, listOf, productOf } from './chosenParts'
import { counted } from './counted'
import { minutesOf, parcelOf } from './measures'
import { isHalf, knownPrice, unitPriceOf } from './partPrice'
import type { AskedExtras, AskedHalf, AskedInclusions, Pricing } from './pricing'
import { canShrink, isCombo } from './shortage'
import { canHavePart, stockLimit, unitsOf } from './stock'

function reportMissing(customer: CartCustomer, id: string | undefined, type: UnavailableItem['type']): void {
  customer.hasUnavailableItem = true
  customer.unavailableItems = [...(customer.unavailableItems ?? []), { id: id ?? '', type }]
}

/** Prices each extra, and gives what they cost together on one unit. */
export function priceExtras(pricing: Pricing, { cust, extras, nutrition, it }: AskedExtras): number {
  let sum = 0
  for (const part of groupsOf(extras).flat()) {
    const product = pricing.product(part.id)
    if (!product || !canHavePart(pricing, product)) {
      reportMissing(cust, part.id, 'extra')
      continue
    }
    if (nutrition) pricing.steps.nutrition(cust, product.infos?.nutritionfacts, unitsOf(it.qty), isHalf(part))
    const qty = unitsOf(part.qty)
    part.qty = qty
    part.multiple = qty > 1
    pricing.cart.prepTime = (pricing.cart.prepTime ?? 0) + unitsOf(it.qty) * qty * minutesOf(product)
    part.price = qty * counted(unitPriceOf(pricing, part), pricing.options)
    sum += part.price
    lookInside(pricing, cust, part)
  }
  return sum
}

/** What is chosen inside an extra or a builder product costs nothing, but has to be there. */
function lookInside(pricing: Pricing, cust: CartCustomer, { inclusions }: CartPart): void {
  for (const id of insideOf(inclusions))
    if (!canHavePart(pricing, pricing.product(id))) reportMissing(cust, id, 'inclusion')
}

/** An item of two halves costs as much as the dearer one. */
export function priceHalf(pricing: Pricing, { cust, _hnh, it, nutrition }: AskedHalf): number {
  const product = pricing.product(_hnh.id)
  if (!canHavePart(pricing, product)) reportMissing(cust, _hnh.id, 'hnh')
  const surcharge = Math.max(0, counted(toNumber(pricing.price(_hnh.id)), pricing.options) - toNumber(it.unitprice))
  _hnh.unitprice = surcharge
  if (nutrition) pricing.steps.nutrition(cust, product?.infos?.nutritionfacts, unitsOf(it.qty), true)
  return toCents(surcharge)
}

/** Inclusions cost nothing; what is added to them does. */
export function priceInclusions(pricing: Pricing, { cust, inc, nutrition }: AskedInclusions): number {
  let sum = 0
  for (const inclusion of inc) {
    if (!inclusion) continue
    const chosen = [inclusion, ...listOf(inclusion.inclusions)].filter((one) => !!one).map(productOf)
    for (const id of chosen)
      if (!canHavePart(pricing, pricing.product(id))) reportMissing(cust, id, 'calculateParts.inclusions')
    if (inclusion.extras) sum += pricing.steps.extras({ cust, extras: inclusion.extras, nutrition, it: inclusion })
  }
  return sum
}

/** The chosen products of a builder, each once: the item's own quantity counts for them. */
function priceBuilder(pricing: Pricing, customer: CartCustomer, item: CartItem): number {
  const steps = listOf(pricing.product(item.id)?.builder?.steps)
  let sum = 0
  for (const [row, step] of builderOf(item).entries()) {
    const rules = listOf(steps[row]?.groups)
    for (const [place, group] of listOf(step?.groups).entries()) {
      if (!group) continue
      group.free = isOn(rules[place]?.forcePriceZero)
      for (const part of listOf(group.items)) {
        if (!part) continue
        if (!canHavePart(pricing, pricing.product(part.id))) reportMissing(customer, part.id, 'product')
        lookInside(pricing, customer, part)
        // The mode or the branch may have changed since it was chosen, and its price with it.
        part.unitprice = group.free ? '0.00' : (knownPrice(pricing, part.id) ?? part.unitprice)
        sum += counted(toNumber(part.unitprice), pricing.options)
      }
    }
  }
  return sum
}

/** Prices one line with all that was chosen for it. One that can't be had keeps its last amounts and counts for nothing. */
export function priceItem(
  pricing: Pricing,
  customer: CartCustomer,
  item: CartItem,
  [crow, irow]: [number, number],
  nutrition: boolean,
): void {
  const { cart, steps } = pricing
  const product = pricing.product(item.id)
  if (!product || !canOrder(product)) return reportMissing(customer, item.id, 'product')
  const limit = stockLimit(pricing, product)
  if (limit && unitsOf(item.qty) > limit && !canShrink(product, limit))
    return reportMissing(customer, item.id, 'product')
  Object.assign(item, {
    crow,
    irow,
    // What the stock doesn't hold can't be sent, so it isn't charged either.
    qty: Math.min(unitsOf(item.qty), limit ?? Number.POSITIVE_INFINITY),
    unitprice: counted(toCents(toNumber(item.quotedprice) || pricing.price(item.id)), pricing.options),
    customizable: pricing.customizeFlags(product),
    imgloaded: 'false',
    imageid: product.imageid ?? '',
  } satisfies Partial<CartItem>)
  const qty = unitsOf(item.qty)
  steps.prepTime(item)
  if (nutrition) steps.nutrition(customer, product.infos?.nutritionfacts, qty)

  const asked = { cust: customer, nutrition, it: item }
  let parts = priceBuilder(pricing, customer, item)
  if (item.extras) parts += steps.extras({ ...asked, extras: item.extras })
  if (item.halfnhalf) parts += steps.hnh({ ...asked, _hnh: item.halfnhalf })
  if (item.inclusions) parts += steps.inclusions({ ...asked, inc: listOf(item.inclusions) })

  const unit = toNumber(item.unitprice)
  const isTogether = isCombo(product)
  const total = isTogether ? parts + unit * qty : (parts + unit) * qty
  item.price = toFixed(isTogether ? total : parts + unit, 2)
  item.total = toFixed(total, 2)

  // Like its price, the tax of a line follows its product, unless the merchant has quoted it.
  const isTaxed = toNumber(item.quotedprice) ? undefined : product.taxable?.enabled
  item.taxable = { ...item.taxable, enabled: isTaxed ?? item.taxable?.enabled ?? '1' }
  item.noTax = isTurnedOff(item.taxable.enabled)
  item.Taxable = item.noTax ? 0 : total
  item.noTaxST = item.noTax ? total : 0
  customer.Taxable = (customer.Taxable ?? 0) + item.Taxable
  customer.noTaxST = (customer.noTaxST ?? 0) + item.noTaxST
  cart.noTaxST = (cart.noTaxST ?? 0) + item.noTaxST
  if (!pricing.isShop) return
  // The line may be older than what its product weighs now.
  item.shipping = parcelOf(product) ?? item.shipping
  steps.shipping(item)
}
