import { vimo } from '../../core/vimo'

export interface LoyaltyModule {
  /** Which kinds of loyalty cards the site takes, and whether a customer must have one. */
  _datas: { cards: { custom: boolean; quellory: boolean }; must: boolean }
}

vimo.modules.loyalty = { _datas: { cards: { custom: false, quellory: false }, must: false } }

declare module '../../core/vimo' {
  interface Modules {
    loyalty: LoyaltyModule
  }
}
