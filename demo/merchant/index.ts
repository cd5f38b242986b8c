import type { PromoRecord } from '../../www/_modules/promos/promos'
import type { GeoIp } from '../../www/core/config'
import type { BranchRecord, SiteInfos, SiteOptions } from '../../www/core/records'
import { branches } from './branches'
import { siteInfos, siteOptions } from './site'

/** Everything that the demo server knows of its merchant. A test may change it before it opens a page. */
export interface Merchant {
  infos: SiteInfos
  options: SiteOptions
  branches: Record<string, BranchRecord>
  promotions: Record<string, PromoRecord>
  downtimes: { date_start: string; date_end: string; type: string; locales: Record<string, { description: string }> }[]
  /** Where customers seem to be. */
  geoip: GeoIp
}

export function openMerchant(): Merchant {
  return structuredClone({
    infos: siteInfos,
    options: siteOptions,
    branches,
    promotions: {},
    downtimes: [],
    geoip: { ll: [45.5089, -73.5617], country: 'CA', region: 'QC', city: 'Montréal' },
  } satisfies Merchant)
}
