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

/** A browser drives the pages: they start nothing by themselves. */
export const isDriven = (): boolean => typeof (globalThis as Driver).callPhantom === 'function'

export const phantom = {
  call(report: Report): void {
    ;(globalThis as Driver).callPhantom?.(report)
  },
  log(data: unknown): void {
    phantom.call({ action: 'log', data })
  },
}

vimo.system.phantom = phantom

declare module './vimo' {
  interface SystemGroup {
    phantom: typeof phantom
  }
}
