import type { CartItem } from '../../core/records'
import { vimo } from '../../core/vimo'
import type { ProductView } from '../products/view'

interface Tracker {
  addMetadata(key: string, value: unknown): void
  removeMetadata(key: string): void
}
const tracker = (): Tracker | undefined => (globalThis as { trackJs?: Tracker }).trackJs

/** Reports to the analytics services. */
const stats = {
  trackJS: {
    /** Pairs that go with every error that the error-tracking service records. */
    metadata: {
      add: (key: string, value: unknown): void => tracker()?.addMetadata(key, value),
      remove: (key: string): void => tracker()?.removeMetadata(key),
    },
  },
}

vimo.stats = stats
vimo.modules.stats = stats

declare module '../../core/vimo' {
  /** What joins with the services themselves. */
  interface StatsModules {
    _init?(): void
    track?: {
      page(): void
      /** An order has gone through. */
      order?(id: string): void
      /** Something else that a merchant may want to hear of. */
      event?(entry: { event: string; [field: string]: unknown }): void
      account: { signin(id?: string): void; signout(): void }
      checkout?: { page(): void }
      /** Somebody has opened an account. */
      signup?(): void
      /** The products of a list that have come before the customer's eyes, the first at `start`. */
      products?(category: string, views: ProductView[], start: number): void
      category?(id: string): void
      product?: {
        /** A customer looks at a product, on a page of its own or in another place. */
        view?(id: string, source: 'modal' | 'page' | 'builder' | 'categoryPage'): void
        /** Lines of the cart, each with the quantity that came or went. */
        cart: { add(line: CartItem): void; remove(line: CartItem): void }
      }
    }
  }
  interface Root {
    stats: typeof stats & StatsModules
  }
  interface Modules {
    stats: typeof stats & StatsModules
  }
}
