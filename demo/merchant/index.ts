import type { Downtime } from '../../www/_modules/downtime/protocol'
import type { PromoRecord } from '../../www/_modules/promos/protocol'
import type { GeoIp } from '../../www/core/config'
import type { BranchRecord, CategoryRecord, ProductRecord, SiteInfos, SiteOptions } from '../../www/core/records'
import type { Heard } from '../services'
import { openBranches } from './branches'
import { type Account, openAccounts } from './customers'
import { categories, products, saladBuilder } from './menu'
import type { BookedOrder } from './orders'
import { promotions } from './promotions'
import { siteInfos, siteOptions } from './site'

/** Everything that the demo server knows of its merchant. A test may change it before it opens a page. */
export interface Merchant {
  infos: SiteInfos
  options: SiteOptions
  branches: Record<string, BranchRecord>
  /** The id of its only restaurant, which is then that of its site. */
  restaurant?: string
  categories: CategoryRecord[]
  /** In the order of the menu. */
  products: Record<string, ProductRecord>
  /** Products with a step-by-step builder that the menu lists by themselves. */
  builders: string[]
  /** When the menu changed last, in milliseconds. */
  changed: number
  promotions: Record<string, PromoRecord>
  downtimes: Downtime[]
  /** The customers by id. */
  accounts: Record<string, Account>
  /** Every order since the start, by id. */
  book: Record<string, BookedOrder>
  /** How the next orders go: a key of `ways`. */
  way: string
  /** Milliseconds between two steps of an order that is being processed. */
  pace: number
  /** Where visitors seem to be. */
  geoip: GeoIp
  /** What the merchant's analytics services have been told, the newest last. */
  heard: Heard[]
}

export function openMerchant(now: Date = new Date()): Merchant {
  const merchant: Merchant = {
    infos: siteInfos,
    options: siteOptions,
    branches: openBranches(now),
    categories,
    products: Object.fromEntries(products.map((product) => [product.id, product])),
    builders: [saladBuilder],
    changed: now.getTime(),
    promotions,
    downtimes: [],
    accounts: openAccounts(now),
    book: {},
    way: 'go through',
    pace: 900,
    geoip: { ll: [45.5089, -73.5617], country: 'CA', region: 'QC', city: 'Montréal' },
    heard: [],
  }
  // Each flag is a record of its own, though the files above name the same one in many places.
  return JSON.parse(JSON.stringify(merchant))
}

/** Leaves the merchant a single restaurant, with a site and a menu of its own. */
export function keepOnly(merchant: Merchant, id: string): void {
  merchant.restaurant = id
  merchant.branches = { [id]: merchant.branches[id]! }
  merchant.options.centralmenu!.enabled = '0'
}
