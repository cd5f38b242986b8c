// The root object as the unit tests find it: a site with nobody on it, whose log, notices and link keep silent.
import { afterAll, vi } from 'vitest'
import type { Config } from './config'
import { emptyCart } from './state'
import { openStore } from './storage'
import { vimo } from './vimo'

/** What a test says of its site: any part of the root object, as far as the test needs it. */
interface Site {
  cfg?: object
  datas?: object
  functions?: object
  modules?: object
  [member: string]: unknown
}

vimo.cfg ??= {} as Config

/** Begins a test on a site of its own. What it says counts; all else is empty. */
export function openSite({ cfg, datas, functions, modules, ...members }: Site = {}): void {
  const site = { id: 'demo', mode: 'restaurant' }
  const supportedLanguages = { system: [] }
  Object.assign(vimo, {
    cfg: { app: {}, cdn: {}, language: 'en_CA', mobile: false, site, supportedLanguages, ...cfg },
    env: 'prod',
    vars: {},
    log: vi.fn(),
    toastr: vi.fn(),
    msgApi: { send: vi.fn() },
    // What a module saves some seconds later may outlive its test.
    storage: openStore('test'),
    _emit: vi.fn(),
    ...members,
  })
  vimo.datas = {
    branchs: {},
    cart: emptyCart(),
    categories: {},
    options: {},
    products: {},
    user: {},
    ...datas,
  } as typeof vimo.datas
  vimo.functions.btnsCheck ??= vi.fn() as never
  Object.assign(vimo.functions, functions)
  Object.assign(vimo.modules, modules)
}

/** Waits for what a real server sends: on a busy machine it may take long. */
export const comes = (look: () => void): Promise<void> => vi.waitFor(look, 15_000)

// What a page does a moment later, such as the end of a dialog's motion, would find none after the last test.
const { clearTimeout: end, setTimeout: begin } = globalThis
const timers = new Set<ReturnType<typeof begin>>()
globalThis.setTimeout = Object.assign((...given: Parameters<typeof begin>) => {
  const timer = begin(...given)
  timers.add(timer)
  return timer
}, begin)
afterAll(() => {
  for (const timer of timers) end(timer)
  globalThis.setTimeout = (() => 0) as never
})
