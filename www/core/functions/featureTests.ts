import { join, type Late } from '../late'
import { vimo } from '../vimo'

type Tests = Record<string, () => unknown>

const has = (name: string) => (): boolean => name in globalThis
const css = (rule: string) => (): boolean => CSS.supports(rule)
const plays = (kind: 'audio' | 'video', type: string) => (): boolean =>
  document.createElement(kind).canPlayType(type) !== ''
const draws = (context: string) => (): boolean => document.createElement('canvas').getContext(context) !== null

/** What the client leans on or could lean on; an error report tells which of it the device has. */
const tests: Record<string, (() => unknown) | Tests> = {
  cookies: () => navigator.cookieEnabled,
  localstorage: () => Boolean(localStorage),
  sessionstorage: () => Boolean(sessionStorage),
  indexeddb: has('indexedDB'),
  websockets: has('WebSocket'),
  serviceworker: () => 'serviceWorker' in navigator,
  geolocation: () => 'geolocation' in navigator,
  notification: has('Notification'),
  paymentrequest: has('PaymentRequest'),
  battery: () => 'getBattery' in navigator,
  vibrate: () => 'vibrate' in navigator,
  touchevents: () => navigator.maxTouchPoints > 0,
  animations: () => 'animate' in Element.prototype,
  intersectionobserver: has('IntersectionObserver'),
  resizeobserver: has('ResizeObserver'),
  reducedmotion: () => matchMedia('(prefers-reduced-motion: reduce)').matches,
  canvas: draws('2d'),
  webgl: draws('webgl'),
  css: {
    grid: css('display: grid'),
    subgrid: css('grid-template-rows: subgrid'),
    sticky: css('position: sticky'),
    has: css('selector(:has(a))'),
    dvh: css('height: 1dvh'),
  },
  audio: { mp3: plays('audio', 'audio/mpeg'), ogg: plays('audio', 'audio/ogg') },
  video: { h264: plays('video', 'video/mp4; codecs="avc1.42E01E"'), webm: plays('video', 'video/webm') },
}

/** A test that fails, such as one of a store that the browser blocks, means that the feature isn't there. */
function passes(test: () => unknown): boolean {
  try {
    return Boolean(test())
  } catch {
    return false
  }
}

const featureTests = {
  /** Which features the browser has, under "name" or "group.name"; nothing outside a browser. */
  getTests(): Record<string, boolean> {
    if (typeof document === 'undefined') return {}
    const results: Record<string, boolean> = {}
    for (const [name, test] of Object.entries(tests))
      if (typeof test === 'function') results[name] = passes(test)
      else for (const [part, inner] of Object.entries(test)) results[`${name}.${part}`] = passes(inner)
    return results
  },
}

join(vimo.functions, { featureTests })

declare module '../vimo' {
  interface Functions {
    featureTests: Late<typeof featureTests>
  }
}
