import type { Switch } from '../../core/rules/flags'

/** How a merchant has set one of his events at the advertising service that counts by hidden frames. */
export interface FloodlightEvent {
  enabled?: Switch
  /** The advertiser. */
  id?: string
  /** The activity and its group. */
  cat?: string
  type?: string
}

declare module '../../core/records' {
  interface SiteOptions {
    /** The merchant's analytics services. */
    analytics?: {
      google?: {
        /** The property that page views go to. */
        id?: string
        ecommerce?: { enabled?: Switch; events?: Record<string, Switch> }
        tagManager?: { enabled?: Switch; id?: string; events?: Record<string, Switch> }
        adwords?: {
          enabled?: Switch
          purchase?: { id?: string; label?: string }
          /** The conversion goes out by itself too when the tag manager reports the purchase. */
          overrideGTMPurchase?: Switch
        }
        /** By event; the one that ends with "_mobile" counts on phones. */
        dblClick?: { enabled?: Switch; events?: Record<string, FloodlightEvent> }
      }
      facebook?: {
        offsite?: {
          enabled?: Switch
          id?: string
          purchase?: { id?: string }
          events?: Record<string, { enabled?: Switch }>
        }
      }
    }
  }
}

declare module '../../core/config' {
  interface Settings {
    /** Base address of the deployment's own web statistics. */
    statsurl?: string
    /** Under this site of theirs, the views of all merchants are counted. */
    statsglobalid?: number | string
    /** Addresses of the merchants' services that differ from the public ones. */
    analytics?: Partial<typeof import('./services').addresses>
  }
}
