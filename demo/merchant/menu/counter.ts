/*
 * Lists what the counter branch sells and makes a product of each row, with the branch set on the
 * record. The categories named here are the two whose menu is 'agricola', so a row moved to
 * another category would leave that branch's menu.
 */
import type { ProductRecord } from '../../../www/core/records'
import { branchId } from '../branches'
import { dish } from '../pictures'
import { type Both, product } from './card'

/**
 * The rest element asks for one emoji or more, so `main` is sure to be a string below. Position
 * gives the code: K10 for the first row, K15 for the sixth.
 */
type Item = [key: string, category: string, name: Both, price: number, ...emojis: [string, ...string[]]]

// biome-ignore format: a list reads better than a column
const items: Item[] = [
  ['counter-filter', 'counter-coffee', ['Filter coffee', 'Café filtre'], 2.75, '☕', '🍪'],
  ['counter-latte', 'counter-coffee', ['Latte', 'Latté'], 4.5, '☕', '🥛'],
  ['counter-chai', 'counter-coffee', ['Chai', 'Chai'], 4.75, '🍵', '🥛'],
  ['counter-croissant', 'counter-bakes', ['Croissant', 'Croissant'], 3.5, '🥐', '🧈'],
  ['counter-bagel', 'counter-bakes', ['Bagel and cream cheese', 'Bagel au fromage à la crème'], 5.25, '🥯', '🧀'],
  ['counter-muffin', 'counter-bakes', ['Blueberry muffin', 'Muffin aux bleuets'], 3.75, '🧁', '🫐'],
]

/** The menu of the one branch that bakes no pizza. */
export const counter: ProductRecord[] = items.map(([key, category, name, price, main, ...beside], index) =>
  product({
    key,
    name,
    price,
    category,
    code: `K1${index}`,
    picture: dish(key, '#ece0d1', main, ...beside),
    record: { clientid: branchId('agricola'), type: { main: 'counter' } },
  }),
)
