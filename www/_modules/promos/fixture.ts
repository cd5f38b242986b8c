import type { PromoRecord, PromoRules } from './protocol'

/** A promotion that always runs, for the tests. */
export const promoOf = (id: string, data: Partial<PromoRules>): PromoRecord => ({
  id,
  name: id,
  indexer: 1,
  client: 'demo',
  data: { id, name: id, enabled: 'true', availability: { mode: 'always' }, ...data } as PromoRules,
})
