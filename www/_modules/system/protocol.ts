import type { Distance } from '../../core/functions/geolocation'
import type { Screenshot } from '../../core/functions/screenshot'
import type { BranchRecord, CartItem, SiteInfos, SiteOptions } from '../../core/records'
import type { Flag } from '../../core/rules/flags'
import type { RefillPackage } from '../loyalty/protocol'

/** A version of the phone app that the merchant has published for one platform. */
export interface AppPlatform {
  status?: { version?: string; mandatory?: string | string[] | Record<string, string> }
  url?: string
}

declare module '../../core/records' {
  /** A text per language code. */
  interface ByLanguage {
    [language: string]: string | undefined
  }
  interface ImageInfos {
    id?: string
    mimetype?: string
    /** Full size in pixels, such as "800x600". */
    size?: string
  }
  interface BackgroundImage extends ImageInfos {
    /** Percentage. */
    opacity?: number | string
  }
  /** What the server says of the merchant. */
  interface SiteInfos {
    name?: string
    phone?: string
  }
  /** The groups are interfaces, so that each reader can add the options that it owns. */
  interface SiteOptions {
    design?: DesignOptions
    /** Image id of the site's logo, or "none". */
    logo?: string
    logoInfos?: ImageInfos
    menu?: MenuOptions
    payment?: PaymentOptions
    prepay?: PrepayOptions
    loyalty?: LoyaltyOptions
    legal?: LegalOptions
    /** "true" where the merchant has an app of his own. */
    mobileApps?: { enabled?: unknown; platforms?: Record<string, AppPlatform> }
  }
  interface DesignOptions {
    theme?: string
    /** Route of the merchant's own start page, or "customURI". */
    homeLink?: string
    /** The route where `homeLink` says "customURI". */
    homeLinkURI?: string
    products?: DesignProductsOptions
    /** The page's background. */
    background?: BackgroundImage
  }
  interface DesignProductsOptions {
    layoutMode?: string
  }
  interface MenuOptions {
    customize?: { extras?: { moonboys?: { alwaysEnabled?: Flag } } }
    /** Image id of the picture for products without one. */
    noimageuse?: string
  }
  interface PaymentOptions {
    /** The wallet's button; `env` is "live" or where it is tried out, and there is a client id for each. */
    paypal?: { enabled?: Flag; env?: string; api?: { clientid?: Record<string, string> } }
    /** The window in which cards are typed at their gateway. */
    stripe?: { enabled?: Flag; testMode?: Flag }
  }
  interface PrepayOptions {
    enabled?: Flag
    options?: PrepaySettings
    /** The customer's own balance, as last heard. */
    userBalance?: number
  }
  interface PrepaySettings {
    /** Each brings its `value`. */
    refillPackages?: (RefillPackage & { value: number | string })[]
  }
  interface LoyaltyOptions {
    enabled?: Flag
    mandatory?: Flag
    cards?: Record<string, { enabled?: Flag } | undefined>
    /** Amounts are points, which nobody taxes. Customers buy them in packages. */
    usePoints?: { enabled?: Flag; refillPackages?: RefillPackage[] }
  }
  interface LegalOptions {
    policies?: { refund?: ByLanguage; delivery?: ByLanguage }
    footer?: { custom?: string | ByLanguage }
  }
}

declare module '../../core/vimo' {
  interface Datas {
    siteInfos?: SiteInfos
    /** By row number. */
    lastOrderedProducts?: Record<number, CartItem>
  }
}

declare module '../../core/protocol' {
  interface FromServer {
    /** One value of the site options, at its dotted path. */
    'system/configUpdate': { field: string; value: unknown }
    'system/getSiteInfos': SiteInfos
    'system/getSiteOptions': SiteOptions
    'system/getBranchs': Record<string, BranchRecord>
    'system/emailCheck': unknown
    'system/saveLogHistory': unknown
    'system/distanceMatrix': { requestID: string; results?: Distance[] | Record<string, Distance> }
    'system/getLastOrderedProducts': { lastOrderedProducts: CartItem[] }
  }
  interface Requests {
    /** The page that the customer has opened, such as "/home". */
    'system/hashChanged': { datas: { hash: string }; reply: undefined }
    'system/errorTracking/trackError': { datas: object; reply: undefined }
    /** The picture of an error: its `id` is the event's. */
    'system/errorTracking/sendScreenshot': { datas: Screenshot & { id: string }; reply: undefined }
    /** Road distances. A destination without coordinates is a branch's id. Answered by a message of its own. */
    'system/distanceMatrix': {
      datas: {
        requestID: string
        origin: { lat: number; lng: number }
        destinations: (string | { id: string; lat: number; lng: number })[]
      }
    }
  }
}
