import { $, type Target } from '../../../../core/dom'
import type { Cart, CustomerRecord } from '../../../../core/records'
import { goTo } from '../../../../core/redirect'
import { vimo } from '../../../../core/vimo'
import { byId, names } from '../../names'

interface Step {
  page: string
  /** What stands in the way of the order. */
  reasons: string[]
  /** The button leads no further than to the cart. */
  cartOnly: boolean
  cart: Pick<Cart, 'guest' | 'guestInfos'>
  user: CustomerRecord | null
}

/** The page to which a button leads that leads on; nothing when it leads nowhere. */
export function nextPage({ page, reasons, cartOnly, cart, user }: Step): string | undefined {
  if (page === '#!/checkout') return undefined
  const isNobody = !cart.guest && !user?.id
  if (reasons.includes('shipping_method_not_selected') && page === '#!/cart' && isNobody) return '#!/signin'
  if (reasons.length || cartOnly) return '#!/cart'
  if (page === '#!/cart') return cart.guest && !cart.guestInfos ? '#!/cart/selectAddress' : '#!/complements'
  if (page === '#!/complements') return '#!/checkout'
  return page === '#!/signin' && !cart.guest ? undefined : '#!/cart'
}

/** Leads the customer on towards the checkout, or back to what stands in his way. */
export function _exec(cartOnly = false, { elem, emulateHash }: { elem?: Target; emulateHash?: string } = {}): void {
  const { cart, user } = vimo.datas
  const reasons = vimo.functions.btnsCheck(false, true)
  const page = emulateHash || $(elem as JQuery).attr(names.emulatedHash) || location.hash
  const nextAfter = (page: string): string | undefined => nextPage({ page, reasons, cartOnly, cart, user })
  const next = nextAfter(page)
  if (page === '#!/checkout') return void vimo.scrollTo(byId('top'), 500)
  if (!next) return
  // The floating cart leads on from the cart's page, even when the customer is one page further already.
  if (next === location.hash)
    return next === '#!/complements' ? goTo(nextAfter(next)!, 'cart.nextStep') : vimo.modules.cart.side.floating.close()
  vimo.log(`cart.nextStep from ${page}, goto ${next} ${JSON.stringify(reasons)}`)
  location.hash = next
}
