import type { CategoryRecord } from '../../core/records'
import { dueAt } from '../../core/rules/dueTime'
import { isOn } from '../../core/rules/flags'
import type { ZoneTime } from '../../core/time/timeZones'
import type { AvailabilityGroups } from './protocol'

/** An order that a category is asked to serve. */
export interface CategoryQuestion {
  category: CategoryRecord | undefined
  /** The customer's own branch, which may have turned the category off. */
  branch?: string | null
  mode?: string | null
  duetime?: string | number | null
  /** In the time zone of the branch whose menu it is. */
  clock: ZoneTime
  /** The site's option `menu.availabilityGroups`. */
  groups?: AvailabilityGroups
}

export function isOfferedAt(category: CategoryRecord | undefined, branch?: string | null): boolean {
  return isOn(category?.enabled) && !isHiddenAt(category, branch)
}

/** A branch that uses the menu of another leaves some of its categories out. */
export const isHiddenAt = (category: CategoryRecord | undefined, branch?: string | null): boolean =>
  isOn(category?.options?.availability?.disabledByBranch?.[branch ?? '']?.enabled)

/** Whether an order of that mode, due at that time, can hold products of the category. */
export function isAvailable({ category, branch, mode, duetime, clock, groups }: CategoryQuestion): boolean {
  if (!isOfferedAt(category, branch)) return false
  const rule = category?.options?.availability
  if (!isOn(rule?.enabled) || !isOn(groups?.enabled) || !groups?.groups?.length) return true
  const due = dueAt(clock, duetime)
  for (const [position, group] of groups.groups.entries()) {
    const serves =
      isOn(group?.enabled) &&
      isOn(group.modes?.[mode || 'Delivery']?.enabled) &&
      isOn(group.days?.[due.weekday]?.enabled)
    if (!serves) continue
    const [start, end] = [Number(group.start_time), Number(group.end_time)]
    // A group for the whole day opens the category, whatever the category says of it.
    if (start === 0 && end === 1440) return true
    const status = rule?.groups?.[position]?.status
    if (start < due.minutes && due.minutes < end && status && status !== 'na') return status === 'enabled'
  }
  return rule?.default_status === 'enabled'
}
