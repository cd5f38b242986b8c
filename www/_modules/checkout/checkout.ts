import { vimo } from '../../core/vimo'
import { progress } from './progress'

/** Each part of the checkout adds its own members. */
export interface CheckoutModule {
  progress: typeof progress
  /** Shows the checkout page. */
  _init?(): void
  /** Watches for an order that the customer has only just sent. */
  checkLastOrder?: { clear(): void }
}

vimo.modules.checkout = { progress }

declare module '../../core/vimo' {
  interface Modules {
    checkout: CheckoutModule
  }
}
