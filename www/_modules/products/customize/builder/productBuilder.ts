import { type Late, later } from '../../../../core/late'
import { vimo } from '../../../../core/vimo'
import type { Builder } from './page'

/** The page on which a product is put together step by step. */
vimo.modules.productBuilder = later({}, {}, () => import('./page'))

declare module '../../../../core/vimo' {
  interface Modules {
    productBuilder: Late<Builder>
  }
}
