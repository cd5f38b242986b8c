import { onCustomerLeaves } from '../../core/customer'
import { isOn } from '../../core/rules/flags'
import { loadScript } from '../../core/scripts'
import { hasOptions } from '../../core/state'
import { vimo } from '../../core/vimo'
import { pause, until } from '../../core/wait'
import { addressOf, type CommandQueue, fbp, google, gtm, type PixelQueue, page, pixelId, tellPiwik } from './services'

const { _status, _t } = vimo.stats

/** Milliseconds between two looks at what is missing, or two tries. */
const every = 500

/** What the client itself fetches for the customer's next step comes first. Events wait in the service's queue. */
const fetchService = (address: string): void => void pause(1000).then(() => loadScript(address))

const logFailure = (error: unknown): void => void (vimo.env === 'dev' && vimo.log('C', error))

export function startPiwik(): void {
  const { statsurl } = vimo.cfg.settings ?? {}
  if (!statsurl) return
  const base = statsurl.replace(/\/?$/, '/')
  page.piwikAsyncInit = () => setUpPiwik(`${base}piwik.php`)
  fetchService(`${base}piwik.js`)
}

/** The service's script calls it once it has loaded. */
function setUpPiwik(address: string): void {
  vimo.log('I', 'LOADING PIWIK')
  try {
    const { Piwik } = page
    if (!Piwik) return vimo.log('C', ['PIWIK INIT ERROR', 'Piwik is missing'])
    const { user } = vimo.datas
    for (const one of [_t.g, _t.s]) {
      const tracker = Piwik.getTracker(address, one.id)
      tracker.enableLinkTracking(true)
      if (user?.id) tracker.setUserId(user.id)
      tracker.trackPageView()
      try {
        tracker.enableHeartBeatTimer(30)
      } catch {}
      one.t = tracker
    }
    onCustomerLeaves(() => tellPiwik((tracker) => tracker.resetUserId()))
    _status.piwik = true
    vimo.log('I', 'PIWIK LOADED')
  } catch (error) {
    vimo.log('C', ['PIWIK INIT ERROR', error])
  }
}

/** Takes commands until the library replaces it. The page begins with an empty list in its place. */
function openQueue(): void {
  const { _gaq: early } = page
  if (typeof early === 'function') return
  const queue: CommandQueue = (...words) => void queue.q!.push(words)
  Object.assign(queue, { q: [...(early ?? [])], l: vimo.Date.get().getTime() })
  Object.assign(page, { GoogleAnalyticsObject: '_gaq', _gaq: queue })
}

export function startGoogle(): void {
  until(hasOptions, { every }, () => {
    const { id, ecommerce } = google()
    if (!id) return
    try {
      openQueue()
      fetchService(addressOf('google'))
      const queue = page._gaq as CommandQueue
      queue('create', id, 'auto')
      queue('send', 'pageview')
      if (isOn(ecommerce?.enabled)) queue('require', 'ec')
      _status.google.analytics = true
    } catch (error) {
      logFailure(error)
      setTimeout(startGoogle, every)
    }
  })
}

export function startTagManager(): void {
  until(hasOptions, { every }, () => {
    if (!gtm.isEnabled()) return
    page._gtmDataLayer ??= []
    page._gtmDataLayer.push({ 'gtm.start': vimo.Date.get().getTime(), event: 'gtm.js' })
    const query = new URLSearchParams({ id: google().tagManager!.id!, l: '_gtmDataLayer' })
    fetchService(`${addressOf('tagManager')}?${query}`)
    _status.google.tagManager = true
  })
}

/** The merchant's templates may have brought it already. */
function openPixel(): void {
  page._fbq ??= page.fbq
  if (page._fbq) return
  const queue: PixelQueue = Object.assign(
    (...words: unknown[]): void => {
      if (queue.callMethod) queue.callMethod(...words)
      else queue.queue.push(words)
    },
    { queue: [], loaded: true, version: '2.0' },
  )
  queue.push = queue
  page.fbq = page._fbq = queue
  fetchService(addressOf('pixel'))
}

export function startPixel(): void {
  until(hasOptions, { every }, () => {
    if (!fbp.isEnabled()) return
    try {
      openPixel()
      const id = pixelId()
      // By itself it would listen to every button, and read the forms around them.
      page._fbq!('set', 'autoConfig', false, id)
      page._fbq!('init', id)
      page._fbq!('track', 'PageView')
      _status.facebook = true
    } catch (error) {
      logFailure(error)
      setTimeout(startPixel, every)
    }
  })
}
