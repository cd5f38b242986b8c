/*
 * Expands a short list of plans into full promotion records, keyed by id, while the module loads.
 * A plan states what is special about it, and the mapping at the end fills in the rest: modes,
 * availability, empty restrictions and options, and texts in two languages. The covered categories
 * are worked out from keys by a function of their own. A plan's place in the list sets its number
 * and rank, so the order of the list carries meaning.
 */
import type { PromoRecord, PromoRules } from '../../www/_modules/promos/protocol'
import type { Mode } from '../../www/core/vimo'
import { id } from './id'
import { products } from './menu'
import { type Both, categoryId, productId } from './menu/card'

/**
 * Stands in for a plan's modes where it names none.
 */
const everywhere: Mode[] = ['Delivery', 'Carryout', 'Inhouse']

interface Plan {
  key: string
  name: Both
  text: Both
  type: PromoRules['type']
  /** Categories that it covers; a sub-category stands as [parent, child]. */
  covers: (string | [string, string])[]
  /** The products that it covers of its categories; all without it. */
  products?: string[]
  modes?: Mode[]
  /** Its last day; none without it. */
  until?: string
  /**
   * Restrictions and options reach the record unchanged, and an empty object takes their place
   * where they are missing.
   */
  restrictions?: PromoRules['restrictions']
  options?: PromoRules['options']
}

/**
 * Restrictions say 'true' where categories and modes say '1', so the two forms are not
 * interchangeable here. This is one shared object: used without a spread, it is the same object in
 * each place, and a change to it would show in all of them.
 */
const on = { enabled: 'true' } as const
/**
 * Calling it with 'lg' gives { enabled: 'true', size: { lg: { enabled: 'true' } } }.
 */
const sizes = (...codes: string[]) => ({ ...on, size: Object.fromEntries(codes.map((code) => [code, on])) })

/** One of each kind. Those that come first claim an item first. */
const plans: Plan[] = [
  {
    key: 'two-pizzas',
    name: ['Two medium pizzas for $32', 'Deux pizzas moyennes pour 32 $'],
    text: ['Any two.', 'Deux au choix.'],
    type: 'xfory',
    covers: [['pizzas', 'pizzas-medium']],
    options: { qty: 2, value: 32 },
  },
  {
    key: 'gelato-pair',
    name: ['Gelato for two', 'Gelato pour deux'],
    text: ['Two for the price of one, size by size.', 'Deux pour le prix d’un, par format.'],
    type: 'twoForOne',
    covers: ['gelato'],
    restrictions: { samesizeonly: 'true' },
  },
  {
    key: 'third-drink',
    name: ['The third drink is free', 'La troisième boisson est gratuite'],
    text: ['The cheapest of three.', 'La moins chère de trois.'],
    type: 'xaty',
    covers: ['drinks'],
    options: { type: 'pct', values: [{ qty: 3, pqty: 1, value: 100 }] },
  },
  {
    key: 'beer-in-pairs',
    name: ['Pale ale in pairs', 'La blonde en paire'],
    text: ['Sold by twos: the second one at half price.', 'Vendue par deux : la deuxième à moitié prix.'],
    type: 'xaty',
    covers: ['wines'],
    products: ['pale-ale'],
    restrictions: { mustPromo: 'true' },
    options: { type: 'pct', qty: 2, values: [{ qty: 2, pqty: 1, value: 50 }] },
  },
  {
    key: 'drink-with-large',
    name: ['A drink with a large pizza', 'Une boisson avec une grande pizza'],
    text: ['Choose one, on the house.', 'Choisissez-en une, c’est offert.'],
    type: 'freeWith',
    covers: [['pizzas', 'pizzas-large']],
    restrictions: { specificSizes: sizes('lg'), onetimeperorder: 'true' },
    options: {
      products: ['lemonade', 'iced-tea', 'sparkling-water'].map((key) => ({
        productid: productId(key),
        productname: products.find(({ id: product }) => product === productId(key))?.defaultname,
      })),
    },
  },
  {
    key: 'welcome',
    name: ['Welcome: $5 off', 'Bienvenue : 5 $ de rabais'],
    text: ['With the code BRAISE, or TISON for $8 from $40.', 'Avec le code BRAISE, ou TISON pour 8 $ dès 40 $.'],
    type: 'discount',
    covers: ['pizzas', 'salads', 'starters', 'desserts'],
    restrictions: {
      promo_code: {
        ...on,
        codes: [
          { ...on, value: 'BRAISE' },
          { ...on, value: 'TISON', discount: 8, minamnt: 40 },
        ],
      },
      min_amount: { applyOn: 'cart', value: 20 },
    },
    options: { type: 'amnt', value: 5, discountApplyOn: 'cart' },
  },
  {
    key: 'first-delivery',
    name: ['First delivery free', 'Première livraison gratuite'],
    text: ['With your first order.', 'Avec votre première commande.'],
    type: 'freeDeliv',
    covers: ['pizzas', 'salads', 'lunch'],
    modes: ['Delivery'],
    restrictions: { firstorderonly: 'true' },
  },
  {
    key: 'carryout-ten',
    name: ['10% off when you pick up', '10 % à emporter'],
    text: ['On pizzas and salads.', 'Sur les pizzas et les salades.'],
    type: 'discount',
    covers: ['pizzas', 'salads'],
    modes: ['Carryout'],
    restrictions: { incompatibleWith: { types: { ...on, xfory: on, twoForOne: on }, promos: { enabled: 'false' } } },
    options: { type: 'pct', value: 10 },
  },
  {
    key: 'opening-week',
    name: ['Opening week: half price', 'Semaine d’ouverture : moitié prix'],
    text: ['On everything sweet.', 'Sur tous les desserts.'],
    type: 'discount',
    covers: ['desserts', 'gelato'],
    until: '2021-05-09',
    options: { type: 'pct', value: 50 },
  },
]

/**
 * Turns category and product keys into the nested flags of a record. A list of products is
 * repeated under each category that the plan covers.
 */
function covered({ covers, products: some }: Plan): PromoRules['categories'] {
  const categories: PromoRules['categories'] = {}
  for (const one of covers) {
    // 'pizzas' alone stands for both of its sizes, which are listed here by hand, so a further
    // sub-category of pizzas has to be added to this line. ['pizzas', 'pizzas-medium'] gives the
    // medium ones only, and 'drinks' gives no sub-categories at all.
    const [parent, children] =
      typeof one === 'string' ? [one, one === 'pizzas' ? ['pizzas-medium', 'pizzas-large'] : []] : [one[0], [one[1]]]
    // Written by parent, so a second entry with the same parent replaces the first: medium and
    // large as two pairs would leave just large. A plan for both uses 'pizzas'.
    categories[categoryId(parent)] = {
      enabled: '1',
      ...(some && { products: Object.fromEntries(some.map((key) => [productId(key), { enabled: '1' as const }])) }),
      ...(children.length && {
        slaves: Object.fromEntries(children.map((child) => [categoryId(child), { enabled: '1' as const }])),
      }),
    }
  }
  return categories
}

export const promotions: Record<string, PromoRecord> = Object.fromEntries(
  plans.map((plan, index): [string, PromoRecord] => {
    // The id depends on the plan's key and not on its place, so it survives a new order of the
    // list. Two plans with the same key would collapse into one record, the later one.
    const key = id('promotion', plan.key)
    const [name, french] = plan.name
    // All seven days, 0 to 6, which go into the record only when the plan has a last day.
    const days = Array.from({ length: 7 }, (_, day) => ({ day, enabled: 'true' as const }))
    // A last day sets a window that ends at noon UTC: '2021-05-09' gives 2021-05-09T12:00:00Z.
    // Without one the promotion is always available.
    const data: PromoRules = {
      id: key,
      name,
      enabled: 'true',
      type: plan.type,
      posId: `PROMO${index + 1}`,
      branchs: [],
      modes: Object.fromEntries((plan.modes ?? everywhere).map((mode) => [mode, { enabled: '1' }])),
      availability: plan.until
        ? {
            mode: 'custom',
            values: [{ date_from: '2020-01-01T12:00:00Z', date_to: `${plan.until}T12:00:00Z`, days }],
          }
        : { mode: 'always' },
      categories: covered(plan),
      restrictions: plan.restrictions ?? {},
      options: plan.options ?? {},
      locales: {
        en_CA: { name, description: plan.text[0] },
        fr_CA: { name: french, description: plan.text[1] },
      },
    }
    // The sixth plan, 'welcome', gets PROMO6 and the indexer 60. Moving a plan therefore renumbers
    // it and those it passes.
    return [key, { id: key, name, indexer: (index + 1) * 10, client: 'demo', data }]
  }),
)
