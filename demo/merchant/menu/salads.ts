/*
 * Holds the salads, the starters and the lunch deals, along with the helpers that lay out the
 * salad a customer builds in steps. A group is a set of products to pick from with its limits, a
 * step is one or more groups under a heading, and the builder's record is a list of steps. Items
 * are named by key throughout and turned into ids on the way, so a key has to match the product it
 * stands for, here or in another menu file.
 */
import type { BuilderGroup } from '../../../www/_modules/products/protocol'
import type { ProductRecord } from '../../../www/core/records'
import { dish } from '../pictures'
import { type Both, extras, inclusions, product, productId, texts } from './card'

/**
 * Shared by the Caesar and the small garden salad; the other two have a colour of their own.
 */
const green = '#dfeadb'
/**
 * One set of extras given to both the Caesar and the Harvest. The builder does not use it: its
 * Proteins group names the same five keys again, so a new protein has to be added there as well.
 */
const proteins = extras(4, {
  type: 'multiple',
  label: ['Make it a meal', 'Faites-en un repas'],
  items: ['chicken', 'salmon', 'chickpeas', 'egg', 'avocado'],
  allowQty: '1',
  maxUnitQty: 2,
})

/**
 * Limits are given as a pair, lower then upper: [1, 1] asks for exactly one, [0, 4] lets a
 * customer skip the group or take up to four. `more` is spread last and so wins over what is set
 * here, which is how the base and the toppings turn the 'list' display into 'grid'.
 */
const group = (
  type: BuilderGroup['type'],
  label: Both,
  [lower, upper]: [number, number],
  items: string[],
  more: Partial<BuilderGroup> = {},
): BuilderGroup => ({
  type,
  label: texts(label),
  locales: { label: texts(label) },
  limits: { lower, upper },
  display: 'list',
  items: items.map((key) => ({ id: productId(key) })),
  ...more,
})
/**
 * The label is written both on the step and in its locales, while the description goes in the
 * locales alone. Groups keep the order of the arguments, so in the second step the toppings come
 * before the proteins.
 */
const step = (label: Both, description: Both, ...groups: BuilderGroup[]) => ({
  label: texts(label),
  locales: { label: texts(label), description: texts(description) },
  groups,
})

/** The salad that a customer puts together step by step. */
export const saladBuilder: string = productId('your-salad')

/**
 * The key of the last entry must stay the one that saladBuilder is made from, or that exported id
 * would point at no product. The small garden salad is also named by key in the lunches, the
 * pairings and the pizza category's upsellers. In the builder, the toppings group sets
 * forcePriceZero and the proteins group does not, in line with the text of that step.
 */
export const salads: ProductRecord[] = [
  product({
    key: 'caesar',
    name: ['Grilled Caesar', 'César grillée'],
    text: [
      'Romaine from the wood fire, bacon, parmesan, sourdough croutons.',
      'Romaine passée au feu de bois, bacon, parmesan, croûtons au levain.',
    ],
    code: 'S10',
    category: 'salads',
    price: 14.5,
    picture: dish('caesar', green, '🥗', '🥓', '🧀', '🥬'),
    allergens: ['dairy', 'eggs', 'wheat', 'mustard'],
    nutrition: [540, 38, 980, 24, 19],
    record: { extras: proteins, featured: { enabled: '1' }, type: { main: 'salad' } },
  }),
  product({
    key: 'harvest',
    name: ['Harvest', 'Récolte'],
    text: [
      'Kale, roasted squash, apple, cranberries, maple balsamic.',
      'Kale, courge rôtie, pomme, canneberges, balsamique à l’érable.',
    ],
    code: 'S11',
    category: 'salads',
    price: 15,
    picture: dish('harvest', '#efe6cf', '🥗', '🍎', '🥕', '🍁'),
    allergens: ['nuts'],
    nutrition: [430, 21, 520, 49, 11],
    record: { extras: proteins, type: { main: 'salad' } },
  }),
  product({
    key: 'garden-salad',
    name: ['Small garden salad', 'Petite salade du jardin'],
    text: [
      'Leaves, cucumber, pickled carrot, lemon vinaigrette.',
      'Feuilles, concombre, carotte marinée, vinaigrette au citron.',
    ],
    code: 'S12',
    category: 'salads',
    price: 7.5,
    picture: dish('garden-salad', green, '🥗', '🥒', '🥕', '🍋'),
    nutrition: [180, 11, 240, 15, 4],
    record: { type: { main: 'salad' }, infos: { size: 'sm' } },
  }),
  product({
    key: 'your-salad',
    name: ['Your own salad', 'Votre salade'],
    text: ['Greens, toppings and dressing, as you like them.', 'Verdures, garnitures et vinaigrette, à votre goût.'],
    code: 'S20',
    category: 'salads',
    price: 12,
    picture: dish('your-salad', '#d9ecd9', '🥣', '🥬', '🥑', '🍅', '🥒'),
    record: {
      type: { main: 'salad' },
      mustCustomize: '1',
      builder: {
        enabled: '1',
        steps: [
          step(
            ['Greens', 'Verdures'],
            ['Choose one base.', 'Choisissez une base.'],
            group('mandatory', ['Base', 'Base'], [1, 1], ['romaine', 'kale', 'arugula', 'quinoa'], { display: 'grid' }),
          ),
          step(
            ['Toppings', 'Garnitures'],
            [
              'Up to four are in the price; proteins come on top.',
              'Jusqu’à quatre sont comprises; les protéines s’ajoutent.',
            ],
            group(
              'multiple',
              ['Crunch and colour', 'Croquant et couleur'],
              [0, 4],
              ['cucumber', 'carrot', 'croutons', 'cherry-tomatoes', 'olives', 'red-onion', 'mushrooms'],
              { forcePriceZero: '1', display: 'grid' },
            ),
            group('multiple', ['Proteins', 'Protéines'], [0, 2], ['chicken', 'salmon', 'chickpeas', 'egg', 'avocado']),
          ),
          step(
            ['Dressing', 'Vinaigrette'],
            ['On the side, always.', 'Toujours à part.'],
            group(
              'single',
              ['Dressing', 'Vinaigrette'],
              [1, 1],
              ['dressing-lemon', 'dressing-caesar', 'dressing-maple'],
            ),
          ),
        ],
      },
    },
  }),
]

/**
 * Several entries carry a rule of their own: the burrata has a stock of 6 units, the chowder is
 * limited to day 5, the Friday of its text, and the loaf is marked as not taxable. The menu's
 * index later switches the loaf off for one branch, and finds it by its key.
 */
export const starters: ProductRecord[] = [
  product({
    key: 'garlic-bread',
    name: ['Garlic knots', 'Nœuds à l’ail'],
    text: ['Pizza dough, brown butter, garlic, parmesan.', 'Pâte à pizza, beurre noisette, ail, parmesan.'],
    code: 'E10',
    category: 'starters',
    price: 8.5,
    picture: dish('garlic-bread', '#f3e6c9', '🥖', '🧄', '🧈'),
    allergens: ['dairy', 'wheat'],
    record: {
      extras: extras(4, {
        type: 'multiple',
        label: ['Dips', 'Trempettes'],
        items: ['dip-garlic', 'dip-honey', 'dip-pesto'],
      }),
    },
  }),
  product({
    key: 'burrata',
    name: ['Burrata and tomatoes', 'Burrata et tomates'],
    text: ['Six plates a day, while they last.', 'Six assiettes par jour, tant qu’il y en a.'],
    code: 'E11',
    category: 'starters',
    price: 17,
    picture: dish('burrata', '#f5e2dc', '🍅', '🌿', '🫒', '🧂'),
    allergens: ['dairy'],
    record: { stock: { units: 6, action: 'notify' } },
  }),
  product({
    key: 'chowder',
    name: ['Friday chowder', 'Chaudrée du vendredi'],
    text: ['Clams, potatoes, cream. Fridays only.', 'Palourdes, pommes de terre, crème. Le vendredi seulement.'],
    code: 'E12',
    category: 'starters',
    price: 11,
    days: [5],
    picture: dish('chowder', '#e2e8ee', '🍲', '🥔', '🧅'),
    allergens: ['dairy', 'seaFoods'],
  }),
  product({
    key: 'sourdough',
    name: ['Sourdough loaf', 'Miche au levain'],
    text: ['To take home. No sales tax.', 'À emporter chez vous. Sans taxes.'],
    code: 'E13',
    category: 'starters',
    price: 7.25,
    picture: dish('sourdough', '#f1e3cc', '🍞', '🌾'),
    allergens: ['wheat'],
    record: { taxable: { enabled: '0' } },
  }),
]

/**
 * Keys of two salads from the list above. The lunches let the customer customize the one they
 * pick, which the drinks group does not ask for.
 */
const lunchSalads = ['garden-salad', 'caesar']
/**
 * The cast gives each row its tuple type; without it the elements would be inferred as a union of
 * strings, numbers and arrays, and the names taken out of a row could not be passed on as they
 * are. The two rows become L10 and L11 and share text, allergens and inclusions, so a row holds
 * just its key, name, price and two emojis. The hours are not set here but on the 'lunch'
 * category.
 */
export const lunches: ProductRecord[] = (
  [
    ['lunch-margherita', ['Margherita lunch', 'Midi margherita'], 16.5, '🍕', '🥗'],
    ['lunch-pepperoni', ['Pepperoni lunch', 'Midi pepperoni'], 18, '🍕', '🌶️'],
  ] as [string, Both, number, string, string][]
).map(([key, name, price, main, beside], index) =>
  product({
    key,
    name,
    text: [
      'Half a pizza, a salad and a drink, in fifteen minutes.',
      'Une demi-pizza, une salade et une boisson, en quinze minutes.',
    ],
    code: `L1${index}`,
    category: 'lunch',
    price,
    picture: dish(key, '#f9e6c4', main, beside, '🥤'),
    allergens: ['dairy', 'wheat'],
    record: {
      isMeal: '1',
      type: { main: 'lunch' },
      inclusions: inclusions(
        { label: ['Salad', 'Salade'], items: lunchSalads, customize: true },
        { label: ['Drink', 'Boisson'], items: ['sparkling-water', 'lemonade', 'iced-tea'] },
      ),
    },
  }),
)
