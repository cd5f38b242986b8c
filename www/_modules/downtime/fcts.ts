import type { Downtime } from './protocol'

/** The first downtime of the list that is in progress at that time. */
export function current(
  downtimes: Downtime[] | Record<string, Downtime> | undefined,
  now: number,
): Downtime | undefined {
  return Object.values(downtimes ?? {}).find(
    // Lists with gaps arrive with null in them.
    (one) => one && new Date(one.date_start).getTime() < now && now < new Date(one.date_end).getTime(),
  )
}
