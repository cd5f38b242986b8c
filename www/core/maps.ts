import type { Point } from './functions/geolocation'
import { loadScript } from './scripts'
import { vimo } from './vimo'
import { until } from './wait'

/** What the client uses of the maps service. */
export interface MapsService {
  Map: new (element: HTMLElement, options: { center: Point; zoom: number; mapTypeId: 'roadmap' }) => ServiceMap
  LatLngBounds: new () => Bounds
  Marker: new (options: {
    map: ServiceMap
    position: Point
    title: string
    animation: number
  }) => { setAnimation(animation: number | null): void }
  Animation: { BOUNCE: number; DROP: number }
  DistanceMatrixService: new () => {
    getDistanceMatrix: (
      query: {
        origins: Point[]
        destinations: (Point | string)[]
        travelMode: 'DRIVING'
        avoidHighways: boolean
        avoidTolls: boolean
      },
      answer: (matrix: DistanceMatrix | null, status: string) => void,
    ) => void
  }
  places: {
    Autocomplete: new (
      field: HTMLInputElement,
      options: { types: string[]; fields: string[] },
    ) => {
      addListener(event: 'place_changed', heard: () => void): void
      getPlace(): ServicePlace | undefined
      setBounds(bounds: Bounds): void
    }
  }
}
interface ServiceMap {
  fitBounds(bounds: Bounds): void
}
interface Bounds {
  extend(point: Point): Bounds
}
interface DistanceMatrix {
  rows: { elements: Leg[] }[]
}
interface Leg {
  /** The value is in metres; the text is made to be read. */
  distance?: { value: number; text: string }
  /** The value is in seconds. */
  duration?: { value: number; text: string }
}
interface ServicePlace {
  address_components?: { types: string[]; short_name: string; long_name: string }[]
  geometry?: { location?: { lat(): number; lng(): number } }
}

/** A place that the customer has chosen among the suggestions. */
export interface Place {
  /** The parts of its address by kind, such as "postal_code"; none when the service knows no such place. */
  parts: Record<string, { short: string; long: string } | undefined>
  at?: Point
}

/** A marker on a map. */
export interface Marker {
  bounce(): void
  rest(): void
}
export interface RoadMap {
  /** Lets a marker fall onto its place. */
  drop(at: Point, title: string): Marker
  /** Shows all of these places. */
  fit(points: Point[]): void
}

/** Milliseconds for which the page does without the service before it goes on without it. */
const patience = 5000

const present = (): MapsService | undefined => {
  const { maps } = (globalThis as { google?: { maps?: MapsService } }).google ?? {}
  return maps?.places && maps
}

/**
 * The maps service, loaded when it is first needed. Nothing where the deployment has none or where it doesn't come in
 * time; the next call tries again.
 */
export async function mapsService(): Promise<MapsService | undefined> {
  const address = vimo.cfg.settings?.mapsScript
  if (present() || !address) return present()
  const url = new URL(address, location.href)
  if (vimo.cfg.keys?.google) url.searchParams.set('key', vimo.cfg.keys.google)
  if (!(await loadScript(url.href, patience))) vimo.log('W', 'The maps service could not be loaded')
  // Its libraries may come a moment after the script.
  else await new Promise<void>((resolve) => until(present, { every: 50, limit: 1000 }, resolve, resolve))
  return present()
}

/**
 * Offers places while the customer types an address. Returns what puts those near a point first: the device may take
 * its time to tell where it is.
 */
export function suggestPlaces(
  { LatLngBounds, places }: MapsService,
  field: HTMLInputElement,
  choose: (place: Place) => void,
): (near: Point) => void {
  const suggestions = new places.Autocomplete(field, {
    types: ['geocode'],
    fields: ['address_components', 'geometry'],
  })
  suggestions.addListener('place_changed', () => {
    const { address_components = [], geometry } = suggestions.getPlace() ?? {}
    const parts = address_components.map(({ types: [kind = ''], short_name: short, long_name: long }) => [
      kind,
      { short, long },
    ])
    const at = geometry?.location
    choose({ parts: Object.fromEntries(parts), ...(at && { at: { lat: at.lat(), lng: at.lng() } }) })
  })
  return (near) => suggestions.setBounds(new LatLngBounds().extend(near))
}

/** Draws a map of the streets around a place, in place of what the element held. */
export function drawRoadMap(
  { Animation, LatLngBounds, Map: ServiceMap, Marker }: MapsService,
  element: HTMLElement,
  center: Point,
): RoadMap {
  const map = new ServiceMap(element, { center, zoom: 15, mapTypeId: 'roadmap' })
  return {
    drop(position, title) {
      const marker = new Marker({ map, position, title, animation: Animation.DROP })
      return { bounce: () => marker.setAnimation(Animation.BOUNCE), rest: () => marker.setAnimation(null) }
    },
    fit(points) {
      const bounds = new LatLngBounds()
      for (const point of points) bounds.extend(point)
      map.fitBounds(bounds)
    },
  }
}
