import { onCustomerLeaves } from '../../../../core/customer'
import type { OrderRecord, SubmittedCart } from '../../protocol'
import type { ToldStep } from './fcts'

/** The order that the page follows. */
export const followed: {
  /** What is out ("submitOrder", "retryPayment", "cancelOrder"), else the last status that came. */
  currentStatus: string
  /** Empty until the server has taken the order. */
  orderid: string
  order?: OrderRecord
  /** Its steps so far, for a customer who comes back to its page. */
  told: ToldStep[]
  /** The status before the one that is being handled. */
  previousStatus?: string
  /** What was ordered, for a customer who wants to change it. */
  cart?: SubmittedCart
  /** Nothing more becomes of it. */
  hasEnded?: boolean
  /** Its end has been told before the page was loaded anew. */
  isPast?: boolean
} = { currentStatus: '', orderid: '', told: [] }

export function forgetFollowed(): void {
  Object.assign(followed, { currentStatus: '', orderid: '', told: [] })
  for (const name of ['order', 'previousStatus', 'cart', 'hasEnded', 'isPast'] as const) delete followed[name]
}
onCustomerLeaves(forgetFollowed)
