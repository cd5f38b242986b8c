import type { OrderRecord } from '../../../checkout/protocol'

declare module '../../../../core/protocol' {
  interface FromServer {
    'account/orders/getById': OrderRecord
    'account/orders/getLatest': OrderRecord
  }
  /** Each answered by the message of its own name. */
  interface Requests {
    'account/orders/getById': { datas: { id: string } }
    'account/orders/getLatest': { datas: Record<string, never> }
  }
}
