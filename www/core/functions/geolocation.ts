import { fetchPart } from '../parts'
import { isDriven } from '../phantom'
import { isKiosk } from '../state'
import { vimo } from '../vimo'

/** What the client takes over of a device's answer. */
const coordinates = ['latitude', 'longitude', 'accuracy', 'altitude', 'altitudeAccuracy', 'heading', 'speed'] as const

/** A position with those coordinates that the device knows: degrees and metres. */
interface PositionRecord {
  coords: Partial<Record<(typeof coordinates)[number], number>>
}
export interface Distance {
  id: string
  /** Metres. */
  distance: number
  /** Seconds; only where the maps service was asked. */
  duration?: number
}
export interface Destination {
  id: string
  /** Latitude and longitude. */
  coords?: [number, number]
}
type Found = (position: PositionRecord | false) => void
export interface Point {
  lat: number
  lng: number
}

/** Milliseconds for which callers wait for the device. */
const patience = 10_000

let patienceTimer: ReturnType<typeof setTimeout> | undefined
let watch: number | undefined

export const geoLocation = {
  /** Set for the rest of the run once a kiosk has found no position. */
  disabled: false,
  /** The device is being asked. */
  pending: false,
  queuedCbacks: [] as Found[],
  /** The last position that the device told. */
  _position: null as PositionRecord | null,
  /** Callbacks of the distance requests that the server answers, by request id. */
  distancesCback: {} as Record<string, (results: Distance[]) => void>,

  /**
   * Gives the device's position, else the server's guess of the customer's place, else false. Each callback is called
   * once; the device goes on telling its position, which later callers get at once.
   */
  getPosition(found: Found = () => {}): void {
    const { _position: position, queuedCbacks } = geoLocation
    if (isDriven() || geoLocation.disabled) return found(false)
    if (position) return found(position)
    queuedCbacks.push(found)
    if (geoLocation.pending) return
    geoLocation.pending = true
    const { geolocation: device } = navigator
    if (!device) return deliver(false)
    patienceTimer = setTimeout(onFailure, patience)
    const options: PositionOptions = { enableHighAccuracy: true, maximumAge: 0 }
    try {
      if (device.watchPosition) {
        if (watch !== undefined) device.clearWatch(watch)
        watch = device.watchPosition(onPosition, onFailure, options)
      } else device.getCurrentPosition(onPosition, onFailure, options)
    } catch (error) {
      // A phone's plug-in may fail at once.
      vimo.log('W', error)
      onFailure()
    }
  },

  /** Great-circle distance in miles ("M"), kilometres ("K") or nautical miles ("N"): good for putting places in order. */
  getApproxDistance(from: Point, to: Point, unit: 'M' | 'K' | 'N' = 'M'): number {
    // Rounding would put a hand's breadth between a place and itself.
    if (from.lat === to.lat && from.lng === to.lng) return 0
    const radians = (degrees: number): number => (degrees * Math.PI) / 180
    const [one, other] = [radians(from.lat), radians(to.lat)]
    const cosine =
      Math.sin(one) * Math.sin(other) + Math.cos(one) * Math.cos(other) * Math.cos(radians(from.lng - to.lng))
    const miles = ((Math.acos(Math.min(cosine, 1)) * 180) / Math.PI) * 60 * 1.1515
    return miles * { M: 1, K: 1.609344, N: 0.8684 }[unit]
  },

  /** Asks for the distances by road from a place to others. */
  getDistances(
    origin: [number, number],
    destinations: Destination[],
    onDistances: (distances: Distance[]) => void,
  ): void {
    setTimeout(async () => {
      try {
        const { askDistances } = await fetchPart(() => import('./distances'))
        await askDistances(origin, destinations, onDistances)
      } catch (error) {
        vimo.log('E', `No distances: ${(error as Error).message}`)
        onDistances([])
      }
    }, 10)
  },

  /** Takes the server's answer to a distance request. */
  gotDistance({ datas }: { datas: { requestID: string; results?: Distance[] | Record<string, Distance> } }): void {
    const { distancesCback } = geoLocation
    // Who has asked keeps his list closed until it is in order: finding no road is an answer too.
    const distances = Object.values(datas.results ?? {})
    if (Object.hasOwn(distancesCback, datas.requestID)) distancesCback[datas.requestID]!(distances)
  },
}

/** Serves everybody who waits, in the order in which they came. */
function deliver(position: PositionRecord | false): void {
  clearTimeout(patienceTimer)
  geoLocation.pending = false
  for (const found of geoLocation.queuedCbacks.splice(0))
    try {
      found(position)
    } catch (error) {
      vimo.log('E', error)
    }
}

function onPosition(fix: GeolocationPosition | undefined): void {
  if (!fix?.coords) return giveUp('Failed to get device current position, no data')
  const known = coordinates.filter((field) => fix.coords[field])
  const coords: PositionRecord['coords'] = Object.fromEntries(known.map((field) => [field, fix.coords[field]]))
  const position = { coords }
  geoLocation._position = position
  if (vimo.vars.device) vimo.vars.device.location = { ...coords }
  deliver(position)
}

function onFailure(): void {
  // A device that loses its position for a while still has the last one.
  if (!geoLocation.pending) return
  if (isKiosk()) {
    geoLocation.disabled = true
    deliver(false)
  } else giveUp('Failed to get device current position')
}

function giveUp(reason: string): void {
  vimo.log('W', reason)
  const [latitude, longitude] = vimo.cfg.user?.geoip?.ll ?? []
  deliver(latitude === undefined || longitude === undefined ? false : { coords: { latitude, longitude } })
}

vimo.functions.geoLocation = geoLocation

declare module '../vimo' {
  interface Functions {
    geoLocation: typeof geoLocation
  }
}
