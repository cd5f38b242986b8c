import { randomUUID } from 'node:crypto'
import type { Answer } from './link'
import { branches } from './merchant/branches'
import { siteInfos, siteOptions } from './merchant/site'

/** What the demo server answers, by "module/action". */
export const answers: Record<string, Answer> = {
  'sessions/init': () => ({
    signedIn: false,
    geoip: { ll: [45.5089, -73.5617], country: 'CA', region: 'QC', city: 'Montréal' },
  }),
  'system/getSiteInfos': () => siteInfos,
  'system/getSiteOptions': () => siteOptions,
  'system/getBranchs': () => branches,
  'downtime/getDowntimes': () => [],
  'promos/getPromos': () => ({}),
  'core/getTime': () => ({ time: Date.now() }),
  'core/getUUID': () => randomUUID(),
}
