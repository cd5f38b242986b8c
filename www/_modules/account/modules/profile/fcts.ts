import type { CustomerRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'

/** The state in which an e-mail address shows: "" shows none. */
export type EmailState = 'invalid' | 'checking' | 'verified' | 'unverified' | ''

const verifications: Record<string, EmailState> = { inProgress: 'checking', Completed: 'verified', Failed: 'invalid' }

/** What is known of a customer's address. A bounce says more than any confirmation before it. */
export function emailState({
  type,
  bounced,
  validation,
}: Pick<CustomerRecord, 'type' | 'bounced' | 'validation'>): EmailState {
  if (type === 'guest') return ''
  if (bounced?.status?.id) return 'invalid'
  if (!validation?.status) return 'unverified'
  return Object.hasOwn(verifications, validation.status) ? verifications[validation.status]! : ''
}

/** A birth date as "YYYY-MM-DD", also where a social network has told it, month first; nothing for what is no date. */
export function birthdateOf(text = ''): string | undefined {
  const [, month, date, year] = /^(\d\d)\/(\d\d)\/(\d{4})$/.exec(text) ?? []
  return year ? `${year}-${month}-${date}` : /^\d{4}-\d\d-\d\d/.exec(text)?.[0]
}

/** Whole years since a birth date on a day, by the calendar; nothing for what is no date. */
export function ageOn(day: Date, birthdate?: string): number | undefined {
  const [year, month, date] = birthdateOf(birthdate)?.split('-').map(Number) ?? []
  if (!year || !month || !date) return undefined
  const isBefore = day.getMonth() + 1 < month || (day.getMonth() + 1 === month && day.getDate() < date)
  return day.getFullYear() - year - Number(isBefore)
}

/** How each status of an account looks: the kind of its label, and its icon. */
export const statusLooks: Record<string, { kind: string; sign: string }> = {
  active: { kind: 'success', sign: 'check' },
  inactive: { kind: 'warning', sign: 'warning' },
  disabled: { kind: 'danger', sign: 'warning' },
  pendingApproval: { kind: 'warning', sign: 'refresh' },
}

/** Each end writes an on/off value in its own way: a number, a text or a boolean. */
const saysOff = (value: unknown): boolean => [0, '0', false, 'false'].includes(value as string)

type Preferences = Pick<CustomerRecord, 'newsoptin' | 'sendconfmail' | 'sendPushNotifications'>

/** What the customer wants to hear of. Where nothing is known he gets notifications, but no news and no confirmations. */
export const preferencesOf = ({ newsoptin, sendconfmail, sendPushNotifications }: Preferences) => ({
  newsletter: Boolean(newsoptin) && !saysOff(newsoptin),
  confEmail: isOn(sendconfmail),
  pushNotifications: !saysOff(sendPushNotifications),
})
