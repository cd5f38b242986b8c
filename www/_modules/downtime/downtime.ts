import { vimo } from '../../core/vimo'

export const downtime = {
  routeEvent(_message: unknown): void {},
  /** Tells whether a downtime is in progress, and shows it. */
  check(): boolean {
    return false
  },
}

vimo.modules.downtime = downtime

declare module '../../core/vimo' {
  interface Modules {
    downtime: typeof downtime
  }
}
