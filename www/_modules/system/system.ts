import { changed } from '../../core/changed'
import '../../core/time/microtime'
import { later } from '../../core/late'
import { mask } from '../../core/mask'
import type { FrameMessage } from '../../core/parentFrame'
import { usePart } from '../../core/parts'
import type { EventMessage, MessageOf } from '../../core/protocol'
import type { BackgroundImage, SiteOptions } from '../../core/records'
import type { Compiled } from '../../core/templates'
import { type Mode, vimo } from '../../core/vimo'
import { type DeveloperOptions, developper } from './developper'
import { type ErrorReport, type ErrorTracking, errorTracking } from './errorTracking'
import { loadCompleted } from './loading'
import { setOptions, systemCfg, updateOption } from './options'
import { getAvailableModes, hideAllPages, loadBGImage, loadGoogleFonts, loadMenuLayout, outContent } from './page'
import { applyParams, type PageParams } from './params'
import './protocol'
import { deferedHashChange, hashChanged } from './router'
import { title } from './title'
import { checkForUpdate } from './update'

type Message = MessageOf<'system'>
/** A request of this module; the reply goes to the callback. */
interface Request {
  action: string
  datas?: EventMessage['datas']
  cback?: (datas: never) => void
}

/** Applies the site options, routes the page's addresses to screens and offers what every page needs. */
export interface SystemModule {
  _datas: { cbacks: Record<number, (datas: never) => void> }
  /** Compiled templates of the custom header's slots. */
  _tpls: Record<string, Compiled>

  /** Takes the server's messages of this module. */
  routeEvent(message: Message): void
  /** Takes the messages of the page that frames this one. */
  routeMsg(message: FrameMessage): void
  emit(request: Request): void

  /** Applies the site options, once per page life. */
  setOptions(options: SiteOptions): void
  /** Ends the start: waits for what is still on its way, binds the router and shows the first page. */
  loadCompleted(): void
  /** Where the scripts that adapt the templates lie. */
  systemCfg: typeof systemCfg
  /**
   * Applies the parameters of the page's address or of the framing page to the cart and the language.
   * True when they name a category or a product: the whole page is then loading anew.
   */
  applyParams(params: PageParams | undefined): boolean

  /** Shows the screen of a path such as "/home"; false when the page is already the one that shows. */
  hashChanged(path: string): false | undefined
  hashChanged_bound?: 1
  /** Goes to a page after a delay, unless the customer opens another one before. */
  deferedHashChange: typeof deferedHashChange
  /** Runs once, when the page that opens next has been drawn. */
  onHashChangeDomReady: (() => void) | null
  hashChangedDomReady(): void
  goBack(): void

  /** Replaces the content of the main column. */
  outContent(html: string): void
  hideAllPages(): void
  /** Shows the side cart and the categories of the chosen branch. */
  loadMenuLayout(category?: string): void
  /** The ordering modes that the branches, or one branch, offer here. */
  getAvailableModes(filter?: { branch?: string | null }): { mode: Mode }[]
  loadBGImage(request: { bg: BackgroundImage; elem: JQuery | Element; cback?: () => void }): void
  fonts: { google: { load(families: string | string[]): void } }

  title: typeof title
  checkForUpdate(): void
  errorTracking: ErrorTracking
  sendErrorTrackingEvent(report: ErrorReport): void
  changelog(parts: string[]): Promise<void>
  termsOfUseLoad(parts?: string[]): Promise<void>
  refundPolicy(): void
  developper: typeof developper
}

interface PageHistoryEntry {
  time: string
  /** The path, such as "/category/featured". */
  data: string
  millis: number | false
}

declare module '../../core/vimo' {
  interface Modules {
    system: SystemModule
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

const callbackLife = 60_000

function emit({ action, datas, cback }: Request): void {
  const message: EventMessage = { module: 'system', action, datas: structuredClone(datas) }
  if (cback) {
    const id = vimo.microtime()
    system._datas.cbacks[id] = cback
    message.cback = id
  }
  vimo._emit(message)
}

function routeEvent(message: Message): void {
  const { cbacks } = system._datas
  const callback = message.cback === undefined ? undefined : cbacks[Number(message.cback)]
  if (callback) {
    callback(message.datas as never)
    setTimeout(() => delete cbacks[Number(message.cback)], callbackLife)
    return
  }
  const { datas, layout, modules } = vimo
  const customer = datas.user?.id
  const received = (step: string, more?: object): void =>
    vimo.system.phantom.call({ action: 'status', step, status: 'received', ...more })
  switch (message.action) {
    case 'configUpdate':
      console.log('system GOT CONFIG UPDATE', message.datas)
      updateOption(message.datas.field, message.datas.value)
      break
    case 'getSiteInfos':
      datas.siteInfos = message.datas
      break
    case 'getSiteOptions':
      modules.system.setOptions(message.datas)
      received('system.getSiteOptions')
      break
    case 'getBranchs':
      datas.branchs = message.datas ?? {}
      changed()
      modules.cart.side?.selectedBranch()
      layout.setLogo('#site-wrapper')
      received('system.getBranchs', { count: Object.keys(datas.branchs).length })
      break
    case 'distanceMatrix':
      vimo.functions.geoLocation.gotDistance(message)
      break
    case 'getLastOrderedProducts':
      usePart(
        () => import('./lastOrdered'),
        ({ showLastOrdered }) => datas.user?.id === customer && showLastOrdered(message.datas.lastOrderedProducts),
      )
  }
}

function routeMsg(message: FrameMessage): void {
  if (message.action === 'setParams') vimo.modules.system.applyParams(message.datas as PageParams)
  else console.warn('Unrouted system parent frame msg', mask(message))
}

const system: Omit<SystemModule, 'changelog' | 'termsOfUseLoad' | 'refundPolicy'> = {
  _datas: { cbacks: {} },
  _tpls: {},
  emit,
  routeEvent,
  routeMsg,

  setOptions,
  loadCompleted,
  systemCfg,
  applyParams,

  hashChanged,
  deferedHashChange,
  onHashChangeDomReady: null,
  hashChangedDomReady() {
    const run = system.onHashChangeDomReady
    system.onHashChangeDomReady = null
    run?.()
  },
  goBack: () => history.back(),

  outContent,
  hideAllPages,
  loadMenuLayout,
  getAvailableModes,
  loadBGImage,
  fonts: { google: { load: loadGoogleFonts } },

  title,
  checkForUpdate,
  developper,
  errorTracking,
  sendErrorTrackingEvent: (report) => errorTracking.sendEvent(report),
}

const legal = (): Promise<unknown> => import('./legal')
vimo.modules.system = later(system, {
  changelog: () => import('./changelog'),
  termsOfUseLoad: legal,
  refundPolicy: legal,
})
