/*
 * Maps a kind of product to the ids of what goes with it, written as keys and converted once at
 * load.
 */
import { productId } from './card'

/**
 * A kind that is not listed, such as wines, reads as undefined from the result.
 */
const keys: Record<string, string[]> = {
  pizza: ['lemonade', 'sparkling-water', 'garden-salad', 'garlic-bread', 'tiramisu'],
  lunch: ['espresso', 'panna-cotta'],
  salad: ['iced-tea', 'sparkling-water', 'sourdough', 'panna-cotta'],
  desserts: ['espresso', 'cocoa', 'mint-tea'],
  gelato: ['espresso', 'cocoa'],
  drinks: ['tiramisu', 'panna-cotta'],
}

/** What the house recommends with each kind of thing, best first. */
export const pairings: Record<string, string[] | undefined> = Object.fromEntries(
  Object.entries(keys).map(([kind, products]) => [kind, products.map(productId)]),
)
