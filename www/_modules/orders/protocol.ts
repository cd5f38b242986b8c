/** A stage that an order reaches after its checkout: "processing", "outForDelivery" and the like. */
export interface OrderStage {
  orderid?: string
  status: string
  date: string
}

declare module '../../core/protocol' {
  interface FromServer {
    'orders/extendedStatusUpdate': OrderStage & { orderid: string }
  }
  interface Requests {
    /** The order is no longer among those that its customer has saved. */
    'orders/clearOrderName': { datas: { id: string }; reply: undefined }
  }
}
