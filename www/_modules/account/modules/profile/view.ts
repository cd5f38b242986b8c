/*
 * Flattens a customer record into one object for display. A deep copy of the record comes first,
 * then names and preferences, then computed fields; a later entry replaces an earlier one of the
 * same key, so their order matters.
 */
import { customerNames } from '../../../../core/customer'
import type { CustomerRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { hasSocialLogin } from '../../../../core/social'
import { vimo } from '../../../../core/vimo'
import { mobileOf, numberOf } from '../../fcts'
import { ageOn, birthdateOf, preferencesOf, statusLooks } from './fcts'

/** The customer as his page shows him. */
export function profileView(user: CustomerRecord): object {
  const { countries, facebook, options } = vimo.datas
  // A code without an entry in `countries` is shown as it stands: "CA" stays "CA" in both `land`
  // and `country` while that list is missing.
  const { accountStatus = '', birthdate, configs, country = '', phonetype } = user
  // Tested against undefined below, so an age of 0 still counts as known.
  const age = ageOn(vimo.Date.get(), birthdate)
  return {
    ...structuredClone(user),
    ...customerNames(user),
    ...preferencesOf(user),
    status: Object.hasOwn(statusLooks, accountStatus) && statusLooks[accountStatus],
    phone: numberOf(user.phone),
    mobile: mobileOf(user) ?? '',
    phone_work: numberOf(user.phone_work),
    phonetype: phonetype === 'workPhone' ? 'work' : phonetype,
    land: country,
    country: Object.values(countries ?? {}).find(({ iso }) => iso === country)?.nom ?? country,
    birthdate: birthdateOf(birthdate) ?? birthdate,
    age,
    hasAge: age !== undefined,
    canLink: hasSocialLogin(),
    facebook: Boolean(facebook || configs?.social?.facebook?.id),
    userBalance: options.prepay?.userBalance,
    modules: { prepaid: isOn(options.prepay?.enabled) && options.prepay },
  }
}
