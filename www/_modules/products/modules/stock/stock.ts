import { changed } from '../../../../core/changed'
import { join } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { isFilled } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { isOutOfStock } from '../../fcts'
import { enabled, productAt } from '../../status'
import { heldProduct, refreshCart } from '../../store'
import { products } from '../../view'
import { judgeForms } from '../single/openForms'
import type { get } from './counting'
import { block, leftOf, markLines, newStock, outOfStockWarning, showBadge } from './display'
import { stockFor } from './held'

const stock = {
  block,
  outOfStockWarning,
  newStock,

  enabled,

  /** Takes a count that the server sends. */
  update({ datas: { id, ...count } }: { datas: { id: string; units: number } }): void {
    const { stock: own } = products
    const product = heldProduct(id)
    if (!product || !own.enabled()) return
    const units = stockFor(id, count).units!
    if (typeof product.stock !== 'object' || !isFilled(product.stock)) product.stock = { action: 'notify', units: 0 }
    product.stock.units = units
    showBadge(id, product.stock)
    if (!isOutOfStock(product.stock)) own.newStock(id, units)
    own.hold(id)
    products.addToCart.freeButtons()
    changed()
    // As a part of something in the cart it is gone now, or is there again.
    const isGone = vimo.datas.cart.unavailableItems?.some((one) => one.id === id) ?? false
    if (isOutOfStock(product.stock) !== isGone) refreshCart(id)
    const { checkAvailableQty } = products.addToCart.build
    // An order that is on its way has taken it itself.
    if (units < 1 || checkAvailableQty(id, 0) || vimo.datas.sendingOrder) return
    // Each line comes down to what there is.
    vimo.toastr('warning', textOf(`vimo.datas.products.${id}.locales.%LANG%.name`), leftOf(units))
    vimo.modules.cart.update()
  },

  /** Marks a product wherever it shows, when the cart holds all that there is of it or more. */
  hold(id: string): void {
    const { stock: own } = products
    if (!own.enabled()) return
    const { fullCount } = vimo.datas
    if (isOutOfStock(productAt(id)?.stock)) own.outOfStockWarning(id)
    else if (fullCount?.includes(id) && products.addToCart.build.checkAvailableQty(id)) {
      // The customer wants fewer now, or more have come.
      vimo.datas.fullCount = fullCount.filter((one) => one !== id)
      const stock = productAt(id)!.stock!
      showBadge(id, stock)
      own.newStock(id, Number(stock.units))
      own.block(id)
    } else own.stockButtons({ item: { out: { id } } })
    markLines(id)
    judgeForms(id)
  },

  /** Blocks a product of which the cart holds all that there is. False when it holds more, or isn't known to hold any. */
  stockButtons({ item }: { item: { out: { id: string } } }): boolean {
    const { id } = item.out
    const { stock: own } = products
    if (!own.enabled()) return true
    const tally = vimo.datas.cart.products ?? {}
    if (!Object.keys(tally).length) {
      if (vimo.env === 'dev') vimo.log('W', 'The cart counts no products')
      return false
    }
    const units = Number(productAt(id)?.stock?.units ?? 0)
    const entry = tally[id]
    const qty = Number(entry?.qty ?? 0)
    if (units <= 0 || qty < units) return true
    const full = (vimo.datas.fullCount ??= [])
    if (!full.includes(id)) full.push(id)
    own.block(id)
    if (entry && qty > units) entry.qty = units
    return qty === units
  },
}

join(products, { stock })

export type ProductStock = typeof stock & { get: typeof get }
declare module '../../../../core/vimo' {
  interface Datas {
    /** The products of which the cart holds all that there is. */
    fullCount?: string[]
  }
}
