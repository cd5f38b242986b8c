import { vimo } from '../../core/vimo'
import { progress } from './progress'

const checkout = { progress }

vimo.modules.checkout = checkout
declare module '../../core/vimo' {
  interface Modules {
    checkout: CheckoutModule
  }
}
type Checkout = typeof checkout
/** Each part of the checkout adds its own members. */
export interface CheckoutModule extends Checkout {}
