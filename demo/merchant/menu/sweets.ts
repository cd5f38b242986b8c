/*
 * Builds the drinks, wines, desserts, gelato and catering trays. Products that differ in little
 * more than name, text and price are written as short rows, which one helper turns into records
 * under a common category, letter and colour; those that need more are written out or mapped on
 * their own. The gelato sizes are three separate products: the scoops share catGrp 1, the tub has
 * 2, and the middle size is the one preselected. Codes follow the position in a list, so adding a
 * row anywhere but at the end changes the codes after it.
 */
import type { ProductRecord } from '../../../www/core/records'
import { dish } from '../pictures'
import { type Both, extras, inclusions, product } from './card'

/**
 * The emojis sit in an array of their own, unlike in the counter's rows, because an optional part
 * can follow them. That last part goes into the record as it is, such as a stock or a size.
 */
type Simple = [
  key: string,
  name: Both,
  text: Both,
  price: number,
  emojis: [string, ...string[]],
  more?: Partial<ProductRecord>,
]

/**
 * Codes start at 10, so the first drink is B10 and the fourteenth B23. The category doubles as the
 * type, but a row's own record is spread after it and can replace it. Allergens count for every
 * row of a call, and when none are given the property is left out altogether instead of being
 * passed as undefined.
 */
const list = (
  category: string,
  letter: string,
  color: string,
  items: Simple[],
  allergens?: string[],
): ProductRecord[] =>
  items.map(([key, name, text, price, [main, ...beside], record = {}], index) =>
    product({
      key,
      name,
      text,
      price,
      category,
      code: `${letter}${10 + index}`,
      picture: dish(key, color, main, ...beside),
      ...(allergens && { allergens }),
      record: { type: { main: category }, ...record },
    }),
  )

/**
 * Some keys are used elsewhere: three of these drinks can be chosen with a lunch, and the menu's
 * index adds a rule to the sparkling water. Spruce beer is here because it has no alcohol. A drink
 * that does have some belongs in the wines, since the ID card option and the serving hours are set
 * on that category and would not apply to a row in this list.
 */
export const drinks: ProductRecord[] = list('drinks', 'B', '#dcebf2', [
  [
    'sparkling-water',
    ['Sparkling water', 'Eau pétillante'],
    ['Bottle, 500 ml.', 'Bouteille, 500 ml.'],
    3.25,
    ['🥛', '💧', '🧊'],
  ],
  [
    'lemonade',
    ['Basil lemonade', 'Limonade au basilic'],
    ['Pressed every morning.', 'Pressée chaque matin.'],
    4.5,
    ['🥤', '🍋', '🌿'],
  ],
  [
    'iced-tea',
    ['Peach iced tea', 'Thé glacé à la pêche'],
    ['Black tea, white peach.', 'Thé noir, pêche blanche.'],
    4.5,
    ['🧋', '🍑'],
  ],
  [
    'apple-juice',
    ['Orchard apple juice', 'Jus de pomme du verger'],
    ['From Rougemont.', 'De Rougemont.'],
    4,
    ['🧃', '🍎'],
  ],
  [
    'coffee',
    ['Filter coffee', 'Café filtre'],
    ['Roasted in town.', 'Torréfié en ville.'],
    3,
    ['☕', '🍫'],
    { infos: { size: 'md' } },
  ],
  ['espresso', ['Espresso', 'Espresso'], ['Short, or long on request.', 'Court, ou allongé.'], 3.25, ['☕', '🌰']],
  [
    'cocoa',
    ['Hot chocolate', 'Chocolat chaud'],
    ['Thick, with maple.', 'Épais, à l’érable.'],
    4.75,
    ['☕', '🍫', '🍁'],
  ],
  ['mint-tea', ['Fresh mint tea', 'Thé à la menthe'], ['A whole handful.', 'Une pleine poignée.'], 3.75, ['🍵', '🌿']],
  ['orange-juice', ['Orange juice', 'Jus d’orange'], ['Four oranges.', 'Quatre oranges.'], 5.25, ['🧃', '🍊']],
  [
    'blood-orange-soda',
    ['Blood orange soda', 'Soda à l’orange sanguine'],
    ['From Sicily.', 'De Sicile.'],
    4.25,
    ['🥤', '🍊', '🧊'],
  ],
  [
    'grapefruit-soda',
    ['Grapefruit soda', 'Soda au pamplemousse'],
    ['Hardly sweet.', 'À peine sucré.'],
    4.25,
    ['🥤', '🍋', '🧊'],
  ],
  ['spruce-beer', ['Spruce beer', 'Bière d’épinette'], ['No alcohol in it.', 'Sans alcool.'], 4, ['🍺', '🌲']],
  ['milk', ['Milk, 250 ml', 'Lait, 250 ml'], ['For the little ones.', 'Pour les petits.'], 2.5, ['🥛', '🍪']],
  [
    'coconut-water',
    ['Coconut water', 'Eau de coco'],
    ['Straight from the nut.', 'Tout droit de la noix.'],
    5,
    ['🥥', '🧊'],
  ],
])

/**
 * The last argument puts sulfites on all four, the pale ale included. The cider is the one with a
 * stock, of 3 units, and its action is 'disable', where the burrata and the cookie have 'notify'.
 */
export const wines: ProductRecord[] = list(
  'wines',
  'V',
  '#ecdde6',
  [
    [
      'house-red',
      ['House red, 750 ml', 'Rouge maison, 750 ml'],
      ['Round and fruity, with every pizza.', 'Rond et fruité, avec toutes les pizzas.'],
      32,
      ['🍷', '🍇'],
    ],
    [
      'house-white',
      ['House white, 750 ml', 'Blanc maison, 750 ml'],
      ['Fresh, a hint of pear.', 'Frais, un soupçon de poire.'],
      31,
      ['🥂', '🍐'],
    ],
    [
      'cider',
      ['Dry cider, 750 ml', 'Cidre sec, 750 ml'],
      ['The last bottles of the year.', 'Les dernières bouteilles de l’année.'],
      24,
      ['🍾', '🍏'],
      { stock: { units: 3, action: 'disable' } },
    ],
    [
      'pale-ale',
      ['Pale ale, 473 ml', 'Bière blonde, 473 ml'],
      ['From a brewery round the corner.', 'D’une brasserie du coin.'],
      7.5,
      ['🍺', '🌾'],
    ],
  ],
  ['sulfites'],
)

/**
 * Used in two ways: as extras with quantities for the box of cannoli, and as an inclusion for
 * every size of gelato. A flavour added or removed here changes both.
 */
const flavours = ['flavour-vanilla', 'flavour-hazelnut', 'flavour-strawberry', 'flavour-pistachio']

/**
 * The rows take D10 to D12, and the box is fixed at D20, which leaves room for ten rows before the
 * codes would meet. The box is written out because its allergens differ and its extras need more
 * than the helper gives: they are spread first and partyCombo is added beside them. Its minimum
 * quantity is 6, more than the four flavours, so at least one flavour has to be taken more than
 * once or some cannoli share it.
 */
export const desserts: ProductRecord[] = [
  ...list(
    'desserts',
    'D',
    '#f8e4e2',
    [
      [
        'tiramisu',
        ['Maple tiramisu', 'Tiramisu à l’érable'],
        ['Espresso, mascarpone, maple.', 'Espresso, mascarpone, érable.'],
        8.5,
        ['🍰', '☕', '🍁'],
        { featured: { enabled: '1' } },
      ],
      [
        'panna-cotta',
        ['Panna cotta', 'Panna cotta'],
        ['With summer strawberries.', 'Aux fraises d’été.'],
        7.5,
        ['🍮', '🍓'],
      ],
      [
        'cookie',
        ['Wood-fired cookie', 'Biscuit au feu de bois'],
        ['Sold out until the next batch.', 'Épuisé jusqu’à la prochaine fournée.'],
        4,
        ['🍪', '🍫'],
        { stock: { units: 0, action: 'notify' } },
      ],
    ],
    ['dairy', 'eggs', 'wheat'],
  ),
  product({
    key: 'cannoli-box',
    name: ['Box of cannoli', 'Boîte de cannoli'],
    text: ['As many flavours as cannoli.', 'Autant de saveurs que de cannoli.'],
    code: 'D20',
    category: 'desserts',
    price: 3.5,
    picture: dish('cannoli-box', '#f6ead6', '🥐', '🍓', '🌰'),
    allergens: ['dairy', 'nuts', 'wheat'],
    record: {
      minQty: 6,
      extras: {
        ...extras(0, { type: 'multiple', label: ['Flavours', 'Saveurs'], items: flavours, allowQty: '1' }),
        partyCombo: { enabled: '1', byGroup: { enabled: '0' } },
      },
    },
  }),
]

/** One gelato in three sizes, which the menu shows as a single choice. */
export const gelati: ProductRecord[] = (
  [
    ['gelato-sm', ['One scoop', 'Une boule'], 4.5, 'sm', '🍦'],
    ['gelato-md', ['Two scoops', 'Deux boules'], 6.5, 'md', '🍧'],
    ['gelato-lg', ['Half-litre tub', 'Pot d’un demi-litre'], 13, 'lg', '🍨'],
  ] as [string, Both, number, string, string][]
).map(([key, name, price, size, emoji], index) =>
  product({
    key,
    name,
    code: `G1${index}`,
    category: 'gelato',
    price,
    picture: dish(key, '#e6eef6', emoji, '🍓', '🍒'),
    allergens: ['dairy', 'nuts'],
    record: {
      type: { main: 'gelato' },
      catGrp: size === 'lg' ? 2 : 1,
      preSelected: size === 'md' ? '1' : '0',
      infos: { size },
      inclusions: inclusions({ label: ['Flavour', 'Saveur'], items: flavours }),
    },
  }),
)

/**
 * The cast fixes the tuple type of the rows, as for the gelato. What makes these catering is the
 * same for all of them: the single mode 'Catering', the category with its own availability, and a
 * preparation time of 30 units, against 4 or 6 for a pizza. A row holds just what differs, and the
 * plate emoji is added to each picture after the row's own two.
 */
export const trays: ProductRecord[] = (
  [
    [
      'tray-pizza',
      ['Pizza party, 10 people', 'Pizzas en fête, 10 personnes'],
      ['Five large pizzas, cut in squares.', 'Cinq grandes pizzas, coupées en carrés.'],
      128,
      '🍕',
      '🎉',
    ],
    [
      'tray-salad',
      ['Salad bowl, 10 people', 'Grand bol de salade, 10 personnes'],
      ['Harvest or garden, dressing on the side.', 'Récolte ou jardin, vinaigrette à part.'],
      62,
      '🥗',
      '🥬',
    ],
    [
      'tray-antipasti',
      ['Antipasti board', 'Planche d’antipasti'],
      ['Cheese, prosciutto, olives, bread.', 'Fromages, prosciutto, olives, pain.'],
      84,
      '🧀',
      '🫒',
    ],
    ['tray-sweet', ['Dessert tray', 'Plateau de desserts'], ['Twenty small ones.', 'Vingt bouchées.'], 58, '🧁', '🍓'],
  ] as [string, Both, Both, number, string, string][]
).map(([key, name, text, price, main, beside], index) =>
  product({
    key,
    name,
    text,
    price,
    code: `C1${index}`,
    category: 'catering',
    modes: ['Catering'],
    picture: dish(key, '#f4e7d6', main, beside, '🍽️'),
    record: { type: { main: 'catering' }, isMeal: '1', preparation: { time: { unit: 30 } } },
  }),
)
