import type { Downtime } from './protocol'

/** The first downtime of the list that is in progress at that time. */
export function current(
  downtimes: Downtime[] | Record<string, Downtime> | undefined,
  now: number,
): Downtime | undefined {
  return Object.values(downtimes ?? {}).find(
    ({ date_start, date_end }) => new Date(date_start).getTime() < now && now < new Date(date_end).getTime(),
  )
}
