import { vimo } from '../../core/vimo'

const loyalty = {
  /** Which kinds of loyalty cards the site takes, and whether a customer must have one. */
  _datas: { cards: { custom: false, quellory: false }, must: false },
}

vimo.modules.loyalty = loyalty

declare module '../../core/vimo' {
  interface Modules {
    loyalty: typeof loyalty
  }
}
