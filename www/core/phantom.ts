import { usePart } from './parts'
import { vimo } from './vimo'

/** What a browser that drives the pages to take pictures of them is told. */
export interface Report {
  action: 'status' | 'screenshot' | 'log' | 'products'
  step?: string
  status?: string
  debug?: unknown
  datas?: unknown
  data?: unknown
  count?: number
  category?: string
  branch?: string | null
}

type Driver = { callPhantom?: (report: Report) => void }
type Steps = typeof import('./phantom/steps')

/** A browser drives the pages: they start nothing by themselves. */
export const isDriven = (): boolean => typeof (globalThis as Driver).callPhantom === 'function'

/** The hook of a browser that drives the pages; without one, nothing happens. */
export interface Phantom {
  call(report: Report): void
  log(data: unknown): void
  /** Asks for a picture of the page of this name once it has settled. */
  sendCapture(page: string): void
  changeLang(language: string): void
  /** Brings the page back to where a newcomer starts. */
  clearCart(): void
  goTo: Record<'home' | 'featured_products' | 'open_Menu' | 'open_BranchInfos', () => void>
}

/** Only a driving browser needs the code of the steps. */
const step = (run: (steps: Steps) => void): void => {
  if (isDriven()) usePart(() => import('./phantom/steps'), run)
}

export const phantom: Phantom = {
  call: (report) => (globalThis as Driver).callPhantom?.(report),
  log: (data) => phantom.call({ action: 'log', data }),
  sendCapture: (page) => step((steps) => steps.sendCapture(page)),
  changeLang: (language) => step((steps) => steps.changeLang(language)),
  clearCart: () => step((steps) => steps.clearCart()),
  goTo: {
    home: () => step((steps) => steps.home()),
    featured_products: () => step((steps) => steps.featuredProducts()),
    open_Menu: () => step((steps) => steps.openMenu()),
    open_BranchInfos: () => step((steps) => steps.openBranchInfos()),
  },
}

if (isDriven()) setTimeout(phantom.call, 5000, { action: 'screenshot', step: 'splashscreen' } satisfies Report)

vimo.system.phantom = phantom

declare module './vimo' {
  interface SystemGroup {
    phantom: Phantom
  }
}
