import { icon, textOf } from '../../../core/markup'
import { screen } from '../../../core/page/screen'
import type { ProductRecord } from '../../../core/records'
import { vimo } from '../../../core/vimo'
import { until } from '../../../core/wait'
import { isLost } from '../status'
import { heldProduct, isAbsent } from '../store'
import { haveCome } from '../waiting'

// The pages on which a product is put together. They keep what the customer has chosen while he looks elsewhere.

interface ProductScreen {
  /** Where the product has its page, if that isn't here. */
  elsewhere?(product: ProductRecord | undefined): string | false
  /** Fetches what belongs to the product. */
  load?(product: ProductRecord): Promise<unknown>
  /** All else that the page shows is there. */
  isReady?(): boolean
  /** Puts the page into the column: the one that was left, or a new one. */
  put(product: ProductRecord): void
}

const noProduct = (): string => /* html */ `
<section class="unavailableScreen" role="alert">
  ${icon('warning')}
  <h2 vimo-lang="products.page.invalidID"></h2>
  <button type="button" class="btn btn-primary btn-lg backButton" vimo-lang="system.back"></button>
</section>`

/** The server has answered for the product. One that hasn't come in time is asked for again. */
const isKnown = (id: string): boolean => !vimo.isUUID(id) || (haveCome([id]) && !isLost(id))

/** Milliseconds for which a page takes a product that comes late. */
const lateness = 300_000

/** The product, as soon as the server has answered for it. */
const whenKnown = (id: string): Promise<ProductRecord | undefined> =>
  new Promise((resolve) =>
    until(
      () => isKnown(id),
      { every: 100, route: location.hash, limit: lateness },
      () => resolve(heldProduct(id)),
    ),
  )

/** Makes the function that opens the page of a product. */
export function productScreen(own: ProductScreen): (id?: string) => void {
  const open = screen({
    load: own.load && ((id: string) => whenKnown(id).then((product) => product && own.load!(product))),
    elsewhere: (id: string) => own.elsewhere?.(heldProduct(id)) ?? false,
    isReady: (id) => isKnown(id) && !!vimo.datas.branchs[vimo.datas.cart.branch ?? ''] && (own.isReady?.() ?? true),
    markup: (id) => (heldProduct(id) ? '' : noProduct()),
    put(_, id) {
      const product = heldProduct(id)
      if (product) own.put(product)
      else vimo.modules.system.title.set(textOf('products.page.invalidID'))
    },
    bind(page) {
      page.filter('.unavailableScreen').on('click', '.backButton', () => vimo.modules.system.goBack())
    },
  })
  return (id = '') => {
    const { home, products } = vimo.modules
    const { branch, mode } = vimo.datas.cart
    if (vimo.isUUID(id) && (!branch || !mode)) return home.chooseFirst()
    // The server may have it by now.
    if (isAbsent(id)) products.single.load(id, false, true)
    open(id)
  }
}
