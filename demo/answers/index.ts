import { randomUUID } from 'node:crypto'
import type { Answers } from '../link'
import type { Merchant } from '../merchant'
import { verdictOn } from './email'
import { menuAnswers } from './menu'

/** What the demo server answers, by the request's name. */
export function answersOf(merchant: Merchant, now: () => number): Answers {
  return {
    ...menuAnswers(merchant),
    'sessions/init': (_datas, { session, push, afterwards }) => {
      afterwards(() => {
        push('system/getSiteInfos', merchant.infos)
        push('system/getSiteOptions', merchant.options)
        push('system/getBranchs', merchant.branches)
        push('downtime/getDowntimes' as never, merchant.downtimes as never)
        push('promos/getPromos', merchant.promotions)
      })
      return { sessionid: session.id, signedIn: false, geoip: merchant.geoip }
    },
    'core/getTime': () => ({ time: now() }),
    'core/emailCheck': verdictOn,
    'core/getUUID': () => randomUUID(),
  }
}
