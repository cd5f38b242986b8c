import type { PrepaidDevice } from '../../www/_modules/account/modules/prepaid/protocol'
import type { AddressRecord, LoyaltyCard, StoredCard } from '../../www/_modules/account/protocol'
import type { PendingQuote, QuoteFees } from '../../www/_modules/cart/modules/catering/protocol'
import type { OrderRecord } from '../../www/_modules/checkout/protocol'
import type { FavoriteRecord } from '../../www/_modules/products/protocol'
import type { Cart, CustomerRecord } from '../../www/core/records'
import { branchId, reach } from './branches'
import { id } from './id'
import { productId } from './menu/card'
import { orderOf } from './orders'

/** A customer with everything that the server keeps of him. */
export interface Account {
  record: CustomerRecord & { id: string }
  password?: string
  addresses: Record<string, AddressRecord>
  cards: Record<string, StoredCard>
  loyaltyCards: Record<string, LoyaltyCard>
  posAccount: NonNullable<CustomerRecord['posAccount']>
  orders: Record<string, OrderRecord>
  /** The promotions that his orders have used. */
  usedPromos: Record<string, true>
  favorites: FavoriteRecord[]
  /**
   * Open quotations for catering, each with the cart that it is for. `answer` is what the merchant says to the present status. The
   * order of one takes it away until it fails.
   */
  quotes: Record<string, PendingQuote & { cart: Cart; sent: string; answer?: string; fees?: QuoteFees }>
  /** Prepaid balance, and the devices that may spend it. */
  balance: number
  devices: PrepaidDevice[]
}

export function emptyAccount(record: Account['record']): Account {
  return {
    record,
    addresses: {},
    cards: {},
    loyaltyCards: {},
    posAccount: { tisonnelle: { points: 0, balance: 0 } },
    orders: {},
    usedPromos: {},
    favorites: [],
    quotes: {},
    balance: 0,
    devices: [],
  }
}

/** What promotions for newcomers, or for one use, go by. */
export const statsOf = ({ orders, usedPromos }: Account): NonNullable<CustomerRecord['stats']> => ({
  orders: {
    total: { completed: Object.values(orders).filter(({ orderstatus }) => orderstatus === 'Completed').length },
  },
  usedPromos,
})

const person = (key: string, record: CustomerRecord): Account['record'] => ({
  id: id('customer', key),
  type: 'user',
  accountStatus: 'active',
  accountConfig: { allowedBranchs: ['all'] },
  name: `${record.firstname} ${record.lastname}`,
  email: `${key}@example.com`,
  country: 'CA',
  phonetype: 'mobile',
  timezone: 'America/Toronto',
  language: 'fr_CA',
  newsoptin: '0',
  sendconfmail: '1',
  validation: { status: 'Completed', statusid: '3' },
  bounced: null,
  ...record,
})

const plateau = branchId('plateau')

const byId = <Item extends { id?: string }>(...items: Item[]): Record<string, Item> =>
  Object.fromEntries(items.map((item) => [item.id!, item]))

/** A regular, with a past: addresses, cards, orders, a favourite pizza. */
function camille(now: Date): Account {
  const record = person('camille', {
    firstname: 'Camille',
    lastname: 'Tremblay',
    phone: '5145550142',
    mobile: '4385550143',
    birthdate: '1991-04-17',
  })
  const address = (key: string, more: AddressRecord): AddressRecord & { id: string } => ({
    id: id('address', key),
    userid: record.id,
    addresstype: 'residential',
    city: 'Montréal',
    state: 'QC',
    country: 'CA',
    usePhone: 'mobile',
    isDefault: '0',
    deleted: '0',
    lastgeocoderesult: 'SUCCESS',
    geo_branchID: plateau,
    ...more,
  })
  const home = address('home', {
    alias: 'Maison',
    stnumber: '4455',
    street: 'rue Fabre',
    apartment: '2',
    zipcode: 'H2J 3V2',
    note: 'Sonnette du haut',
    isDefault: '1',
    lat: '45.5310',
    lng: '-73.5779',
    branch: { uid: plateau, zone: reach[plateau]![0]!.zone },
  })
  const work = address('work', {
    alias: 'Bureau',
    addresstype: 'commercial',
    business: 'Atelier Nord',
    stnumber: '5445',
    street: 'avenue De Gaspé',
    zipcode: 'H2T 3B2',
    lat: '45.5265',
    lng: '-73.5969',
    branch: { uid: plateau, zone: reach[plateau]![0]!.zone },
  })
  const cabin = address('cabin', {
    alias: 'Chalet',
    stnumber: '12',
    street: 'chemin du Lac',
    city: 'Saint-Donat',
    zipcode: 'J0T 2C0',
    lat: '46.3190',
    lng: '-74.2220',
    geo_branchID: undefined,
  })
  // biome-ignore format: one basket a line
  const baskets: [key: string, quantity: number][][] = [
    [['margherita-md', 1], ['caesar', 1]],
    [['braisee-lg', 1], ['lemonade', 2]],
    [['forestiere-md', 2]],
    [['harvest', 1], ['tiramisu', 2]],
  ]
  const orders = Array.from({ length: 13 }, (_, index) =>
    orderOf({
      key: `camille ${index}`,
      date: new Date(now.getTime() - (index * 9 + 2) * 86_400_000),
      branch: plateau,
      mode: index % 3 === 2 ? 'Carryout' : 'Delivery',
      basket: baskets[index % baskets.length]!.map(([key, qty]) => ({ id: productId(key), qty })),
      status: { 4: 'userCanceled', 5: 'posFailed' }[index] ?? 'Completed',
      ...(index === 5 && { failure: { code: 'posError', message: 'Table 0 is unknown' } }),
      ...(index === 1 && { name: 'Vendredi soir', memos: ['Sans couverts', 'Sonner deux fois'] }),
      ...(index === 2 && { attachments: [{ id: 'facture 2', serial: '0002', name: 'Facture & reçu.pdf' }] }),
      ...(index === 3 && { discount: 5 }),
      ...(index % 3 !== 2 && { address: home }),
    }),
  )
  return {
    ...emptyAccount(record),
    password: 'tisonnelle',
    addresses: byId(home, work, cabin),
    cards: byId(
      { id: id('card', 'visa'), label: 'Visa perso', issuer: 'Visa', last4: '4242', status: 'active' },
      { id: id('card', 'old'), label: 'Ancienne', issuer: 'MasterCard', last4: '0051', status: 'expired' },
    ),
    loyaltyCards: byId<LoyaltyCard>(
      { id: id('card', 'club'), type: 'loyalty', provider: 'plumwick', account: '20417', label: '', balance: 18.5 },
      {
        id: id('card', 'gift'),
        type: 'giftcard',
        provider: 'pos',
        account: '881',
        label: 'Cadeau de Léa',
        balance: 40,
      },
    ),
    posAccount: { tisonnelle: { points: '240', balance: '12.50' } },
    orders: byId(...orders),
    favorites: [
      {
        id: id('favorite', 'camille'),
        productid: productId('margherita-md'),
        active: 1,
        data: {
          alias: 'Ma margherita',
          id: productId('margherita-md'),
          data: {
            id: productId('margherita-md'),
            name: 'Margherita',
            alias: 'Ma margherita',
            builder: false,
            _extras: [{ id: productId('mushrooms'), group: 1, qty: 1, side: 'both' }],
            _inclusions: false,
            _halfnhalf: false,
            secondHalf: false,
            custom: true,
            extras: false,
            halfnhalf: false,
            inclusions: false,
          },
        },
      },
    ],
    balance: 32.75,
  }
}

/** Those whose whole story is in their record, by the name in their e-mail address. */
const others: Record<string, CustomerRecord> = {
  // New here, and without a telephone number.
  alex: { firstname: 'Alex', lastname: 'Morgan', language: 'en_CA' },
  // Staff, who can sign in during a downtime.
  staff: { firstname: 'Sam', lastname: 'Roy', type: 'admin', mobile: '5145550100' },
  closed: { firstname: 'Lou', lastname: 'Gagnon', accountStatus: 'disabled', mobile: '5145550161' },
  // Where accounts need approval, this one hasn't got it yet, and the next one may order at Plateau only.
  waiting: {
    firstname: 'Noé',
    lastname: 'Pelletier',
    accountStatus: 'pendingApproval',
    accountConfig: { allowedBranchs: [] },
    mobile: '5145550162',
  },
  plateau: {
    firstname: 'Inès',
    lastname: 'Bouchard',
    accountConfig: { allowedBranchs: [plateau] },
    mobile: '5145550163',
  },
  // Signs in with the social network of the stand-in, too.
  network: {
    firstname: 'Maxime',
    lastname: 'Côté',
    mobile: '5145550164',
    configs: { social: { facebook: { id: '1001' } } },
  },
}

/** The people who can sign in. Their password is "tisonnelle". A guest has none until he has turned into one of them. */
export function openAccounts(now: Date): Record<string, Account> {
  const accounts: Account[] = [
    camille(now),
    ...Object.entries(others).map(([key, record]) => ({
      ...emptyAccount(person(key, record)),
      password: 'tisonnelle',
    })),
    emptyAccount({
      id: id('customer', 'guest'),
      type: 'guest',
      firstname: 'Gaël',
      lastname: 'Fortin',
      email: 'guest@example.com',
      phone: '5145550165',
    }),
  ]
  return Object.fromEntries(accounts.map((account) => [account.record.id, account]))
}
