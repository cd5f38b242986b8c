import { mapsService } from '../maps'
import { request } from '../request'
import { vimo } from '../vimo'
import type { Destination, Distance, Point } from './geolocation'

type OnDistances = (distances: Distance[]) => void

/** A late second answer of the server still finds its callback for this long. */
const answerLife = 60_000

export async function askDistances(
  [lat, lng]: [number, number],
  destinations: Destination[],
  onDistances: OnDistances,
): Promise<void> {
  const places = destinations.map(({ id, coords }) =>
    coords ? { id, place: { lat: coords[0], lng: coords[1] } } : { id },
  )
  if (vimo.cfg.modules?.distanceMatrix?.mode === 'server') askServer({ lat, lng }, places, onDistances)
  else await askMaps({ lat, lng }, places, onDistances)
}

type Places = { id: string; place?: Point }[]

function askServer(origin: Point, places: Places, onDistances: OnDistances): void {
  const { distancesCback: waiting } = vimo.functions.geoLocation
  let now = Date.now()
  while (waiting[`${vimo.vars.sessionID}${now}`]) now++
  const requestID = `${vimo.vars.sessionID}${now}`
  waiting[requestID] = (results) => {
    setTimeout(() => delete waiting[requestID], answerLife)
    onDistances(results)
  }
  const destinations = places.map(({ id, place }) => (place ? { id, ...place } : id))
  request('system/distanceMatrix', { requestID, origin, destinations })
}

async function askMaps(origin: Point, places: Places, onDistances: OnDistances): Promise<void> {
  const maps = await mapsService()
  if (!maps) return onDistances([])
  const query = {
    origins: [origin],
    destinations: places.map(({ id, place }) => place ?? id),
    travelMode: 'DRIVING' as const,
    avoidHighways: false,
    avoidTolls: false,
  }
  new maps.DistanceMatrixService().getDistanceMatrix(query, (matrix, status) => {
    if (status !== 'OK') {
      console.error('distance matrix', status, matrix)
      return onDistances([])
    }
    const legs = matrix?.rows[0]?.elements ?? []
    const distances = legs.flatMap(({ distance, duration }, index): Distance[] =>
      distance ? [{ id: places[index]!.id, distance: distance.value, duration: duration?.value }] : [],
    )
    onDistances(distances.sort((one, other) => one.distance - other.distance))
  })
}
