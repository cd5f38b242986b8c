import { vimo } from '../../core/vimo'
import { progress } from './progress'

/** Each part of the checkout adds its own members. */
export interface CheckoutModule {
  progress: typeof progress
}

vimo.modules.checkout = { progress }

declare module '../../core/vimo' {
  interface Modules {
    checkout: CheckoutModule
  }
}
