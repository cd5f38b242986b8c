import { hasAccount } from '../../../../core/customer'
import { toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { followed } from '../journey/journey'

/**
 * Counts the order that has gone through among those of its customer, of which the server tells only when he comes: his next
 * one is no first order any more, and the promotions for one use are used up.
 */
export function countOrder(): void {
  const { user } = vimo.datas
  if (!user || !hasAccount()) return
  const { orders, usedPromos } = user.stats ?? {}
  const used = Object.keys(followed()?.cart?.promos ?? {}).map((id) => [id, true])
  user.stats = {
    orders: { ...orders, total: { ...orders?.total, completed: toNumber(orders?.total?.completed) + 1 } },
    usedPromos: { ...usedPromos, ...Object.fromEntries(used) },
  }
  vimo.modules.cart.reprice()
}
