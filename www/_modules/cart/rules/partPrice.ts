import { toCents, toNumber } from '../../../core/rules/money'
import type { CartPart } from '../protocol'
import type { Pricing } from './pricing'

type Prices = Pick<Pricing, 'product' | 'price'>

export const isHalf = ({ side }: CartPart): boolean => side === 'first' || side === 'second'

/** What one unit of an extra costs on the part of the item that it covers. */
export function unitPriceOf(pricing: Prices, part: CartPart): number {
  return toCents(isHalf(part) ? halfPrice(pricing, part) : pricing.price(part.id))
}

/** What a product is sold for. A product that nobody knows has no price; it must not pass for one that is free. */
export function knownPrice(pricing: Prices, id: string | false | undefined): number | undefined {
  const product = pricing.product(id || undefined)
  const hasPrices = product && (product.price || product.webprice || product.priceOverride)
  return hasPrices ? toNumber(pricing.price(product.id)) : undefined
}

/** An extra on one half costs what its half portion is sold for, else half its own price. */
function halfPrice(pricing: Prices, part: CartPart): number {
  if (!part.half) delete part.half
  return knownPrice(pricing, part.half) ?? toNumber(pricing.price(part.id)) / 2
}
