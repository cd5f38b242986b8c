import { later } from '../../../core/late'
import { vimo } from '../../../core/vimo'
import type { Builder } from './page'

const page = (): Promise<unknown> => import('./page')

/** The page on which a product is put together step by step. */
vimo.modules.productBuilder = later(
  {},
  { base: page, buildObject: page, calculate: page, loadProducts: page, validate: page },
)

declare module '../../../core/vimo' {
  interface Modules {
    productBuilder: Builder
  }
}
