import { type Late, later } from '../../core/late'
import { vimo } from '../../core/vimo'

const loyalty = {
  /** Which kinds of loyalty cards the site takes, and whether a customer must have one. */
  _datas: { cards: { custom: false, quellory: false }, must: false },
}

const gateways = (): Promise<unknown> => import('./gateways')
vimo.modules.loyalty = later(loyalty, { routeEvent: gateways }, gateways)

declare module '../../core/vimo' {
  /** What joins with the customer's cards. */
  interface LoyaltyModules {}
  interface Modules {
    loyalty: typeof loyalty & Late<LoyaltyModules>
  }
}
