/*
 * Fills the pantry category by crossing ten kinds of goods with twenty fruits and other flavours,
 * and adds a gift basket made up of some of those same goods. The basket rebuilds the jars' keys
 * from the same two lists, in the form 'jam-apple', so the way a key is put together has to change
 * in both places at once. It takes the first twelve fruits, so reordering them changes what it
 * offers.
 */
import type { ProductRecord } from '../../../www/core/records'
import { dish } from '../pictures'
import { type Both, extras, product } from './card'

/** What grows, in English and with its French preposition. */
const fruits: [english: string, french: string, emoji: string][] = [
  ['Apple', 'de pommes', '🍎'],
  ['Pear', 'de poires', '🍐'],
  ['Peach', 'de pêches', '🍑'],
  ['Cherry', 'de cerises', '🍒'],
  ['Strawberry', 'de fraises', '🍓'],
  ['Blueberry', 'de bleuets', '🫐'],
  ['Grape', 'de raisins', '🍇'],
  ['Kiwi', 'de kiwis', '🥝'],
  ['Pineapple', 'd’ananas', '🍍'],
  ['Mango', 'de mangues', '🥭'],
  ['Banana', 'de bananes', '🍌'],
  ['Lemon', 'de citrons', '🍋'],
  ['Orange', 'd’oranges', '🍊'],
  ['Melon', 'de melons', '🍈'],
  ['Watermelon', 'de melons d’eau', '🍉'],
  ['Coconut', 'de noix de coco', '🥥'],
  ['Chestnut', 'de châtaignes', '🌰'],
  ['Maple', 'd’érable', '🍁'],
  ['Rose', 'de roses', '🌹'],
  ['Ginger', 'de gingembre', '🫚'],
]

/**
 * The English name is in lower case because the fruit comes before it, the French one has a
 * capital because it leads: 'jam' with Pineapple gives "Pineapple jam" and "Confiture d’ananas".
 * The position of a shelf goes into the product codes, so add new ones at the end to keep the
 * existing codes.
 */
const shelves: [key: string, name: Both, text: Both, price: number, emoji: string, color: string][] = [
  ['jam', ['jam', 'Confiture'], ['Jar of 250 ml.', 'Pot de 250 ml.'], 8.5, '🍞', '#f8e4e2'],
  ['syrup', ['syrup', 'Sirop'], ['For soda and gelato.', 'Pour l’eau pétillante et le gelato.'], 11, '🥤', '#e6eef6'],
  ['vinegar', ['vinegar', 'Vinaigre'], ['For salads. 250 ml.', 'Pour les salades. 250 ml.'], 9.75, '🥗', '#dfeadb'],
  ['tea', ['tea', 'Thé'], ['Twenty bags.', 'Vingt sachets.'], 7.25, '🍵', '#e2ead8'],
  ['honey', ['honey', 'Miel'], ['Jar of 330 g.', 'Pot de 330 g.'], 12.5, '🍯', '#faeccb'],
  ['chocolate', ['chocolate', 'Chocolat'], ['Dark, 70 %. 80 g.', 'Noir, 70 %. 80 g.'], 6.5, '🍫', '#ecdde6'],
  ['biscuits', ['biscuits', 'Biscuits'], ['Bag of twelve.', 'Sac de douze.'], 7, '🍪', '#f3e6c9'],
  ['juice', ['juice', 'Jus'], ['Pressed cold. 1 litre.', 'Pressé à froid. 1 litre.'], 8, '🧃', '#dcebf2'],
  ['cake', ['loaf cake', 'Gâteau'], ['For six.', 'Pour six personnes.'], 14, '🍰', '#f6ead6'],
  [
    'butter',
    ['butter', 'Beurre'],
    ['Sweet, for toast. 200 g.', 'Sucré, pour les rôties. 200 g.'],
    7.75,
    '🧈',
    '#f8edc8',
  ],
]

/** Two hundred things to take home, the longest category of the menu. */
const jars: ProductRecord[] = shelves.flatMap(([key, name, text, price, thing, color], row) =>
  fruits.map(([english, french, fruit], column) =>
    product({
      key: `${key}-${english.toLowerCase()}`,
      name: [`${english} ${name[0]}`, `${name[1]} ${french}`],
      text,
      code: `M${row}${String(column).padStart(2, '0')}`,
      category: 'pantry',
      price,
      picture: dish(`${key} ${english}`, color, thing, fruit),
      record: { type: { main: 'pantry' } },
    }),
  ),
)

/** A hundred and twenty of them to choose from: as much as one product ever offers. */
const basket = product({
  key: 'gift-basket',
  name: ['Gift basket', 'Panier-cadeau'],
  text: ['Fill it with what they like.', 'Garnissez-le de ce qu’ils aiment.'],
  code: 'M100',
  category: 'pantry',
  price: 12,
  picture: dish('gift-basket', '#f3e6c9', '🧺', '🍓', '🍯', '🍪'),
  record: {
    type: { main: 'pantry' },
    mustCustomize: '1',
    extras: extras(
      0,
      ...fruits.slice(0, 12).map(([english, french]) => ({
        type: 'multiple' as const,
        label: [english, french.replace(/^(de |d’)/, '').replace(/^./, (letter) => letter.toUpperCase())] as const,
        items: shelves.map(([key]) => `${key}-${english.toLowerCase()}`),
        allowQty: '1' as const,
      })),
    ),
  },
})

/**
 * The basket leads the list, ahead of the two hundred jars. For its group labels it strips the
 * French preposition and raises the first letter, so 'd’ananas' becomes 'Ananas'; the pattern
 * expects the curly apostrophe that the fruits are written with.
 */
export const pantry: ProductRecord[] = [basket, ...jars]
