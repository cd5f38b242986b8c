import { vimo } from '../../core/vimo'
import type { Proofs } from './protocol'

/** What an outside payment service has answered for, as it travels with an order. */
export function proofs(): Proofs {
  const { stripePayment, paypalPayment } = vimo.datas.cart
  return { ...(stripePayment ? { stripePayment } : {}), ...(paypalPayment ? { paypalPayment } : {}) }
}

/** Forgets what payment services have confirmed: it holds for one order and one way to pay. */
export function dropProofs(): void {
  delete vimo.datas.cart.stripePayment
  delete vimo.datas.cart.paypalPayment
}
