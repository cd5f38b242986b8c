import { changed } from '../../core/changed'
import { onCustomerLeaves } from '../../core/customer'
import { hasDatasets } from '../../core/datasets'
import { $ } from '../../core/dom'
import { afterContent } from '../../core/firstScreen'
import { isLate } from '../../core/late'
import { focusContent } from '../../core/page/place'
import { leaveScreen } from '../../core/page/screen'
import { usePart } from '../../core/parts'
import { arrive, beginWay, hasReturned, isFormersPage } from '../../core/redirect'
import { request } from '../../core/request'
import { isOn } from '../../core/rules/flags'
import { hasOptions } from '../../core/state'
import { markNav } from '../../core/ui/nav'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { routes, wholeParts } from './routes'
import { showUnavailable } from './screens'

const longestHistory = 100
/** The customer is caught in a loop after more pages than this within a minute, fewer than `fewestPages` of them different. */
const mostPages = 50
const fewestPages = 5

/** Milliseconds for which a page is awaited without a word. */
const patience = 10_000

/** Paths that arrived before the customer record and the site options. */
const waiting: string[] = []
/** The first screens know themselves which data sets they need; all other pages are opened once all are here. */
const firstPages = /^\/?(home|signin|category|subcategory)?(\/|$)/
const ready = (path = waiting.at(-1) ?? ''): boolean =>
  Boolean(vimo.datas.user) && hasOptions() && (firstPages.test(path) || hasDatasets())

onCustomerLeaves(beginWay)

/** Shows the screen of a path; false when it shows already. */
export function hashChanged(path: string): false | undefined {
  if (vimo.stopLoops) return undefined
  if (!ready(path)) {
    if (waiting.push(path) === 1) until(ready, { every: 20, limit: patience }, routeWaiting, waitOn)
    return undefined
  }
  routeWaiting()
  return route(path || '/home')
}

/** The customer hears that something is missing. The page opens all the same once it has come. */
function waitOn(): void {
  showUnavailable()
  until(ready, { every: 100 }, routeWaiting)
}

function routeWaiting(): void {
  for (const path of waiting.splice(0)) route(path || '/home')
}

function route(path: string): false | undefined {
  const { modules } = vimo
  const parts = wholeParts(path)
  const hash = parts.join('/')
  if (hash !== path.replace(/^\//, '')) {
    location.replace(`#!/${hash}`)
    return undefined
  }
  clearTimeout(deferedHashChange._t)
  $('#Pane-Categories').addClass('hidden-xs hidden-sm')
  modules.cart.side?.floating.close()
  arrive()
  if (hasReturned()) modules.branchs.takeBack()
  const told = withoutReader(path)
  if (!isFormersPage()) remember(told)
  const page = parts[0] ?? ''
  if (page !== 'home') modules.sessions.inactivityTimer.set()
  if (document.body.getAttribute('vimo-page-hash') === hash && path !== '/home') {
    vimo.log(`_modules/system.system->hashChanged(); New page : ${told} ALREADY CALLED, STOP`)
    return false
  }
  $('html, body').attr({ 'vimo-page': page, 'vimo-page-hash': hash })
  vimo.log(`_modules/system.system->hashChanged(); New page : ${told}`)
  leaveScreen()
  preparePage(parts)
  const open = Object.hasOwn(routes, page) ? routes[page]! : routes.account!
  if (open(parts) !== false) completed(told)
  return undefined
}

/** A link from an e-mail may name its reader, who is nobody else's business. */
const withoutReader = (path: string): string => path.replace(/[^/]*@.*/, '')

function remember(path: string): void {
  const history = (vimo._pagesHistory ??= [])
  const former = history.at(-1)
  if (former) former.scrolled = scrollY
  history.push({ time: vimo.functions.time.zuluTime(), data: path, millis: vimo.millis() })
  if (history.length > longestHistory) history.shift()
  const minuteAgo = Date.parse(history.at(-1)!.time) - 60_000
  const recent = history.filter(({ time }) => Date.parse(time) > minuteAgo).map(({ data }) => data)
  if (recent.length > mostPages && new Set(recent).size < fewestPages) stopLoop(recent)
}

/** Pages that keep sending the customer to each other: report it and start afresh. */
function stopLoop(paths: string[]): never {
  vimo.stopLoops = true
  vimo.layout.showLoadingOverlay()
  usePart(
    () => import('./loop'),
    ({ tellOfLoop }) => tellOfLoop(paths),
  )
  const host = globalThis as { _loopFct?: () => void }
  if (host._loopFct) host._loopFct = () => {}
  throw new Error('Redirect loop exited')
}

/** What every page needs, whoever draws it. */
function preparePage(parts: string[]): void {
  const { cart, categories, checkout, home } = vimo.modules
  cart.side?.display()
  const hasMenu = vimo.datas.cart.branch && !['home', 'signin'].includes(parts.join('/'))
  if (hasMenu && !$('#Pane-Categories .nav-list').length) categories.load()
  categories.removeBGImage()
  $('.paneCategoriesWrapper .nav-list li, #site-menu .nav-list li').removeClass('active')
  markNav()
  $('#customContentWrapper a[data-id="custom_menu"]').trigger('click')
  checkout.progress.set(parts)
  // Before the checkout has been opened there is nothing to clear, and no file to fetch for it.
  if (!isLate(checkout.checkLastOrder)) checkout.checkLastOrder?.clear()
  if (isOn(vimo.datas.options.design?.homePage?.slider?.enabled) || !isLate(home.slider)) home.slider?.init()
}

function completed(path: string): void {
  vimo.functions.scroller()
  changed()
  const opener = document.activeElement
  setTimeout(() => {
    const datas = { hash: path }
    request('system/hashChanged', datas)
    vimo.msgApi.send({ module: 'system', action: 'hashChanged', datas })
    vimo.mobile.ui.hideStatusBar()
    afterContent(() => vimo.layout.setContentHeight())
    focusContent(opener)
  }, 100)
}

/** Goes to a page after a delay, unless the customer opens another one before. */
export const deferedHashChange = {
  _t: undefined as ReturnType<typeof setTimeout> | undefined,

  set(path: string, delay: number): void {
    const page = path.replace(/^#!\/?/, '')
    clearTimeout(deferedHashChange._t)
    deferedHashChange._t = setTimeout(() => {
      vimo.log(`deferedHashChange redirect to ${page}`)
      location.hash = `#!/${page}`
    }, delay)
  },
}
