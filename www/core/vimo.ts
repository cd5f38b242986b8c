import type { Config } from './config'

/** The feature modules by key. Each module file adds its own entry. */
export interface Modules {}
/** The data store. The file that owns a record declares it here. */
export interface Datas {}
/** The run-time variables. The file that keeps a variable declares it here. */
export interface Vars {}
/** The groups of helpers. */
export interface Functions {}
/** What arranges the page: insertion, dialogs, panels, the logo, notices. */
export interface Layout {}
/** Hooks of the link, the server clock, the driving browser. */
export interface SystemGroup {}
/** The widgets of the page, and the browser's notices. */
export interface UiGroup {}

/** The members of the root object. A file that hangs something directly on the root declares it here. */
export interface Root {
  cfg: Config
  /** "dev" turns on debug output and takes the catalogue always from the server. */
  env: 'prod' | 'dev'
  /** Base address of the ordering server. */
  serverurl: string
  /** The phone app's version text. */
  version?: string
  vars: Vars
  datas: Datas
  modules: Modules
  functions: Functions
  layout: Layout
  system: SystemGroup
  ui: UiGroup
}

const host = globalThis as typeof globalThis & { vimo?: Root }
const root = (host.vimo ??= {} as Root)
// A hosting page or shell may have put members of its own there.
for (const group of ['vars', 'datas', 'modules', 'functions', 'layout', 'system', 'ui'] as const)
  root[group] ??= {} as never

/** The object on which the whole client hangs; themes, merchants' scripts, host pages and kiosks reach it as a global. */
export const vimo: Root = root

/** The ordering modes in their fixed order. */
export const _modes = ['Delivery', 'Carryout', 'Inhouse', 'Catering'] as const
export type Mode = (typeof _modes)[number]

/** The command queue of the web-analytics service, which empties it once it has loaded. */
const queue = (globalThis as { _gaq?: unknown[] })._gaq ?? []
Object.assign(globalThis, { _modes, _gaq: queue })
