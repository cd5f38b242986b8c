import { onPageClick } from '../../../../core/clicks'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import type { CartCustomer } from '../../../../core/records'
import type { Flag } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { byId, within } from '../../marks'
import { type CustomerView, displayCopy, type ItemView, limitQuantity } from '../../rules/display'
import { pricing } from '../calculate/calculate'
import { checkout, common, item, main, side } from './amounts'
import { mainPromo } from './badges'
import { calculateDelivery, getPosition, howTo, viewCart } from './dialogs'
import { emptied } from './emptied'
import { _exec } from './nextStep'
import { customers, items } from './people'
import { steps } from './refresh'
import './template'

/** Fills what the pages have drawn. A row that isn't there is passed over. */
const display = { common, side, main, checkout, item, mainPromo }

const members = {
  customers: { ...customers, howTo },
  items,
  updateParts: { ...steps, emptied, display },
  bind: { viewCart, calculateDelivery },
  getPosition,

  /** Copies of the customers, the cart's unless others are given, as the templates of the cart take them. */
  formatForDisplay(
    people: CartCustomer[] = vimo.datas.cart.customers,
    cback?: (copy: CustomerView[]) => void,
  ): CustomerView[] {
    const copy = displayCopy(people, pricing)
    cback?.(copy)
    return copy
  },

  /** Lowers the quantity of a line to what there is of its product, where the branch counts that. */
  _setMaxQty(line: ItemView): void {
    limitQuantity(line, pricing)
  },
}

// Wherever they are drawn: the carts change too often to bind each row.
onPageClick(within('empty'), () => vimo.modules.cart.empty())
onPageClick(within('remove'), (button) => vimo.modules.cart.items.remove(button))
onPageClick('.viewPromoInfo', (link, event) => {
  event.preventDefault()
  location.hash = `#!/category/promos/${$(link).closest('[data-promo-id]').attr('data-promo-id')}`
})
onPageClick(`${byId('sideCart')} .currentModeWrapper a`, (_link, event) => {
  event.preventDefault()
  vimo.modules.branchs.clearSelected()
})

export type UpdateMembers = typeof members
join(vimo.modules.cart, members)
join(vimo.modules.cart.nextStep, { _exec })

declare module '../../../../core/vimo' {
  interface Datas {
    /** The subtotal that the side cart shows, while it runs to a new one. */
    animatedCartAmount?: number
  }
}
declare module '../../../../core/records' {
  interface EffectOptions {
    /** The subtotal of the side cart runs to each new amount. */
    cartTotalSpin?: { enabled?: Flag }
  }
}
