import { $ } from '../../../../core/dom'
import { join, type Late } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { vimo } from '../../../../core/vimo'
import { isOwnChoice } from '../../../cart/rules/chosenParts'
import { inPlaceOf } from '../../../cart/rules/lines'
import { unitsOf } from '../../../cart/rules/stock'
import { productAt } from '../../status'
import { products } from '../../view'
import { build } from './building'
import type { Chosen } from './chosen'
import { animation, isListed, updateCart } from './filing'
import { fromList } from './fromList'

/** On a button of a product of which the cart holds all that there is. */
const maxed = 'data-max-reached'

/** Turns products into cart items, and puts those into the cart. */
const addToCart = {
  build,
  isListed,
  updateCart,
  animation,
  fromList,

  edit: {
    /** Puts what the open form holds in place of a line of the cart. */
    fromModal(id: string, crow: number, irow: number): void {
      const { cart } = vimo.modules
      const line = vimo.datas.cart.customers[crow]?.items[irow]
      products.addToCart.build.item({
        id,
        customized: true,
        // The dialog is closing already, so it is no longer found as the open form.
        form: $('#customizeProductModal'),
        cback(item) {
          // Products may come late: the line may have moved up in the cart by then, or be gone.
          const items = vimo.datas.cart.customers.find((customer) => line && customer.items?.includes(line))?.items
          if (!line || !items) return
          items[items.indexOf(line)] = inPlaceOf(line, item)
          cart.calculate.calculate()
          cart.main?.show()
          cart.update()
          // The small carts say which lines are customized.
          const [former, latest] = [line, item].map((one) => isOwnChoice(one, productAt(id)))
          if (former !== latest) cart.side?.display({ force: true })
        },
      })
    },
  },

  /**
   * Whether a product may go into the cart once more, with as many units as it takes at least. When not, its buttons are
   * blocked and the customer is told.
   */
  handleMaxQty(id: string): boolean {
    if (products.addToCart.build.checkAvailableQty(id, unitsOf(productAt(id)?.minQty))) return true
    for (const button of document.querySelectorAll(`button[data-productid="${CSS.escape(id)}"]:not([disabled])`)) {
      button.setAttribute('disabled', 'disabled')
      button.setAttribute(maxed, 'true')
    }
    vimo.toastr('warning', textOf(`vimo.datas.products.${id}.locales.%LANG%.name`), textOf('products.stock.all'))
    return false
  },

  /** Frees the buttons that were blocked so, as soon as there is something left again. */
  freeButtons(): void {
    const { build: own } = products.addToCart
    for (const button of document.querySelectorAll<HTMLElement>(`[${maxed}]`)) {
      const id = button.dataset.productid!
      if (!own.checkAvailableQty(id, unitsOf(productAt(id)?.minQty))) continue
      button.removeAttribute('disabled')
      button.removeAttribute(maxed)
    }
  },
}

join(products, { addToCart })

declare module '../../../../core/vimo' {
  interface ProductsModules {
    addToCart: typeof addToCart & Late<Chosen>
  }
}
