/*
 * Builds the toppings' product records while the module loads, one from each row of a table. The
 * row gives the key, both names, the price and, where needed, fields that override the default
 * record. Keys that also stand in the table of pictures get a drawn dish, which enters the shared
 * store of pictures at that moment. That store refuses a second picture of the same key, so a
 * topping with a picture cannot share its key with another drawing.
 */
import type { ProductRecord } from '../../../www/core/records'
import { dish } from '../pictures'
import { type Both, product, productId } from './card'

/**
 * The name holds English first, then French. What stands in "more" is spread over the default
 * record one level deep, so a "type" in it replaces the default type as a whole; this is why the
 * crusts repeat main: 'topping' beside their extras. A row without it spreads undefined, which
 * adds nothing.
 */
type Topping = [key: string, name: Both, price: number, more?: Partial<ProductRecord>]

/** Goes on a whole pizza only, and once. */
const crust: Partial<ProductRecord> = { type: { main: 'topping', extra: { fullOnly: '1', noQtys: '1' } } }

/**
 * The position of a row makes its code: 'crust-classic' at index 0 is T100 and 'basil' at index 3
 * is T103. A row put in between moves the codes of those after it, so a new one at the end leaves
 * the others alone. The key that "half" names must be the key of a row too, as 'prosciutto-half'
 * is, or the reference leads nowhere.
 */
const toppings: Topping[] = [
  ['crust-classic', ['Classic crust', 'Croûte classique'], 0, crust],
  ['crust-thin', ['Thin crust', 'Croûte mince'], 0, crust],
  ['crust-gluten-free', ['Gluten-free crust', 'Croûte sans gluten'], 3.5, crust],
  ['basil', ['Fresh basil', 'Basilic frais'], 1],
  ['cherry-tomatoes', ['Cherry tomatoes', 'Tomates cerises'], 1.75],
  ['mushrooms', ['Roasted mushrooms', 'Champignons rôtis'], 2],
  ['red-onion', ['Red onion', 'Oignon rouge'], 1.25],
  ['olives', ['Black olives', 'Olives noires'], 1.75],
  ['peppers', ['Roasted peppers', 'Poivrons rôtis'], 1.75],
  ['arugula', ['Arugula', 'Roquette'], 1.5],
  ['jalapenos', ['Jalapeños', 'Jalapeños'], 1.5],
  ['pineapple', ['Grilled pineapple', 'Ananas grillé'], 2],
  ['mozzarella', ['Extra mozzarella', 'Mozzarella en extra'], 2.5],
  ['goat-cheese', ['Goat cheese', 'Fromage de chèvre'], 3],
  ['vegan-cheese', ['Vegan mozzarella', 'Mozzarella végétalienne'], 3],
  ['pepperoni', ['Pepperoni', 'Pepperoni'], 2.75],
  ['bacon', ['Smoked bacon', 'Bacon fumé'], 3],
  ['sausage', ['Fennel sausage', 'Saucisse au fenouil'], 3.25],
  // A half portion has a price of its own.
  ['prosciutto', ['Prosciutto', 'Prosciutto'], 4.5, { half: productId('prosciutto-half') }],
  ['prosciutto-half', ['Prosciutto, half portion', 'Prosciutto, demi-portion'], 2.75, { infos: { size: 'half' } }],
  ['dip-garlic', ['Garlic mayonnaise', 'Mayonnaise à l’ail'], 1.25],
  ['dip-honey', ['Chili honey', 'Miel au piment'], 1.5],
  ['dip-pesto', ['Basil pesto', 'Pesto au basilic'], 1.5],
  ['romaine', ['Romaine', 'Laitue romaine'], 0],
  ['kale', ['Kale', 'Chou kale'], 0],
  ['quinoa', ['Quinoa', 'Quinoa'], 1.5],
  ['chicken', ['Grilled chicken', 'Poulet grillé'], 4.5],
  ['salmon', ['Smoked salmon', 'Saumon fumé'], 5.5],
  ['chickpeas', ['Crispy chickpeas', 'Pois chiches croustillants'], 2.5],
  ['avocado', ['Avocado', 'Avocat'], 2.25],
  ['egg', ['Soft-boiled egg', 'Œuf mollet'], 1.75],
  ['cucumber', ['Cucumber', 'Concombre'], 0],
  ['carrot', ['Pickled carrot', 'Carotte marinée'], 0],
  ['croutons', ['Sourdough croutons', 'Croûtons au levain'], 0],
  ['dressing-lemon', ['Lemon vinaigrette', 'Vinaigrette au citron'], 0],
  ['dressing-caesar', ['Caesar dressing', 'Sauce César'], 0],
  ['dressing-maple', ['Maple balsamic', 'Balsamique à l’érable'], 0],
  ['flavour-vanilla', ['Vanilla', 'Vanille'], 0],
  ['flavour-hazelnut', ['Hazelnut', 'Noisette'], 0],
  ['flavour-strawberry', ['Strawberry', 'Fraise'], 0],
  ['flavour-pistachio', ['Pistachio', 'Pistache'], 0],
]

/** What a salad is made of shows in pictures. */
const pictures: Record<string, [color: string, emoji: string]> = {
  romaine: ['#dff0d3', '🥬'],
  kale: ['#cfe6cd', '🥦'],
  arugula: ['#e6f2dc', '🌿'],
  quinoa: ['#f4e8cd', '🌾'],
  cucumber: ['#e0f1da', '🥒'],
  carrot: ['#fdebd6', '🥕'],
  croutons: ['#f6e7cf', '🍞'],
  'cherry-tomatoes': ['#fce0da', '🍅'],
  olives: ['#e9ecd2', '🫒'],
  'red-onion': ['#f6e3ec', '🧅'],
  mushrooms: ['#f3e8df', '🍄'],
  chicken: ['#fbe6d0', '🍗'],
  salmon: ['#fde1d8', '🍣'],
  chickpeas: ['#f5e9d0', '🫘'],
  egg: ['#fff2d8', '🥚'],
  avocado: ['#e4efd2', '🥑'],
}

/** What goes on and into other products. It is not on the menu by itself. */
export const toppingProducts: ProductRecord[] = toppings.map(([key, name, price, record], index) =>
  product({
    key,
    name,
    price,
    ...(pictures[key] && { picture: dish(key, ...pictures[key]) }),
    code: `T${100 + index}`,
    category: 'toppings',
    record: { type: { main: 'topping' }, ...record },
  }),
)
