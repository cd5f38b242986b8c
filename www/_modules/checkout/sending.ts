import { changed } from '../../core/changed'
import { vimo } from '../../core/vimo'
import type { OrderForm, Proofs, SentOrder } from './protocol'

// An order on its way to the server. Meanwhile nobody signs out by himself, no page loads anew, no second order leaves.

/** An order that nobody answers is given up after so many milliseconds: the customer may try again. */
const patience = 182_000

export function startSending(): void {
  stopSending()
  vimo.datas.sendingOrder = true
  vimo.datas.sendingOrderClearTimer = setTimeout(stopSending, patience)
  changed()
}

export function stopSending(): void {
  const { datas } = vimo
  if (datas.sendingOrderClearTimer) clearTimeout(datas.sendingOrderClearTimer)
  datas.sendingOrderClearTimer = null
  if (!datas.sendingOrder) return
  datas.sendingOrder = false
  changed()
}

/** Keeps what was sent for another try. Of the card only its owner and its expiry stay. */
export function keepSent(order: SentOrder): void {
  const { form } = order.datas
  vimo.datas.myorder = { ...order, datas: { ...order.datas, ...(form && { form: withoutSecrets(form) }) } } as SentOrder
}

function withoutSecrets({ checkout, ...rest }: OrderForm): OrderForm {
  const { existcc: _code, newcc, ...cc } = checkout?.cc ?? {}
  const { ccnumber: _number, cvv: _cvv, ...card } = newcc ?? {}
  return { ...rest, checkout: { ...checkout, cc: { ...cc, ...(newcc && { newcc: card }) } } }
}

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
