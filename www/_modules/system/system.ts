import { readTexts, takeBranchs } from '../../core/branchs'
import '../../core/time/microtime'
import { afterContent, fetchAfterwards } from '../../core/firstScreen'
import { type Late, later } from '../../core/late'
import { mask } from '../../core/mask'
import type { FrameMessage } from '../../core/parentFrame'
import { fetchPart, runsAtOnce, usePart } from '../../core/parts'
import { isDriven } from '../../core/phantom'
import type { EventMessage, MessageOf } from '../../core/protocol'
import { goBack } from '../../core/redirect'
import { routed } from '../../core/routed'
import { isPhoneApp } from '../../core/state'
import type { Compiled } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { type DeveloperOptions, developper } from './developper'
import { type ErrorReport, errorTracking } from './errorTracking'
import { loadCompleted } from './loading'
import { followOptions, setOptions, systemCfg, updateOption } from './options'
import {
  getAvailableModes,
  getShopMode,
  hideAllPages,
  loadBGImage,
  loadGoogleFonts,
  loadMenuLayout,
  outContent,
} from './page'
import { applyParams, type PageParams, takeParams } from './params'
import './protocol'
import { catchingUp } from './outage'
import { deferedHashChange, hashChanged } from './router'
import { followMenu, showAgain, showUnavailable } from './screens'
import { title } from './title'

const update = runsAtOnce(() => import('./update'))

type Callback = (datas: never) => void

/** Milliseconds for which a callback is kept after its first reply. */
const callbackLife = 60_000

const received = (step: string, more?: object): void =>
  vimo.system.phantom.call({ action: 'status', step, status: 'received', ...more })

const take = routed<'system'>({
  configUpdate({ field, value }) {
    console.log('system GOT CONFIG UPDATE', { field, value })
    updateOption(field, value)
  },
  getSiteInfos(infos) {
    readTexts(infos)
    vimo.datas.siteInfos = infos
  },
  getSiteOptions(options) {
    followOptions(options)
    received('system.getSiteOptions')
  },
  getBranchs(branchs) {
    takeBranchs(branchs)
    const { branch } = vimo.datas.cart
    if (branch && !vimo.datas.branchs[branch]) usePart(catchingUp, ({ leaveLostBranch }) => leaveLostBranch())
    followMenu()
    vimo.modules.cart.reprice()
    vimo.modules.cart.side?.display()
    vimo.modules.cart.side?.selectedBranch()
    afterContent(() => vimo.layout.setLogo('#site-wrapper'))
    received('system.getBranchs', { count: Object.keys(vimo.datas.branchs).length })
  },
  distanceMatrix(_datas, message) {
    vimo.functions.geoLocation.gotDistance(message)
  },
  getLastOrderedProducts({ lastOrderedProducts = [] }) {
    const customer = vimo.datas.user?.id
    usePart(
      () => import('./lastOrdered'),
      ({ showLastOrdered }) => vimo.datas.user?.id === customer && showLastOrdered(lastOrderedProducts),
    )
  },
  // Nobody waits for these answers.
  emailCheck() {},
  saveLogHistory() {},
})

/** Applies the site options, routes the page's addresses to screens and offers what every page needs. */
const system = {
  _datas: { cbacks: {} as Record<number, Callback> },
  /** Compiled templates of the custom header's slots. */
  _tpls: {} as Record<string, Compiled>,

  routeEvent(message: MessageOf<'system'>): void {
    const { cbacks } = system._datas
    const id = Number(message.cback)
    const callback = cbacks[id]
    if (!callback) return take(message)
    callback(message.datas as never)
    setTimeout(() => delete cbacks[id], callbackLife)
  },

  /** Takes the messages of the page that frames this one. */
  routeMsg(message: FrameMessage): void {
    if (message.action === 'setParams') takeParams((message.datas ?? {}) as PageParams)
    else console.warn('Unrouted system parent frame msg', mask(message))
  },

  /** Sends a request for a merchant's script; the reply goes to the callback. */
  emit({ action, datas, cback }: { action: string; datas?: unknown; cback?: Callback }): void {
    const message: EventMessage = { module: 'system', action, datas: structuredClone(datas) }
    if (cback) {
      const id = vimo.microtime()
      system._datas.cbacks[id] = cback
      message.cback = id
    }
    vimo._emit(message)
  },

  setOptions,
  loadCompleted,
  systemCfg,
  applyParams,

  hashChanged,
  /** The router listens to the page's address. */
  hashChanged_bound: undefined as 1 | undefined,
  deferedHashChange,
  showAgain,
  showUnavailable,
  /** Runs once, when the page that opens next has been drawn. */
  onHashChangeDomReady: null as (() => void) | null,
  hashChangedDomReady(): void {
    const run = system.onHashChangeDomReady
    system.onHashChangeDomReady = null
    run?.()
  },
  goBack,

  outContent,
  hideAllPages,
  loadMenuLayout,
  getAvailableModes,
  getShopMode,
  loadBGImage,
  fonts: { google: { load: loadGoogleFonts } },

  title,
  /** A phone app looks for a newer version of itself first: its start waits for that. */
  checkForUpdate(): void {
    const goOn = (): void => {
      vimo.vars.pendingUpdate = false
      vimo._loadAssets()
    }
    if (!isPhoneApp() || isDriven()) return vimo._loadAssets()
    vimo.vars.pendingUpdate = true
    fetchPart(update).then(({ offerUpdate }) => offerUpdate() || goOn(), goOn)
  },
  developper,
  errorTracking,
  sendErrorTrackingEvent: (report: ErrorReport): void => errorTracking.sendEvent(report),
}

/** The pages that hardly anybody opens. */
const pages = (): Promise<unknown> => import('./pages')
vimo.modules.system = later(system, { changelog: pages, refundPolicy: pages, termsOfUseLoad: pages })

// What brings the page up to date after an outage, when little may be fetched.
fetchAfterwards(catchingUp)

interface PageHistoryEntry {
  time: string
  /** The path, such as "/category/featured". */
  data: string
  millis: number | false
  /** How far it was scrolled when the customer left it. */
  scrolled?: number
}

declare module '../../core/vimo' {
  /** Pages that join when they are first opened. */
  interface SystemModules {
    changelog(parts: string[]): void
    termsOfUseLoad(parts?: string[]): void
    refundPolicy(): void
  }
  interface Modules {
    system: typeof system & Late<SystemModules>
  }
  interface Root {
    /** The last 100 pages, oldest first. */
    _pagesHistory?: PageHistoryEntry[]
    /** Set once the customer was caught between pages that send him to each other. */
    stopLoops?: boolean
    devOpts?: DeveloperOptions
  }
  interface Vars {
    /** An update notice waits for the customer. */
    pendingUpdate?: boolean
  }
}
