import type { Tax } from './rules/money'

/** The configuration that the two configuration scripts, a hosting page or a kiosk shell supply, with what start-up adds. */
export interface Config {
  /** Log threshold: entries below it are neither printed nor kept. */
  logLevel?: number | string
  /** The pages run inside the phone-app shell. */
  mobile: boolean
  serverurl?: string
  issandbox?: boolean
  urlsandbox?: string
  env?: 'prod' | 'dev'
  app: { appName?: string; type?: string; kiosk_ui?: string }
  about: { version: { versionName: string; versionCode: string } }
  cdn: { system?: string; userContent?: string; customerData?: string; medias?: string }
  modules?: { distanceMatrix?: { mode?: string } }
  keys?: { google?: string; stripe?: { live?: string; dev?: string } }
  /** What the client can show, what the merchant speaks, and what the customer prefers. */
  supportedLanguages: { system: string[]; client?: string[]; user?: string[] | null }
  user: { geoip: GeoIp | null }
  /** Telephone number shown when the server bans the customer's network address. */
  supportPhone?: string
  site: {
    id: string
    statsid?: string
    name: string
    type: 'chain' | 'standalone'
    mode: 'restaurant' | 'retail'
    theme: string
    env?: string
    productsPerBatch: number
  }
  /** The kiosk's device id. */
  uuid?: string
  patch?: string | number
  version: string
  assets?: { hashes?: { overridecss?: string } }
  kiosk?: KioskConfig
  /** The high-resolution timer exists. */
  millisAvailable?: boolean
  /** The current language code, such as "fr_CA". */
  language: string
  /** The tax rates per country and region. */
  taxs?: Taxes
  /** Addresses and names that belong to a deployment, not to the design. */
  settings?: Settings
}

/** Deployment settings. The file that reads a setting declares it here. */
export interface Settings {
  /** Host name of the production ordering site: pages from there run in "prod". */
  productionhost?: string
  /** Server address of the phone app when the configuration names none. */
  defaultServer?: string
  /** Address of the maps service's places script; without it no maps script is loaded. */
  mapsScript?: string
  /** The last two lines of the console banner. */
  consoleBanner?: { site: string; signature: string }
}

/** The server's guess of the customer's place. */
export interface GeoIp {
  city?: string
  region?: string
  country?: string
  ll?: [number, number]
}

/** Per country code and province or state code. */
export type Taxes = Record<string, Record<string, Tax[]>>

export interface KioskConfig {
  mode?: string
  modes?: Record<string, { enabled?: string }>
  login?: {
    beforeAll?: boolean | string
    mandatory?: boolean | string
    anonymous?: {
      enabled?: boolean | string
      askInfos?: { enabled?: string; firstname?: { enabled?: string } }
    }
    signup?: { disabled?: string }
  }
  /** Minutes without a touch before the session is reset. */
  inactivityTimer?: number | string
  modules?: {
    checkout?: { clearSessionOnCompleted?: boolean | string; printTicket?: { enabled?: boolean | string } }
    seatings?: { enabled?: string; method?: string; invoiceText?: string; messageClient?: string }
  }
  system?: { battery?: { indicator?: { show?: boolean | string; animate?: boolean | string } } }
}
