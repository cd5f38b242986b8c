import { join } from '../../../../core/late'
import type { CartCustomer } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { type CustomerView, displayCopy, type ItemView, limitQuantity } from '../../rules/display'
import { pricing } from '../calculate/calculate'

const members = {
  /** Copies of the customers, the cart's unless others are given, as the templates of the cart take them. */
  formatForDisplay(
    customers: CartCustomer[] = vimo.datas.cart.customers,
    cback?: (copy: CustomerView[]) => void,
  ): CustomerView[] {
    const copy = displayCopy(customers, pricing)
    cback?.(copy)
    return copy
  },

  /** Lowers the quantity of a line to what there is of its product, where the branch counts that. */
  _setMaxQty(item: ItemView): void {
    limitQuantity(item, pricing)
  },
}

type Members = typeof members
join(vimo.modules.cart, members)

declare module '../../../../core/vimo' {
  interface CartModules extends Members {}
}
