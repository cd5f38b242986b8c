/*
 * Makes two products of every recipe, a medium and a large one, each in its own category. A recipe
 * holds what both sizes share, the sizes table holds what tells them apart, and the nested maps at
 * the end combine the two. The resulting keys, such as 'forestiere-md', are what other menu files
 * use to find a pizza. The crust, toppings and dips are offered alike on all of them.
 */
import type { ProductRecord } from '../../../www/core/records'
import { dish, type Picture, pizza } from '../pictures'
import { type Both, extras, product, productId } from './card'

/**
 * One pizza before it is split by size. The optional fields fall back to a default or are left out
 * when the product is made.
 */
interface Recipe {
  key: string
  name: Both
  /**
   * Each side should end with a full stop, because a sentence with the size is added after it: "…
   * basil. 12 inches."
   */
  text: Both
  /** Prices of the medium and the large one. */
  prices: [number, number]
  /**
   * Used for both sizes; the gallery is separate and gives the record its picture ids, or an empty
   * list.
   */
  picture: Picture
  /** More pictures of it. */
  gallery?: Picture[]
  ingredients?: Both
  /**
   * Left out of the product when it is absent, and 0 would be left out in the same way.
   */
  hot?: number
  /**
   * Replaces the default of dairy and wheat and does not add to it, which is why the garden pizza
   * names those two again beside nuts.
   */
  allergens?: string[]
  /**
   * Marks the medium one only; the large one of the same recipe gets '0', so that a pizza is not
   * featured twice.
   */
  featured?: boolean
}

/**
 * The position of a recipe counts: it sets the product code and raises the nutrition figures. A
 * recipe put in the middle shifts both for those below it, while one added at the end leaves them
 * alone.
 */
const recipes: Recipe[] = [
  {
    key: 'margherita',
    name: ['Margherita', 'Margherita'],
    text: ['San Marzano tomato, fior di latte, basil.', 'Tomate San Marzano, fior di latte, basilic.'],
    prices: [15.5, 21.5],
    picture: pizza('margherita', '#f6e4d2', 'tomato', 'tomato', 'basil'),
    gallery: [
      dish('margherita from the garden', '#e2ead8', '🍅', '🌿', '🌿', '🧄'),
      dish('margherita in the oven', '#f7d9c8', '🔥', '🍕'),
    ],
    ingredients: [
      'Wheat flour, water, tomato, fior di latte, basil, olive oil, sea salt, yeast.',
      'Farine de blé, eau, tomate, fior di latte, basilic, huile d’olive, sel de mer, levure.',
    ],
    featured: true,
  },
  {
    key: 'braisee',
    name: ['Ember pepperoni', 'Pepperoni à la braise'],
    text: ['Charred pepperoni, smoked mozzarella, chili honey.', 'Pepperoni grillé, mozzarella fumée, miel au piment.'],
    prices: [18.5, 25.5],
    picture: pizza('braisee', '#f7d9c8', 'tomato', 'pepperoni', 'pepperoni', 'chili'),
    hot: 2,
    featured: true,
  },
  {
    key: 'forestiere',
    name: ['Forager', 'Forestière'],
    text: [
      'Roasted mushrooms, garlic cream, thyme, aged cheddar.',
      'Champignons rôtis, crème à l’ail, thym, cheddar vieilli.',
    ],
    prices: [19, 26],
    picture: pizza('forestiere', '#ece6d8', 'white', 'mushroom', 'mushroom', 'basil', 'onion'),
    featured: true,
  },
  {
    key: 'jardin',
    name: ['Garden', 'Jardin'],
    text: [
      'Pesto, peppers, olives, cherry tomatoes, goat cheese.',
      'Pesto, poivrons, olives, tomates cerises, chèvre.',
    ],
    prices: [18, 25],
    picture: pizza('jardin', '#e2ead8', 'pesto', 'olive', 'tomato', 'pepper'),
    allergens: ['dairy', 'wheat', 'nuts'],
  },
  {
    key: 'prosciutto',
    name: ['Prosciutto and arugula', 'Prosciutto et roquette'],
    text: [
      'Prosciutto, arugula and parmesan, laid on after baking.',
      'Prosciutto, roquette et parmesan, déposés après la cuisson.',
    ],
    prices: [21, 29],
    picture: pizza('prosciutto', '#f3e3df', 'tomato', 'ham', 'basil', 'ham'),
  },
  {
    key: 'diavola',
    name: ['Diavola', 'Diavola'],
    text: ['Spicy salami, jalapeños, red onion, scamorza.', 'Salami piquant, jalapeños, oignon rouge, scamorza.'],
    prices: [19, 26],
    picture: pizza('diavola', '#f8d6cd', 'tomato', 'pepperoni', 'onion', 'pepper', 'chili'),
    hot: 3,
  },
  {
    key: 'hawaienne',
    name: ['Smoky pineapple', 'Ananas fumé'],
    text: ['Grilled pineapple, smoked ham, pickled jalapeños.', 'Ananas grillé, jambon fumé, jalapeños marinés.'],
    prices: [18, 25],
    picture: pizza('hawaienne', '#faeccb', 'tomato', '🍍', 'ham', 'ham'),
    hot: 1,
  },
  {
    key: 'quatre-fromages',
    name: ['Four Quebec cheeses', 'Quatre fromages d’ici'],
    text: [
      'Raw-milk tomme, blue, goat and mozzarella, a thread of honey.',
      'Tomme au lait cru, bleu, chèvre et mozzarella, un filet de miel.',
    ],
    prices: [20, 28],
    picture: pizza('quatre-fromages', '#f8edc8', 'white', '🧀', 'basil', '🧀'),
  },
]

/**
 * Here `price` is not an amount but the index into a recipe's pair of prices: for braisee, 0 gives
 * 18.5 and 1 gives 25.5. The calories are the start for the first recipe, and each later one adds
 * 35, so the medium braisee has 855.
 */
const sizes = [
  { size: 'md', category: 'pizzas-medium', inches: '12', price: 0, calories: 820 },
  { size: 'lg', category: 'pizzas-large', inches: '16', price: 1, calories: 1410 },
] as const

// biome-ignore format: a list reads better than a column
const toppings = [
  'mozzarella', 'goat-cheese', 'vegan-cheese', 'pepperoni', 'bacon', 'sausage', 'prosciutto', 'mushrooms', 'cherry-tomatoes',
  'peppers', 'olives', 'red-onion', 'arugula', 'basil', 'jalapenos', 'pineapple',
]

/**
 * Sizes are the outer loop, so the eight medium pizzas come before the eight large ones. The code
 * joins 1 or 2 for the size with the index plus ten: margherita is P110 and P210. Half-and-half
 * lists every recipe in the same size, the pizza itself included, so a medium is never paired with
 * a large one.
 */
export const pizzas: ProductRecord[] = sizes.flatMap(({ size, category, inches, price, calories }) =>
  recipes.map((recipe, index) =>
    product({
      key: `${recipe.key}-${size}`,
      name: recipe.name,
      text: [`${recipe.text[0]} ${inches} inches.`, `${recipe.text[1]} ${inches} pouces.`],
      code: `P${size === 'md' ? 1 : 2}${index + 10}`,
      category,
      price: recipe.prices[price],
      picture: recipe.picture,
      ingredients: recipe.ingredients,
      allergens: recipe.allergens ?? ['dairy', 'wheat'],
      nutrition: [calories + index * 35, 28 + index, 1500 + index * 60, 96, 34],
      ...(recipe.hot && { hot: recipe.hot }),
      record: {
        type: { main: 'pizza' },
        isMeal: '1',
        images: recipe.gallery?.map((picture) => picture.id) ?? [],
        featured: { enabled: recipe.featured && size === 'md' ? '1' : '0' },
        preparation: { time: { unit: size === 'md' ? 4 : 6 } },
        extras: extras(
          12,
          {
            type: 'mandatory',
            label: ['Crust', 'Croûte'],
            items: ['crust-classic', 'crust-thin', 'crust-gluten-free'],
          },
          {
            type: 'multiple',
            label: ['Add toppings', 'Ajoutez des garnitures'],
            items: toppings,
            allowHalves: '1',
            allowQty: '1',
            maxUnitQty: 3,
            maxGroupQty: 8,
          },
          {
            type: 'multiple',
            label: ['Dips for the crust', 'Trempettes pour la croûte'],
            items: ['dip-garlic', 'dip-honey', 'dip-pesto'],
            allowQty: '1',
            maxUnitQty: 4,
          },
        ),
        halfnhalf: { enabled: '1', items: recipes.map((other) => ({ id: productId(`${other.key}-${size}`) })) },
        infos: { size, sizeFeminine: '1' },
      },
    }),
  ),
)
