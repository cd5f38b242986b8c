import { later } from '../../core/late'
import { vimo } from '../../core/vimo'

/** The page between cart and checkout that offers what goes with the order. */
vimo.modules.complements = later({}, {}, () => import('./gate'))

declare module '../../core/vimo' {
  interface ComplementsModules {
    show(): void
  }
  interface Modules {
    complements: ComplementsModules
  }
}
