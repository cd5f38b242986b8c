/*
 * Works out how far branches are from an address or a point. A searched address first becomes a
 * point, and branchesNear then picks, sorts and zones the branches by the straight line to it. The
 * distances that go out are street lengths made from that same line, so they run longer than the
 * limits that the branches are judged by.
 */
import type { BranchSearchResult } from '../../www/_modules/home/protocol'
import type { BranchRecord } from '../../www/core/records'
import type { Answers } from '../link'
import type { Merchant } from '../merchant'
import { reach } from '../merchant/branches'
import { distance, type Point, placeOf } from '../merchant/places'
import { ownAccount } from './mine'

const pointOf = ({ address }: BranchRecord): Point => ({ lat: address?.lat ?? 0, lng: address?.lng ?? 0 })
/** Streets are about a third longer than the straight line. */
const metres = (from: Point, to: Point): number => Math.round(distance(from, to) * 1300)

/** The branches in reach of a point, nearest first, with the zone that the point lies in. */
export function branchesNear(merchant: Merchant, point: Point): BranchSearchResult['items'] {
  return Object.values(merchant.branches)
    .map((branch) => ({ branch, away: distance(point, pointOf(branch)) }))
    .filter(({ away }) => away < 30)
    .sort((a, b) => a.away - b.away)
    .map(({ branch, away }) => {
      // The first ring that is wide enough wins, so the rings have to run from the narrowest to
      // the widest. A branch beyond its last ring stays in the list as out_of_zone. One that is 10
      // kilometres away in a straight line is shown with "13.0 km".
      const zoneid = reach[branch.id]?.find(({ kilometres }) => away <= kilometres)?.zone
      const zone = zoneid === undefined ? undefined : branch.configs?.zones?.[zoneid]
      const { health = 'OK', online, enabled } = branch
      const fees = String(zone?.fees ?? '')
      return {
        id: branch.id,
        status: zone ? 'in_zone' : 'out_of_zone',
        ...(zone && { zoneid, fees, min_amount: String(zone.min_amount ?? ''), advanced: zone.advanced }),
        branch: {
          health,
          online: online === true,
          enabled: Number(enabled),
          fees,
          // Ready to be shown.
          distance: `${(metres(point, pointOf(branch)) / 1000).toFixed(1)} km`,
        },
      }
    })
}

export function placeAnswers(merchant: Merchant): Answers {
  return {
    'branchs/searchByAddress': ({ search }, { request, session, tell }) => {
      // A kept address is looked up only among those of whoever asks, so its id finds nothing
      // while nobody is signed in, and the search answers FAILED.
      const kept = 'id' in search ? ownAccount(merchant, session)?.addresses[search.id] : search
      const point = kept && placeOf(kept as Record<string, string | undefined>)
      const result: BranchSearchResult = point
        ? { items: branchesNear(merchant, point), geocoding: 'SUCCESS', search: point }
        : { items: [], geocoding: 'FAILED' }
      tell('branchs/branchSearchResult', result, { refModule: request.refModule })
    },
    'system/distanceMatrix': ({ requestID, origin, destinations }) => ({
      requestID,
      results: destinations.flatMap((destination) => {
        const id = typeof destination === 'object' ? destination.id : destination
        // A branch that isn't known gives no result, so there may be fewer results than
        // destinations: the id tells which is which.
        const branch = merchant.branches[id]
        const to = typeof destination === 'object' ? destination : branch && pointOf(branch)
        return to ? [{ id, distance: metres(origin, to) }] : []
      }),
    }),
  }
}
