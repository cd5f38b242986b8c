import { vimo } from '../vimo'

export interface PositionRecord {
  coords: Partial<
    Pick<
      GeolocationCoordinates,
      'latitude' | 'longitude' | 'accuracy' | 'altitude' | 'altitudeAccuracy' | 'heading' | 'speed'
    >
  >
}
export interface Distance {
  id: string
  distance: number
  duration?: number
}

export const geoLocation = {
  disabled: false,
  _position: null as PositionRecord | null,
  /** Finds the customer's position; the callback can be called more than once. */
  getPosition(found?: (position: PositionRecord | false) => void): void {
    found?.(false)
  },
  gotDistance(_message: { datas: { requestID: string; results: Distance[] } }): void {},
}

vimo.functions.geoLocation = geoLocation

declare module '../vimo' {
  interface Functions {
    geoLocation: typeof geoLocation
  }
}
