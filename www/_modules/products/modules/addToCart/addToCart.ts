import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { vimo } from '../../../../core/vimo'
import { build, format } from './building'
import { animation, isListed, updateCart } from './filing'

/** Turns products into cart items, and puts those into the cart. */
const addToCart = {
  build,
  format,
  isListed,
  updateCart,
  animation,

  edit: {
    /** Puts what the open form holds in place of a line of the cart. */
    fromModal(id: string, crow: number, irow: number): void {
      const { cart, products } = vimo.modules
      products.addToCart.build.item({
        id,
        customized: true,
        // It is closing already.
        form: $('#customizeProductModal'),
        cback(item) {
          const items = vimo.datas.cart.customers[crow]?.items
          const line = items?.[irow]
          if (!line) return
          const { freeWithSelection } = line
          items[irow] = structuredClone({ ...item, ...(freeWithSelection && { freeWithSelection }) })
          cart.calculate.calculate()
          cart.main?.show()
          cart.update()
        },
      })
    },
  },

  /** Whether one more unit of a product may go into the cart. When not, its buttons are blocked and the customer is told. */
  handleMaxQty(id: string): boolean {
    if (vimo.modules.products.addToCart.build.checkAvailableQty(id)) return true
    for (const button of document.querySelectorAll(`button[data-productid="${CSS.escape(id)}"]`))
      button.setAttribute('disabled', 'disabled')
    alert('max qty reached!')
    return false
  },
}

join(vimo.modules.products, { addToCart })

declare module '../../../../core/vimo' {
  interface ProductsModules {
    addToCart: typeof addToCart
  }
}
