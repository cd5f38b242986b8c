import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../fixture'
import '../socket'
import { vimo } from '../vimo'
import { type Distance, geoLocation } from './geolocation'

const device = { watchPosition: vi.fn(), clearWatch: vi.fn() }
const fix = { coords: { latitude: 46.81, longitude: -71.21, accuracy: 20, altitude: null, speed: 0 } }
const position = { coords: { latitude: 46.81, longitude: -71.21, accuracy: 20 } }
const guess = { coords: { latitude: 45.5, longitude: -73.6 } }
const answer = (value: unknown = fix): void => device.watchPosition.mock.lastCall![0](value)
const fail = (): void => device.watchPosition.mock.lastCall![1]()

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', { geolocation: device })
  Object.assign(geoLocation, { disabled: false, pending: false, queuedCbacks: [], _position: null, distancesCback: {} })
  openSite({ vars: { device: {} }, cfg: { user: { geoip: { ll: [45.5, -73.6] } } } })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.clearAllMocks()
})

test('callers share one request, and each is called once, however often the device tells its position', () => {
  const order: string[] = []
  geoLocation.getPosition((found) => order.push(`first ${JSON.stringify(found)}`))
  geoLocation.getPosition((found) => order.push(`second ${JSON.stringify(found)}`))
  expect(device.watchPosition).toHaveBeenCalledTimes(1)
  answer()
  expect(order).toEqual([`first ${JSON.stringify(position)}`, `second ${JSON.stringify(position)}`])
  expect(vimo.vars.device).toEqual({ location: position.coords })
  answer({ coords: { latitude: 1, longitude: 2 } })
  fail()
  expect(order).toHaveLength(2)
  const later = vi.fn()
  geoLocation.getPosition(later)
  expect(later).toHaveBeenCalledExactlyOnceWith({ coords: { latitude: 1, longitude: 2 } })
})

test('a position plug-in that throws stops nobody', () => {
  device.watchPosition.mockImplementationOnce(() => {
    throw new Error('No permission')
  })
  const found = vi.fn()
  geoLocation.getPosition(found)
  expect(found).toHaveBeenCalledExactlyOnceWith(guess)
})

test.each([
  ['fails', fail],
  ['tells nothing', () => answer({})],
  ['stays silent', () => vi.advanceTimersByTime(10_000)],
])('a device that %s leaves the guess of the server, and is asked again', (_name, happens) => {
  const [one, other] = [vi.fn(), vi.fn()]
  geoLocation.getPosition(one)
  geoLocation.getPosition(other)
  happens()
  expect([one.mock.calls, other.mock.calls]).toEqual([[[guess]], [[guess]]])
  expect(geoLocation._position).toBeNull()
  vimo.cfg.user.geoip = null
  geoLocation.getPosition(one)
  expect(device.watchPosition).toHaveBeenCalledTimes(2)
  fail()
  expect(one).toHaveBeenLastCalledWith(false)
})

test('a kiosk without a position asks no more', () => {
  vimo.cfg.app.type = 'kiosk'
  const found = vi.fn()
  geoLocation.getPosition(found)
  fail()
  geoLocation.getPosition(found)
  expect(found.mock.calls).toEqual([[false], [false]])
  expect(device.watchPosition).toHaveBeenCalledTimes(1)
})

test('approximate distances', () => {
  const quebec = { lat: 46.81, lng: -71.21 }
  const montreal = { lat: 45.5, lng: -73.57 }
  expect(geoLocation.getApproxDistance(quebec, quebec)).toBe(0)
  expect(geoLocation.getApproxDistance(quebec, montreal)).toBeCloseTo(144.7, 1)
  expect(geoLocation.getApproxDistance(quebec, montreal, 'K')).toBeCloseTo(232.9, 1)
})

test('the server is asked for distances by road', async () => {
  vimo.cfg.modules = { distanceMatrix: { mode: 'server' } }
  vimo.vars.sessionID = 'session'
  const onDistances = vi.fn()
  geoLocation.getDistances([45, -73], [{ id: 'a', coords: [46, -71] }, { id: 'b' }], onDistances)
  await vi.advanceTimersByTimeAsync(10)
  await vi.waitFor(() => expect(vimo._emit).toHaveBeenCalled())
  const { datas } = vi.mocked(vimo._emit).mock.lastCall![0] as { datas: { requestID: string } }
  expect(datas).toEqual({
    requestID: expect.stringMatching(/^session\d+$/),
    origin: { lat: 45, lng: -73 },
    destinations: [{ id: 'a', lat: 46, lng: -71 }, 'b'],
  })
  const results: Distance[] = [{ id: 'b', distance: 9 }]
  geoLocation.gotDistance({ datas: { requestID: 'constructor', results } })
  geoLocation.gotDistance({ datas: { requestID: datas.requestID, results } })
  expect(onDistances).toHaveBeenCalledExactlyOnceWith(results)
  // A list that lacks its first place.
  geoLocation.gotDistance({ datas: { requestID: datas.requestID, results: { 1: results[0]! } } })
  expect(onDistances).toHaveBeenLastCalledWith(results)
  // It has found no road.
  geoLocation.gotDistance({ datas: { requestID: datas.requestID } })
  expect(onDistances).toHaveBeenLastCalledWith([])
})

test('the distances of the maps service are metres, whatever its texts say', async () => {
  const leg = (value: number, text: string): object => ({
    distance: { value, text },
    duration: { value: 60, text: '1 min' },
  })
  const elements = [leg(1200, '1.2 km'), { status: 'ZERO_RESULTS' }, leg(850, '850 m')]
  let status = 'OK'
  class DistanceMatrixService {
    getDistanceMatrix(_query: object, done: (matrix: object, status: string) => void): void {
      done({ rows: [{ elements }] }, status)
    }
  }
  vi.stubGlobal('google', { maps: { DistanceMatrixService, places: {} } })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const places = [{ id: 'far' }, { id: 'unreachable' }, { id: 'near' }]
  const ask = async (): Promise<Distance[]> => {
    const onDistances = vi.fn()
    geoLocation.getDistances([45, -73], places, onDistances)
    await vi.advanceTimersByTimeAsync(10)
    await vi.waitFor(() => expect(onDistances).toHaveBeenCalledTimes(1))
    return onDistances.mock.lastCall![0]
  }
  expect(await ask()).toEqual([
    { id: 'near', distance: 850, duration: 60 },
    { id: 'far', distance: 1200, duration: 60 },
  ])
  status = 'OVER_QUERY_LIMIT'
  expect(await ask()).toEqual([])
})
