/*
 * Joins the answers of all areas into one table that is looked up by the request's name, and adds
 * the few that belong to no area. The handlers share one merchant, so what one of them changes is
 * seen by the others. Opening a session answers with the session itself and leaves the site's
 * data, and the customer's if he is signed in, to be told afterwards.
 */
import { randomUUID } from 'node:crypto'
import type { Answers } from '../link'
import type { Merchant } from '../merchant'
import { accountAnswers } from './account'
import { addressAnswers } from './addresses'
import { cateringAnswers } from './catering'
import { verdictOn } from './email'
import { menuAnswers } from './menu'
import { ownAccount } from './mine'
import { orderAnswers } from './orders'
import { placeAnswers } from './places'
import { shippingAnswers } from './shipping'
import { accountOf, introduce, sessionAnswer, signinAnswers } from './signin'
import { walletAnswers } from './wallet'

/** What the demo server answers, by the request's name. */
export function answersOf(merchant: Merchant, now: () => number): Answers {
  // A later entry replaces an earlier one of the same name without notice, so names must stay
  // distinct across the areas.
  return {
    ...menuAnswers(merchant),
    ...placeAnswers(merchant),
    ...signinAnswers(merchant),
    ...accountAnswers(merchant),
    ...addressAnswers(merchant),
    ...walletAnswers(merchant),
    ...orderAnswers(merchant, now),
    ...shippingAnswers,
    ...cateringAnswers(merchant, now),
    'sessions/init': (_datas, { session, tell, afterwards }) => {
      const account = ownAccount(merchant, session)
      afterwards(() => {
        tell('system/getSiteInfos', merchant.infos)
        tell('system/getSiteOptions', merchant.options)
        tell('system/getBranchs', merchant.branches)
        tell('downtime/getDowntimes', merchant.downtimes)
        tell('promos/getPromos', merchant.promotions)
        if (account) introduce(merchant, account, tell)
      })
      return sessionAnswer(merchant, session)
    },
    'bugs/report': ({ form }) => ({ result: form.eventID ? 'success' : 'error' }),
    'core/getTime': () => ({ time: now() }),
    'core/emailCheck': (datas) => {
      // An unknown address counts like that of a guest: neither is reported as found, so a guest
      // can still register with his address.
      const { type = 'guest' } = accountOf(merchant, datas.value)?.record ?? {}
      return verdictOn(datas, type !== 'guest')
    },
    'core/getUUID': () => randomUUID(),
  }
}
