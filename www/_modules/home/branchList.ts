import { $ } from '../../core/dom'
import type { Point } from '../../core/functions/geolocation'
import { join } from '../../core/late'
import type { BranchRecord } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import '../../core/templates/lists'
import { toggle } from '../../core/ui/visible'
import { vimo } from '../../core/vimo'
import { takeState, takesOnlineOrders } from '../branchs/fcts'
import { hours, linesOf } from '../branchs/hours'
import { rowHours } from '../branchs/rows'
import { hasZones } from '../branchs/zones'
import type { BranchRow, BranchSearchResult, SearchAnswer } from './protocol'

type Item = BranchSearchResult['items'][0]

/** Milliseconds for which the list waits for the distances by road. */
const roadPatience = 3000

/** The row of a branch, with its hours for a mode. */
function rowOf(branch: BranchRecord, mode: string | null): BranchRow {
  const { id, name, health, enabled, setup, configs } = branch
  const address = (typeof branch.address === 'object' && branch.address) || {}
  const { lat, lng } = address
  if (lat && lng) address.coords ??= { lat: Number(lat), lng: Number(lng) }
  const { cls, label, lang } = rowHours.branchOpenHours({ b: branch, mode })
  return {
    marker: 0,
    id,
    inzone: true,
    cls: 'well',
    name,
    mode_enabled: hours.branchIsOpen({ b: branch, mode, modeOnly: true }),
    status_online: takesOnlineOrders(branch) && (setup === 'Completed' || !isOn(configs?.pos?.integrated)),
    status_enabled: isOn(enabled),
    status_health: 1,
    health,
    hours_cls: cls,
    hours_label: label || false,
    hours_lang: lang,
    address,
    addresshtml: linesOf(address).flatMap((value) => (value ? { value } : [])),
    phone: hours.branchPhone(branch),
  }
}

const positive = (amount: unknown): number | false => Number(amount) > 0 && Number(amount)

/**
 * The rows of the branches that a search has found, as far as they can be ordered from. A carrier goes to every address that
 * there is, from each of them.
 */
function rowsOf({ items = [], geocoding }: Partial<SearchAnswer>): BranchRow[] {
  const { branchs, cart } = vimo.datas
  const delivers = cart.mode === 'Delivery' && hasZones()
  const sends = cart.mode === 'Delivery' && !hasZones() && geocoding !== 'FAILED'
  const found = new Set(items.map(({ id }) => id))
  const others: Item[] = sends ? Object.keys(branchs).flatMap((id) => (found.has(id) ? [] : { id })) : []
  return [...items, ...others].flatMap((item) => {
    const branch = Object.hasOwn(branchs, item.id) ? branchs[item.id] : undefined
    if (!branch) return []
    if (item.branch) takeState(branch, item.branch)
    if (branch.stealth || !vimo.modules.branchs._fcts.userCanView(item.id) || (item.status === 'out_of_zone' && !sends))
      return []
    return {
      ...rowOf(branch, cart.mode),
      zoneid: item.zoneid,
      // Older servers tell the fees with the branch.
      delivery_fees: delivers && positive(item.fees ?? item.branch?.fees),
      free_delivery_min_amnt: Number(item.advanced?.free?.minAmnt) || 0,
      min_amount: delivers && positive(item.min_amount),
    }
  })
}

/** Puts rows in order by a distance; those without one come last. The markers follow the rows. */
function order(rows: BranchRow[], by: 'approxDistance' | 'distance'): void {
  rows.sort((one, other) => (one[by] ?? Number.POSITIVE_INFINITY) - (other[by] ?? Number.POSITIVE_INFINITY) || 0)
  for (const [index, row] of rows.entries()) row.marker = index
}

/** Numbers the rows, the nearest first where the customer's place is known. */
function arrange(rows: BranchRow[], origin?: Point): void {
  const { getApproxDistance } = vimo.functions.geoLocation
  for (const row of rows)
    if (origin && row.address.coords) row.approxDistance = getApproxDistance(origin, row.address.coords)
  order(rows, 'approxDistance')
}

/** Asks how far the branches are by road, and puts the rows and what the page shows of them in that order. */
async function showRoads(rows: BranchRow[], origin: Point, isApproximate: boolean): Promise<void> {
  const list = $('.branchSelectionContainer')
  const destinations = rows.flatMap(({ id, address: { coords } }) =>
    coords ? [{ id, coords: [coords.lat, coords.lng] as [number, number] }] : [],
  )
  const distances = await new Promise<{ id: string; distance: number }[]>((resolve) => {
    setTimeout(resolve, roadPatience, [])
    vimo.functions.geoLocation.getDistances([origin.lat, origin.lng], destinations, resolve)
  })
  for (const { id, distance } of distances) {
    const row = rows.find((one) => one.id === id)
    if (row) row.distance = distance
  }
  if (distances.length) order(rows, 'distance')
  const items = new Map(
    list
      .children()
      .toArray()
      .map((item) => [item.dataset.id, item]),
  )
  for (const { id, distance, marker } of rows) {
    const item = $(items.get(id) ?? [])
    item.attr('data-marker', marker)
    if (distance !== undefined) {
      item.attr('data-distance', distance)
      toggle(item.find('.distance').text(`${isApproximate ? '~' : ''}${kilometres(distance)}km`), true)
    }
    list.append(item)
  }
}

const kilometres = (metres: number): string =>
  (Math.round(metres / 100) / 10).toLocaleString(vimo.cfg.language.replace('_', '-'), { useGrouping: false })

/** The list of branches that the start screen's search and the selection page show. */
export const branchList = { rowOf, rowsOf, arrange, showRoads }
join(vimo.modules.home, { branchList })

declare module '../../core/vimo' {
  interface HomeModules {
    branchList: typeof branchList
  }
}
