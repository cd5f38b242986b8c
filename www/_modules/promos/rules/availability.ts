import type { Cart } from '../../../core/records'
import { dateOf } from '../../../core/rules/hours'
import type { PromoPeriod, PromoRecord, PromoRules, PromoSite } from '../protocol'

type Calendar = Pick<PromoSite, 'now' | 'clock'>

/** Whether a branch takes part in a promotion. */
export const isOfferedAt = ({ branchs }: PromoRules, branch: string | null | undefined): boolean =>
  !branchs?.length || branchs.includes(branch ?? '')

/** Whether a promotion runs now in an ordering mode. */
export function isAvailable(
  { modes, availability }: PromoRules,
  mode: string | null | undefined,
  calendar: Calendar,
): boolean {
  if (modes?.[mode as keyof typeof modes]?.enabled !== '1' || !availability?.mode) return false
  const { values = [] } = availability
  return availability.mode !== 'custom' || !values.length || values.some((period) => isRunning(period, calendar))
}

/** Whether a promotion runs now where and how a customer orders. */
export const isOnOffer = (
  { data }: Pick<PromoRecord, 'data'>,
  { branch, mode }: Pick<Cart, 'branch' | 'mode'>,
  calendar: Calendar,
): boolean => data?.enabled === 'true' && isOfferedAt(data, branch) && isAvailable(data, mode, calendar)

/** A date, or a date and a time, that names no time zone: it is meant as the branch's calendar shows it. */
const local = /^\d{4}-\d\d-\d\d([T ][\d:.]*)?$/

/** The day of the branch's calendar that a date means ("YYYY-MM-DD"); nothing for one that can't be read. */
export function dayOf(text: string, clock: Calendar['clock']): string {
  if (local.test(text)) return text.slice(0, 10)
  const at = new Date(text)
  return Number.isNaN(at.getTime()) ? '' : dateOf(clock(at))
}

/** A period begins and ends with whole days. Without a first or a last day it is open there. */
function isRunning({ date_from, date_to, days = [] }: PromoPeriod, { now, clock }: Calendar): boolean {
  const today = clock(now)
  const date = dateOf(today)
  const first = dayOf(date_from || date, clock)
  return (
    // Nobody knows when one begins whose date can't be read.
    !!first &&
    first <= date &&
    date <= dayOf(date_to || date, clock) &&
    days.some(({ day, enabled }) => day === today.weekday && enabled === 'true')
  )
}
