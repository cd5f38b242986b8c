import type { Sent } from '../../../../core/rules/whole'
import type { OrderRecord } from '../../../checkout/protocol'

declare module '../../../../core/protocol' {
  interface FromServer {
    /** Nothing when the customer has no such order. */
    'account/orders/getById': Sent<OrderRecord> | null
    'account/orders/getLatest': Sent<OrderRecord> | null
  }
  /** Each answered by the message of its own name. */
  interface Requests {
    'account/orders/getById': { datas: { id: string } }
    'account/orders/getLatest': { datas: Record<string, never> }
  }
}
