import type { SiteOptions } from '../../core/records'
import type { Compiled } from '../../core/templates'
import { type Mode, vimo } from '../../core/vimo'
import './protocol'
import './records'
import type { Message, Request } from './messages'
import type { PageParams } from './params'

/** Applies the site options, routes the page's addresses to screens and offers what every page needs. */
export interface SystemModule {
  _datas: { cbacks: Record<number, (datas: never) => void> }
  /** Compiled templates of the custom header's slots. */
  _tpls: Record<string, Compiled>

  /** Takes the server's messages of this module. */
  routeEvent(message: Message): void
  /** Takes the messages of the page that frames this one. */
  routeMsg(message: { module: string; action: string; datas?: unknown }): void
  emit(request: Request): void

  /** Applies the site options, once per page life. */
  setOptions(options: SiteOptions): void
  /** Ends the start: waits for what is still on its way, binds the router and shows the first page. */
  loadCompleted(): void
  /** Where the scripts that adapt the templates lie. */
  systemCfg: { getThemeUrl(options: SiteOptions): string | false; getTemplateUrl(): string }
  /**
   * Applies the parameters of the page's address or of the framing page to the cart and the language.
   * True when they name a category or a product: the whole page is then loading anew.
   */
  applyParams(params: PageParams | undefined): boolean

  /** Shows the screen of a path such as "/home"; false when the page is already the one that shows. */
  hashChanged(path: string): false | undefined
  hashChanged_bound?: 1
  /** Goes to a page after a delay, unless the customer opens another one before. */
  deferedHashChange: { _t?: ReturnType<typeof setTimeout>; set(path: string, delay: number): void }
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

  title: {
    /** Takes markup; its parts are separated by " - ". */
    set(title: string): void
    setDocTitle(): void
  }
  changelog(parts: string[]): void
  checkForUpdate(): void
  termsOfUseLoad(parts?: string[]): void
  developper: Developper
}

export interface BackgroundImage {
  id?: string
  opacity?: number | string
  mimetype?: string
  size?: string
}

/** Switches with which developers and the merchant's staff bypass the catalogue's caches. */
export interface Developper {
  _overrides: DeveloperOptions
  _init(): void
  setDevWarnBar(): void
  showModal(): void
}
export interface DeveloperOptions {
  products?: Record<string, '0' | '1'>
  categories?: Record<string, '0' | '1'>
}

export interface PageHistoryEntry {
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

vimo.modules.system = {} as SystemModule
