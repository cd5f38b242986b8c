import { onPageClick } from '../../../../core/clicks'
import { $ } from '../../../../core/dom'
import { join, type Late, later } from '../../../../core/late'
import type { Flag } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { byId, within } from '../../names'
import { common, side } from './amounts'
import { calculateDelivery, getPosition, howTo, viewCart } from './dialogs'
import { emptied } from './emptied'
import { _exec } from './nextStep'
import type { DisplayMembers } from './pages'
import type { People } from './people'
import { steps } from './refresh'
import './template'

/** Fills what the pages have drawn. A row that isn't there is passed over. */
const amounts = { common, side }
const display: typeof amounts & DisplayMembers = later(amounts, {}, () => import('../main/main'))

// Only a cart that holds something has lines to remove or copy; by then their file is there, with the page of the cart.
const people = (): Promise<unknown> => import('./people')
const customers: { howTo: typeof howTo } & Late<People['customers']> = later({ howTo }, {}, people)
const items: Late<People['items']> = later({}, {}, people)

const members = {
  customers,
  items,
  updateParts: { ...steps, emptied, display },
  bind: { viewCart, calculateDelivery },
  getPosition,
}

// Wherever they are drawn: the carts change too often to bind each row.
onPageClick(within('empty'), () => cart.empty())
onPageClick(within('remove'), (button) => cart.items.remove(button))
onPageClick('.viewPromoInfo', (link, event) => {
  event.preventDefault()
  location.hash = `#!/category/promos/${$(link).closest('[data-promo-id]').attr('data-promo-id')}`
})
onPageClick(`${byId('sideCart')} .currentModeWrapper a:not(.changeTime)`, (_link, event) => {
  event.preventDefault()
  vimo.modules.branchs.changeBranch()
})

export type UpdateMembers = typeof members
const cart: typeof vimo.modules.cart = join(vimo.modules.cart, members)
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
