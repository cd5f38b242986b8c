import { atHand } from '../../core/late'
import { isDriven } from '../../core/phantom'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import type { FloodlightEvent } from './protocol'

/** What the scripts of the services put on the page, or read there. */
interface Globals {
  Piwik?: { getTracker(address: string, site: number | string | undefined): PiwikTracker }
  piwikAsyncInit?: () => void
  /** Under which name Google Analytics finds its queue. */
  GoogleAnalyticsObject?: string
  _gaq?: CommandQueue | unknown[]
  _gtmDataLayer?: unknown[]
  fbq?: PixelQueue
  _fbq?: PixelQueue
}
export const page: Globals = globalThis as Globals

export interface PiwikTracker {
  enableLinkTracking(isEnabled: boolean): void
  enableHeartBeatTimer(seconds: number): void
  setUserId(id: string): void
  resetUserId(): void
  setDocumentTitle(title: string): void
  trackPageView(): void
  setEcommerceView(code: string, name: string, category: string, price: number): void
  trackEcommerceOrder(
    id: string,
    total: number,
    subtotal: number,
    tax: number,
    shipping: number,
    discount: number | false,
  ): void
}
export interface Statistics {
  id?: number | string
  t: PiwikTracker | null
}
export interface CommandQueue {
  (...command: unknown[]): void
  /** What waits for the library. */
  q?: unknown[]
  /** When it was asked for. */
  l?: number
}
export interface PixelQueue {
  (...command: unknown[]): void
  callMethod?: (...command: unknown[]) => void
  queue: unknown[]
  push?: PixelQueue
  loaded?: boolean
  version?: string
}

/** Where the merchants' services are. */
export const addresses = {
  google: 'https://www.google-analytics.com/analytics.js',
  tagManager: 'https://www.googletagmanager.com/gtm.js',
  pixel: 'https://connect.facebook.net/en_US/fbevents.js',
  floodlight: 'https://fls.doubleclick.net/',
  adwords: 'https://www.googleadservices.com',
}
export const addressOf = (service: keyof typeof addresses): string =>
  vimo.cfg.settings?.analytics?.[service] ?? addresses[service]

const { _status, _t } = vimo.stats

/** No page may stop because somebody else's script does. */
export function attempt(what: string, send: () => void): void {
  try {
    send()
  } catch (error) {
    vimo.log('I', `${what}: ${(error as Error)?.message}`)
  }
}

/** Tells both statistics, where they have loaded. */
export function tellPiwik(tell: (tracker: PiwikTracker, name: 'g' | 's') => void): void {
  for (const name of ['g', 's'] as const) {
    const { t: tracker } = _t[name]
    if (tracker) attempt('PIWIK TRACK ERROR', () => tell(tracker, name))
  }
}

/** A guest's own e-mail address stands in that of the page, which every service reads. */
export const isPrivate = (): boolean => /@|%40/.test(location.href)

/** Whether this page may be reported: on the production site, and in phone apps for customers. */
export function _isEnabled(): boolean {
  const { issandbox, mobile, settings } = vimo.cfg
  if (isDriven() || isPrivate()) return false
  return (!!settings?.productionhost && location.hostname === settings.productionhost) || (mobile && !issandbox)
}
const isTracked = (): boolean => atHand(vimo.stats.track)._isEnabled()

export const google = (): NonNullable<NonNullable<typeof vimo.datas.options.analytics>['google']> =>
  vimo.datas.options.analytics?.google ?? {}

function logDropped(event: string, isEnabled: boolean, status = ''): void {
  vimo.log('I', `${event} dropped. isEnabled:${isEnabled ? 'yes' : 'no'}${status}`)
}

/** Google Tag Manager. */
export const gtm = {
  isEnabled(event?: string): boolean {
    const { enabled, id, events } = google().tagManager ?? {}
    return isTracked() && isOn(enabled) && !!id && (event === undefined || isOn(events?.[event]))
  },

  /** Records an event; one without a name has been allowed by its caller. */
  event(record: { event?: string; [field: string]: unknown }): void {
    const isEnabled = gtm.isEnabled(record.event)
    const { tagManager } = _status.google
    if (isEnabled && tagManager) attempt('Tag manager', () => page._gtmDataLayer!.push(record))
    else logDropped('GTM event', isEnabled, `, tagManager status:${tagManager}`)
  },
}

export const pixelId = (): string | undefined => {
  const { id, purchase } = vimo.datas.options.analytics?.facebook?.offsite ?? {}
  return id || purchase?.id
}

/** Facebook Pixel. */
export const fbp = {
  isEnabled(event?: string): boolean {
    const { enabled, events } = vimo.datas.options.analytics?.facebook?.offsite ?? {}
    return isTracked() && isOn(enabled) && !!pixelId() && (event === undefined || isOn(events?.[event]?.enabled))
  },

  event(name: string, datas?: object): void {
    const isEnabled = fbp.isEnabled(name)
    if (isEnabled && _status.facebook) attempt('Pixel', () => page._fbq!('track', name, datas))
    else logDropped(`FbkPix event "${name}"`, isEnabled, `, pixel status:${_status.facebook}`)
  },
}

interface EcommerceEntry {
  /** The name of an event; a name such as ":clear" is an order to the service. */
  event: string
  data?: unknown
  /** What the action is about. */
  products?: object[]
}

/** The list with which the page begins keeps commands for the queue that takes its place. */
function command(...words: unknown[]): void {
  if (typeof page._gaq === 'function') page._gaq(...words)
  else page._gaq?.push(words)
}

/** The enhanced e-commerce of Google Analytics. Its records travel with the next page view or event. */
export const gec = {
  isEnabled(event?: string): boolean {
    const { id, ecommerce } = google()
    const key = event === 'productsImpressions' ? 'addImpression' : event
    const isReady = isTracked() && !!page._gaq && !!id && isOn(ecommerce?.enabled)
    return isReady && (key === undefined || isOn(ecommerce?.events?.[key]))
  },

  event(given: EcommerceEntry | EcommerceEntry[]): void {
    if (gec.isEnabled()) attempt('Enhanced e-commerce', () => sendEntries([given].flat()))
  },
}

function sendEntries(entries: EcommerceEntry[]): void {
  const isControl = ({ event }: EcommerceEntry): boolean => event.startsWith(':')
  const { analytics } = _status.google
  let isSent = false
  for (const { event, data, products = [] } of entries.filter((entry) => !isControl(entry))) {
    const isEnabled = gec.isEnabled(event)
    if (!isEnabled || !analytics) {
      logDropped(`Analytics Enhanced Ecommerce event ec:"${event}"`, isEnabled, `, analytics status:${analytics}`)
      continue
    }
    isSent = true
    for (const product of products) command('ec:addProduct', product)
    if (event === 'purchase' || event === 'checkout') command('ec:setAction', event, data)
    else command(`ec:${event}`, data)
  }
  for (const { event, data } of entries.filter(isControl)) {
    if (event === ':stop') return
    if (event === ':setAction') command('ec:setAction', data)
    if (event === ':event') {
      const { trigger, message } = data as { trigger: string; message: string }
      command('send', 'event', 'UX', trigger, message)
    }
  }
  if (isSent) command('send', 'pageview')
}

const isPhone = (): boolean => vimo.cfg.mobile || navigator.userAgent.includes('Mobile')

/** What the merchant has set for an event; on phones what he has set for these, if it is complete. */
function floodlightOf(event: string): FloodlightEvent | undefined {
  const { events } = google().dblClick ?? {}
  return [isPhone() && events?.[`${event}_mobile`], events?.[event]].find(
    (record): record is FloodlightEvent => !!record && isOn(record.enabled) && !!record.id,
  )
}

/** DoubleClick Floodlight, which counts the frames that it is asked for. */
export const dblClick = {
  isEnabled: (event: string): boolean => isTracked() && isOn(google().dblClick?.enabled) && !!floodlightOf(event),

  event({ event, order }: { event: string; order?: string }): void {
    if (!dblClick.isEnabled(event)) return logDropped(`dblClick event "${event}"`, false)
    try {
      const { id, cat, type } = floodlightOf(event)!
      const ord = order || String(Math.random() * 1e16)
      const fields = Object.entries({ src: id, cat, type, ord }).filter(([, value]) => value)
      const request = fields.map(([name, value]) => `${name}=${encodeURIComponent(value!)}`).join(';')
      const frame = document.createElement('iframe')
      Object.assign(frame, { id: `DCLK_${ord}`, width: '1', height: '1', title: '' })
      frame.style.border = '0'
      frame.src = `${addressOf('floodlight')}activityi;${request}?`
      const holder = document.createElement('div')
      holder.id = frame.id
      holder.style.cssText = 'position: absolute; top: 0; left: 0; width: 1px; height: 1px; display: none'
      holder.append(frame)
      document.body.append(holder)
    } catch (error) {
      vimo.log('C', [`dblClick error for event "${event}"`, error])
    }
  },
}
