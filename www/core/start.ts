import { ownStyles } from './ahead'
import { readBranchs, readTexts, restoreBranchs } from './branchs'
import { changed } from './changed'
import { $ } from './dom'
import { afterContent, firstScreenBegins, freeLine, isFirstScreen } from './firstScreen'
import { hearPhone } from './functions/language/choice'
import { guestSession } from './guestSession'
import { mend } from './mend'
import { merge } from './merge'
import { phoneShell } from './mobile/shell'
import { isFramedByStranger } from './parentFrame'
import { fetchPart } from './parts'
import { isDriven } from './phantom'
import { isOn } from './rules/flags'
import { loadScript } from './scripts'
import { showMessages } from './socket/control'
import { deviceInfos, emptyCart, enabledModes, hasOptions, isFilled, isKiosk, restoreCart, storeKey } from './state'
import { openStore } from './storage'
import { closeDialogs } from './ui/back'
import { play } from './ui/motion'
import { type Datas, vimo } from './vimo'
import { pause, until } from './wait'

interface InitOptions {
  /** Called with the parent frame's interface once the message channel is ready. */
  onMsgApiReady?: (main: unknown) => void
}

/** What a hosting web page may have put beside the configuration. */
const page = globalThis as typeof globalThis & {
  cfg: typeof vimo.cfg
  locales?: unknown
  _options?: typeof vimo.datas.options
  _branchs?: typeof vimo.datas.branchs
  _onDeviceReady: () => void
}
const report = (step: string): void => vimo.system.phantom.call({ action: 'status', step })

/** Milliseconds after which the splash screen says that the start takes its time. */
const patience = 10_000
let ready = false
let readyFallback: ReturnType<typeof setTimeout> | undefined

/** The start script: runs once the page has its configuration and the system script. */
function startPage(): void {
  firstScreenBegins()
  vimo.cfg = page.cfg
  readTexts(vimo.cfg.site)
  // What a hosting page may leave out.
  vimo.cfg.user ??= { geoip: null }
  const languages = vimo.cfg.supportedLanguages
  if (!languages?.system?.length) vimo.cfg.supportedLanguages = { ...languages, system: ['fr_CA', 'en_CA'] }
  page._onDeviceReady = onDeviceReady
  setTimeout(showTexts, 10)
  if (isFramedByStranger()) {
    $('#splashScreen').addClass('framed').find('.openShop').attr('href', location.href)
  } else if (!isDriven()) {
    vimo._loadAssets()
    readyFallback = setTimeout(onDeviceReady, 1000)
    if (phoneShell()) document.addEventListener('shellready', onDeviceReady)
    else onDeviceReady()
  }
  setTimeout(() => $('#splashScreen .slowStart').toggle(!vimo.vars.pendingUpdate), patience)
  $('.copyRight .year').text(new Date().getFullYear())
}

/** The table of texts comes before this script. One that got lost on the way is asked for until it is there. */
async function showTexts(): Promise<void> {
  const isHere = Boolean(page.locales)
  while (!page.locales && !(await loadScript('./system/locales.js'))) await pause(1000)
  // The splash screen has texts for a start that takes its time. All others come with the first screen.
  if (isHere) await pause(500)
  if (!isHere || isFirstScreen()) vimo.functions.language.parseLocales()
}

/** The start entry: on the web at once, in the phone app when the shell is ready, or after a second without a word. */
function onDeviceReady(): void {
  if (ready) return hearShell()
  ready = true
  clearTimeout(readyFallback)
  document.addEventListener('backbutton', closeDialogs)
  _init()
  loadCss()
  const { theme } = vimo.cfg.site
  if (theme !== 'default-default') void loadScript(`./themes/theme-${theme}.min.js`)
}

/** A shell that was slower than the start knows its device, the network and the phone's language only now. */
function hearShell(): void {
  vimo.vars.device ||= phoneShell()?.device ?? false
  vimo._socket.network.check()
  hearPhone()
}

/** The first stage: builds the state of the page and starts what runs in the background. */
function _init(options: InitOptions = {}): void {
  if (vimo._initCalled) return console.log('init already called')
  vimo._initCalled = true
  const { cfg, functions } = vimo
  vimo.env = environment()
  vimo.storage = openStore(`vimo-${cfg.site.id}`)
  const language = isKiosk() ? null : vimo.storage.getItem(storeKey('language'))
  functions.language.defaultLang(language ? [language] : undefined)
  cfg.millisAvailable = typeof performance?.now === 'function'
  cfg.site.theme ||= 'default-default'
  cfg.site.productsPerBatch ||= 6
  vimo.socketStatus = 'Disconnected'
  vimo.socket = null
  fillVars()
  if (cfg.mobile) startPhone()
  fillDatas()
  vimo.modules.promos._init()
  if (cfg.mobile) {
    cfg.version = vimo.version = cfg.about.version.versionName
    vimo.serverurl = (cfg.issandbox ? cfg.urlsandbox : cfg.serverurl) || cfg.settings?.defaultServer || ''
    $('#splashScreen .version').text(`${cfg.version} Mobile`)
  } else {
    vimo.serverurl = location.origin
    $('#splashScreen .version').text(cfg.version ?? '')
    if (cfg.site.mode === 'retail') $('body').addClass('isRetail')
  }
  markDocument()
  functions.ErrorTracker.init({ onError: vimo._sendErrorTrackingInfos })
  if (cfg.mobile) vimo._socket.network.init({ onChange: () => isKiosk() && vimo.apps?.kiosk?.status?.send() })
  // A timer of its own opens the link, whatever may go wrong on the page.
  const delay = cfg.mobile ? 50 : 10
  setTimeout(_start, delay)
  setTimeout(() => vimo._socket.connect(), delay)
  vimo.startMsgApi(options.onMsgApiReady)
  vimo.battery.init()
  report('init')
  afterContent(() => functions.geoLocation.getPosition())
  vimo.modules.system.developper._init()
}

function environment(): 'prod' | 'dev' {
  const { cfg } = vimo
  if (cfg.env) return cfg.env
  const production = cfg.mobile ? !cfg.issandbox : location.hostname === cfg.settings?.productionhost
  return production ? 'prod' : 'dev'
}

function fillVars(): void {
  const { cfg, functions, storage, vars } = vimo
  const timeLoaded = functions.time.getDOMLoaded() || Date.now()
  merge(vars, {
    namespace: 'web',
    _lastSocketLoss: null,
    socketCheckTimer: null,
    modes: [],
    sessionID: isKiosk() ? null : (guestSession(cfg.site.id) ?? storage.getItem(storeKey('sessionid'))),
    user: null,
    timers: {},
    timeLoaded,
    sessionStarted: timeLoaded,
    UIlatestChanges: 0,
    svrPID: null,
    taxs: vars.taxs ?? null,
    device: false,
    svgSupport: 'SVG',
    title: '',
    userAgent: null,
    adBlockEnabled: false,
  })
  if (!cfg.mobile) vars._scrolling = false
  vars.device = phoneShell()?.device ?? false
}

/** Who the browser says it is. */
async function readUserAgent(): Promise<void> {
  try {
    const { default: bowser } = await fetchPart(() => import('bowser'))
    const { browser, engine, os, platform } = bowser.parse(navigator.userAgent)
    vimo.vars.userAgent = { browser, engine, os, device: platform }
  } catch {
    vimo.vars.userAgent = null
  }
}

function startPhone(): void {
  const { vars } = vimo
  const change = (status: 'on' | 'paused') => () => {
    vars.appStatus = status
    vars.appStatusTime = Date.now()
  }
  change('on')()
  document.addEventListener('pause', change('paused'))
  document.addEventListener('resume', change('on'))
  readUserAgent().then(() => {
    const system = vars.userAgent?.os.name?.toLowerCase()
    if (system) $('html').addClass(`vimoMobile_${system === 'linux' ? 'android' : system}`)
  })
  vimo.functions.geoLocation.getPosition()
}

function fillDatas(): void {
  const { cfg, datas, storage } = vimo
  vimo.defaultcart = emptyCart()
  const stored = isKiosk() ? null : storage.getItem(storeKey('cart'))
  const { cart, guest } = restoreCart(stored, vimo.defaultcart)
  cart.deviceInfos = deviceInfos()
  if (cfg.site.type === 'standalone') cart.branch = cfg.site.id
  merge(datas, {
    _cartLastSavedHash: null,
    sendingOrderClearTimer: null,
    messages: {},
    pageAfterSignin: null,
    branchs: {},
    divisions_index: {},
    categories: {},
    products: {},
    options: {},
    tpls: { base: '', downtime: {} },
    erroredImages: [],
    user: null,
  } satisfies Partial<Datas>)
  datas.cart = cart
  datas.branchs = restoreBranchs(cart)
  if (!isKiosk() && guestSession(cfg.site.id)) cart.guest = true
  else if (guest || isKiosk()) forgetSession()
}

/**
 * A guest's session ends with the page, as any does on a kiosk; the stored cart must not end the next one too. From another tab, a
 * guest may have written his order beside the session of a customer.
 */
function forgetSession(): void {
  const { functions, modules, storage, vars } = vimo
  if (!vars.sessionID || vars.sessionID !== storage.getItem(storeKey('account.sessionid'))) {
    vars.sessionID = null
    storage.removeItem(storeKey('sessionid'))
    functions.cookies.erase('sessionID')
  }
  modules.cart.saveNow()
}

function markDocument(): void {
  const root = $('html').attr('vimo-cart-empty', 'true')
  if (!isKiosk()) return
  root.attr({ 'vimo-app-type': 'kiosk', 'vimo-app-mode': vimo.cfg.kiosk?.mode ?? 'default' })
  if (isOn(vimo.cfg.kiosk?.login?.signup?.disabled)) root.attr('vimo-app-option-signupDisabled', 'true')
}

/** The second stage: waits for the site options, then applies what the address says and opens the page. */
function _start(): void {
  const { cfg, datas, functions, layout, modules, vars } = vimo
  if (isFilled(page._options)) modules.system.setOptions(mend(page._options!, 3))
  if (!hasOptions()) {
    setTimeout(_start, 20)
    return
  }
  // Those of the server are newer than the page.
  if (isFilled(page._branchs) && !isFilled(datas.branchs)) datas.branchs = readBranchs(mend(page._branchs, 3))
  if (cfg.mobile && cfg.site.id) vimo.mobile.pushNotifications.start()
  vars.modes = enabledModes()
  if (vars.urlParams && modules.system.applyParams(vars.urlParams)) return
  if (isFilled(datas.messages)) showMessages()
  if (cfg.site.mode === 'retail') startRetail()
  // The bar slides in over the page, which comes first.
  afterContent(() => {
    layout.nav._do()
    functions.language.parseLocales()
    void play($('#mainNav').css('display', 'block'), [{ transform: 'translateY(-100%)' }, {}], 600)
  })
  modules.stats._init()
  if (cfg.mobile) $('body').addClass('mobile_user')
  else void freeLine().then(readUserAgent)
  if ($('body').hasClass('modal-open')) $('html').css('overflow-y', 'hidden')
  modules.downtime.check()
  afterContent(() => layout.setContentHeight())
  changed()
}

/** A shop delivers, and one with a single branch needs no choice of it. The branches come just after the options. */
function startRetail(): void {
  const { datas } = vimo
  datas.cart.mode = 'Delivery'
  vimo.log('I', 'Mode forced to Delivery because we are retail.')
  until(
    () => isFilled(datas.branchs),
    { every: 20, limit: 10_000 },
    () => {
      const [only, ...others] = Object.keys(datas.branchs)
      if (!only || others.length) return
      // The start screen may have been first, and have chosen them already.
      Object.assign(datas.cart, { branch: only, mode: vimo.modules.system.getShopMode(only) })
      vimo.log('I', `Branch auto-selected to ${only}`)
      vimo.log('I', datas.branchs[only])
      changed()
    },
  )
}

/** Adds the merchant's own style sheet, once. */
function loadCss(): void {
  const known = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')].some(
    ({ href }) => href.includes('override.css') || href.includes(`custom/css/${vimo.cfg.site.id}.min.css`),
  )
  if (known) return
  const link = document.createElement('link')
  link.rel = 'stylesheet'
  link.href = ownStyles(vimo.cfg)
  document.head.append(link)
}

Object.assign(vimo, { _init, _start, loadCss })
startPage()

declare module './vimo' {
  interface Root {
    _init: typeof _init
    _start: typeof _start
    _initCalled?: boolean
    loadCss: typeof loadCss
    /** What the kiosk host installs. */
    apps?: { kiosk?: { status?: { send: () => void } } }
  }
  interface Vars {
    userAgent: {
      browser: { name?: string; version?: string }
      engine: { name?: string; version?: string }
      os: { name?: string; version?: string }
      device: { type?: string; vendor?: string; model?: string }
    } | null
  }
}
