/*
 * Turns a short, hand-written list of menu sections into full category records. Each plan says
 * just what is particular to it, and the map at the end adds ids, branch, sort number, both
 * languages and the image slots. Products in the other menu files join a category by the same key,
 * such as 'pizzas-medium' or 'counter-bakes', so renaming a key here means renaming it there too.
 * The order of the plans matters, since the sort number comes from it.
 */
import type { CategoryImage, CategoryOptions } from '../../../www/_modules/categories/protocol'
import type { CategoryRecord } from '../../../www/core/records'
import { branchId } from '../branches'
import { banner, dish, infosOf, type Picture, strewn } from '../pictures'
import { servedIn } from '../site'
import { type Both, categoryId, productId } from './card'

interface Plan {
  /**
   * Goes through categoryId to make the record's id; a child names its parent by this key, not by
   * the finished id.
   */
  key: string
  name: Both
  text?: Both
  /**
   * Without it the record gets its own id as parent, which is how a top-level category is written:
   * 'pizzas' points at itself, 'pizzas-large' at 'pizzas'.
   */
  parent?: string
  picture?: Picture
  /**
   * Ends up as the banner image; a plan without it gets the { id: 'none' } entry there.
   */
  wide?: Picture
  /** Takes the place of the site's background. */
  back?: Picture
  /**
   * Spread last over the defaults and one level deep, so an `images` or `availability` given here
   * replaces the whole default object instead of merging with it.
   */
  options?: CategoryOptions
  /**
   * Written just to switch a category off, as for the toppings; leaving it out gives '1'.
   */
  enabled?: '0'
  /** The branch whose menu it is in; the one that most branches share without it. */
  menu?: string
}

/**
 * The const assertion keeps '1' a literal type; as a plain string it would not fit where the
 * options want a flag. The same object is shared by the plans that use it.
 */
const on = { enabled: '1' } as const
/**
 * Takes product keys, not ids, and returns an object with a single `upsellers` property, so that
 * it can be the whole of the options or be spread among others, as for the pizzas.
 */
const upsellers = (...keys: string[]): CategoryOptions => ({ upsellers: { ...on, products: keys.map(productId) } })

const plans: Plan[] = [
  {
    key: 'lunch',
    name: ['Express lunch', 'Midi express'],
    text: ['Weekdays from 11:00 to 15:00.', 'En semaine, de 11 h à 15 h.'],
    picture: dish('category lunch', '#f9e6c4', '🍕', '🥗', '🥤'),
    options: { availability: servedIn('lunch') },
  },
  {
    key: 'pizzas',
    name: ['Pizzas', 'Pizzas'],
    text: ['Ninety seconds in a wood fire.', 'Quatre-vingt-dix secondes au feu de bois.'],
    picture: dish('category pizzas', '#f6dfca', '🍕', '🔥', '🍅'),
    wide: banner('banner pizzas', '#f6dfca', '🍅', '🌿', '🧀', '🔥', '🍕', '🫒'),
    back: strewn('background pizzas', '#f9ead9', '🍕', '🌿', '🧀', '🍅', '🫒'),
    options: { isFavorite: on, ...upsellers('garden-salad', 'garlic-bread', 'lemonade') },
  },
  {
    key: 'pizzas-medium',
    name: ['Medium, 12 inches', 'Moyennes, 12 pouces'],
    text: ['For one hungry person, or two who are not.', 'Pour une personne affamée, ou deux qui le sont moins.'],
    parent: 'pizzas',
    picture: dish('category medium pizzas', '#f6dfca', '🍕', '🌿'),
  },
  {
    key: 'pizzas-large',
    name: ['Large, 16 inches', 'Grandes, 16 pouces'],
    text: ['For two or three.', 'Pour deux ou trois.'],
    parent: 'pizzas',
    picture: dish('category large pizzas', '#f6dfca', '🍕', '🍕', '🧀'),
  },
  {
    key: 'salads',
    name: ['Salads', 'Salades'],
    text: ['Leaves from farms that we know.', 'Des feuilles de fermes que nous connaissons.'],
    picture: dish('category salads', '#dfeadb', '🥗', '🥬', '🥑'),
    options: { isVege: on, isGlutenFree: on },
  },
  {
    key: 'starters',
    name: ['To share', 'À partager'],
    picture: dish('category starters', '#f3e6c9', '🥖', '🧄', '🫒'),
  },
  {
    key: 'desserts',
    name: ['Desserts', 'Desserts'],
    picture: dish('category desserts', '#f8e4e2', '🍰', '🍓'),
    options: upsellers('coffee'),
  },
  {
    key: 'gelato',
    name: ['Gelato', 'Gelato'],
    text: ['Churned here.', 'Turbiné ici.'],
    picture: dish('category gelato', '#e6eef6', '🍨', '🍒'),
    options: {
      ...upsellers('espresso'),
      groupProducts: {
        ...on,
        label: { en_CA: 'How much?', fr_CA: 'Combien ?' },
        options: { displayMode: 'useSiteDefault', btnSize: { xs: 'useSiteDefault' } },
      },
    },
  },
  { key: 'drinks', name: ['Drinks', 'Boissons'], picture: dish('category drinks', '#dcebf2', '🥤', '🍋', '🧊') },
  {
    key: 'wines',
    name: ['Wine, cider and beer', 'Vins, cidre et bière'],
    text: ['With a meal, to people of legal age.', 'Avec un repas, aux personnes majeures.'],
    picture: dish('category wines', '#ecdde6', '🍷', '🍇'),
    options: {
      restricted: { needidcard: on },
      availability: { ...servedIn('wine'), disabledByBranch: { [branchId('queen-west')]: on } },
    },
  },
  {
    key: 'catering',
    name: ['Catering', 'Traiteur'],
    text: ['For ten and more, a few hours ahead.', 'Pour dix et plus, quelques heures d’avance.'],
    picture: dish('category catering', '#f4e7d6', '🎉', '🍕', '🥗'),
    options: { availability: servedIn('catering') },
  },
  {
    key: 'pantry',
    name: ['To take home', 'À emporter chez vous'],
    text: ['What our pizzas and breakfasts are made with.', 'Ce qui fait nos pizzas et nos déjeuners.'],
    picture: dish('category pantry', '#faeccb', '🍯', '🍓', '🍁', '🍋'),
  },
  { key: 'toppings', name: ['Toppings', 'Garnitures'], enabled: '0' },
  {
    key: 'counter-coffee',
    name: ['Coffee and tea', 'Cafés et thés'],
    menu: 'agricola',
    picture: dish('category counter coffee', '#e6dccf', '☕', '🍵'),
  },
  {
    key: 'counter-bakes',
    name: ['Baked this morning', 'Sortis du four ce matin'],
    menu: 'agricola',
    picture: dish('category counter bakes', '#f3e6c9', '🥐', '🥯'),
  },
]

/**
 * A slot without a picture still gets an entry, with the id 'none'. The thumbnail is the
 * exception: its caller tests the picture first, so for the toppings it stays undefined.
 */
const image = (picture?: Picture): CategoryImage => (picture ? infosOf(picture) : { id: 'none' })

/**
 * Sort numbers go up in tens from the position in the list: lunch 10, pizzas 20, medium pizzas 30.
 * Inserting a plan renumbers those after it.
 */
export const categories: CategoryRecord[] = plans.map((plan, index) => {
  const [english, french] = plan.name
  // Picks one side of each pair, 0 for English and 1 for French. Spreading an undefined text adds
  // nothing, so a category such as the starters has no `description` property at all.
  const language = (which: 0 | 1): { name: string; description?: string } => ({
    name: plan.name[which],
    ...(plan.text && { description: plan.text[which] }),
  })
  return {
    id: categoryId(plan.key),
    clientid: branchId(plan.menu ?? 'plateau'),
    parent: categoryId(plan.parent ?? plan.key),
    name: english,
    defaultname: french,
    indexer: (index + 1) * 10,
    enabled: plan.enabled ?? '1',
    thumbnail: plan.picture?.id ?? '',
    locales: { en_CA: language(0), fr_CA: language(1) },
    options: {
      availability: { enabled: '0' },
      images: {
        thumbnail: plan.picture && image(plan.picture),
        banner: image(plan.wide),
        footerBanner: image(),
        background: image(plan.back),
      },
      ...plan.options,
    },
  }
})
