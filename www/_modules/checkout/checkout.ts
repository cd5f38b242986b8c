import { vimo } from '../../core/vimo'
import { progress } from './progress'

const checkout = { progress }

vimo.modules.checkout = checkout

declare module '../../core/vimo' {
  /** What joins with the parts of the checkout. */
  interface CheckoutModules {
    /** Shows the checkout page. */
    _init?(): void
    /** Watches for an order that the customer has only just sent. */
    checkLastOrder?: { clear(): void }
  }
  interface Modules {
    checkout: typeof checkout & CheckoutModules
  }
}
