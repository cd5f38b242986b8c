import type { CustomerRecord } from '../../core/records'

/** A time during which the merchant takes no orders online. */
export interface Downtime {
  date_start: string
  date_end: string
  type: string
  /** The merchant's own words, per language code. */
  locales?: Record<string, { description?: string }>
}

declare module '../../core/protocol' {
  interface FromServer {
    'downtime/getDowntimes': Downtime[] | Record<string, Downtime> | null
    'downtime/signinMaintOverride': { result: string; user?: CustomerRecord }
  }
  interface Requests {
    'signin/signinMaintOverride': { datas: { email: string; password: string }; reply: undefined }
  }
}

declare module '../../core/records' {
  interface SiteOptions {
    downtimes?: Downtime[] | Record<string, Downtime>
  }
}
