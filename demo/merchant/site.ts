/*
 * Puts together the settings of the demo's merchant as one plain object, from on and off flags,
 * bilingual texts, pictures and one list of serving times. That list is read twice: the options
 * turn it into the site's availability groups, and each category served in a single group gets one
 * status per entry from it. Both results keep the list's order and carry no key, so a status
 * belongs to a group by its position alone: `servedIn('wine')` gives `na`, `enabled`, `na`.
 * Reordering or adding an entry is fine in the list itself, but not in one of the results. A key
 * that isn't in the list gives `na` throughout.
 */
import type { CategoryOptions } from '../../www/_modules/categories/protocol'
import type { ByLanguage, SiteInfos, SiteOptions } from '../../www/core/records'
import { branchId } from './branches'
import { dish, infosOf, mark, strewn } from './pictures'

export const siteInfos: SiteInfos = { name: 'Tisonnelle', phone: '5145550100' }

/**
 * One object stands in many places of the options, so writing to it in one place would change them
 * all; `{ ...on, more }` makes a copy of its own. `as const` keeps the type at the literal '1'
 * instead of any string.
 */
const on = { enabled: '1' } as const
/**
 * The flag is a text, and '0' is truthy in JavaScript: compare it with '1' rather than testing it
 * for truth. Options that take the bare flag get `off.enabled`.
 */
const off = { enabled: '0' } as const
/**
 * English comes first. The parameters' names become the keys of the result, so renaming one
 * renames the language.
 */
const both = (en_CA: string, fr_CA: string): ByLanguage => ({ en_CA, fr_CA })

/**
 * Made once and named twice in the options, by its id and by its infos, which therefore agree.
 */
const logo = mark('Tisonnelle', '#3a1d12', 'flame')
const noPicture = dish('no picture', '#efe9e1', '🍽️')
const background = strewn('background', '#fbf6ee', 'basil', 'tomato', 'mushroom', 'olive', 'pepper')

/** When categories are served. The first group that holds the due time and has a say in a category decides. */
const servings = [
  { key: 'lunch', modes: ['Delivery', 'Carryout', 'Inhouse'], days: [1, 2, 3, 4, 5], from: '660', to: '900' },
  { key: 'wine', modes: ['Delivery', 'Carryout', 'Inhouse', 'Catering'], from: '600', to: '1380' },
  { key: 'catering', modes: ['Catering'], from: '1', to: '1439' },
]
/** What a category says of each group when it is served in one of them only. */
export const servedIn = (key: string): CategoryOptions['availability'] => ({
  enabled: '1',
  default_status: 'disabled',
  groups: servings.map((serving) => ({ status: serving.key === key ? 'enabled' : 'na' })),
})

/**
 * Has no type of its own on purpose of the check: a literal given straight to `SiteOptions` could
 * hold no property unknown to that type, while a constant assigned later may. In the availability
 * groups, `days` becomes seven flags by index: lunch with 1 to 5 has 0 and 6 off, and a group
 * without days has all seven on. A mode that a group doesn't name is left out rather than set to
 * off, as Catering is for lunch.
 */
const options = {
  mode: 'restaurant',
  env: 'live',
  modes: { Delivery: on, Carryout: on, Inhouse: on, Catering: on },
  design: {
    theme: 'default-default',
    template: 'default-default',
    background: { ...infosOf(background), opacity: '30' },
    products: { layoutMode: 'auto', customerCanSort: on, searchEngine: on, imagesGallery: on },
    navigation: { mobile: { collapse: on }, submenu: off },
    inclusions: { showAsButtons: on },
    categoryGroupedProducts: {
      displayMode: 'buttons',
      btnSize: { xs: '12', sm: '6', md: '4', lg: '4' },
      useProductImage: on,
    },
    effects: { cartTotalSpin: on, productListFadeIn: { ...on, delay: '40' } },
    homePage: {
      slider: off,
      modeSelect: { message: both('Baked to order, ready when you are.', 'Cuit à la minute, prêt quand vous l’êtes.') },
    },
  },
  logo: logo.id,
  logoInfos: infosOf(logo),
  menu: {
    noimageuse: noPicture.id,
    noimageuseInfos: infosOf(noPicture),
    guestCheckout: { ...on, maxAmnt: '250', emailMandatory: '0' },
    accountRequired: off,
    accountsNeedApproval: off,
    favoriteProducts: on,
    featuredProductsPage: on,
    // Products open in their dialog, which also changes those in the cart; the search leads to their pages.
    productsPage: off,
    complementsPage: on,
    smartComplements: { ...on, catPriority: off },
    multipleCustomers: on,
    infosModal: { ...on, forced: off },
    customize: { extras: { moonboys: { alwaysEnabled: off.enabled } } },
    checkout: {
      completed: {
        returnToHome: on,
        returnHomeOnCompleted: on.enabled,
        confirmationModal: { ...off, autoHide: '0' },
      },
    },
    validEmailRequired: { maxAmnt: '150' },
    availabilityGroups: {
      ...on,
      groups: servings.map(({ modes, days, from, to }) => ({
        ...on,
        modes: Object.fromEntries(modes.map((mode) => [mode, on])),
        days: Array.from({ length: 7 }, (_, day) => (!days || days.includes(day) ? on : off)),
        start_time: from,
        end_time: to,
      })),
    },
  },
  centralmenu: {
    ...on,
    branch: branchId('plateau'),
    groups: [{ branch: branchId('plateau'), isDefault: '1' }, { branch: branchId('agricola') }],
    override: { status: on, masterDisabled: off },
  },
  delays: { timespan: '15' },
  preorders: { ...on, days: '7' },
  preparationtime: on,
  order_min_amount: '10',
  stocks: { ...on, showQty: on },
  shipping: { ...off, useDeliveryZones: '1' },
  payment: { paypal: off, stripe: off },
  prepay: {
    ...off,
    options: {
      refillPackages: [
        { name: 'Starter', price: 20, value: 22 },
        { name: '<b>Regular</b>', price: 50, value: 56 },
      ],
      payments: {},
    },
  },
  loyalty: {
    ...on,
    mandatory: off.enabled,
    usePoints: off,
    rewards: on,
    cards: { custom: off, quellory: off },
    gateways: {
      pos: {
        ...on,
        name: both('Tisonnelle gift card', 'Carte-cadeau Tisonnelle'),
        options: { refillPackages: ['25', '50', '100'].map((price) => ({ uid: price, name: 'Tisonnelle', price })) },
      },
      plumwick: { ...on, name: both('Ember Club', 'Club Tison') },
    },
  },
  legal: {
    policies: {
      refund: both(
        'A dish that isn’t right is baked again or refunded the same day.',
        'Un plat qui ne va pas est refait ou remboursé le jour même.',
      ),
      delivery: both(
        'Our own riders deliver hot, within the zones of each restaurant.',
        'Nos propres livreurs apportent chaud, dans les zones de chaque restaurant.',
      ),
    },
    footer: { custom: '' },
  },
  configs: { menu: { nutritionfacts: on } },
  analytics: {},
  mobileApps: { ...off, platforms: {} },
  headOffice: { dataSync: { groups: [{ id: 'tisonnelle', name: 'Tisonnelle' }] } },
}

/** The site's options, with every group that a client reads: more than the client's types name so far. */
export const siteOptions: SiteOptions = options
