import { drop, pick, secret } from '../../core/rules/ownership'
import { vimo } from '../../core/vimo'
import type { Proofs } from './protocol'

/** What an outside payment service has answered for, as it travels with an order. */
export const proofs = (): Proofs => pick(vimo.datas.cart, secret)

/** Forgets what payment services have confirmed: it holds for one order and one way to pay. */
export const dropProofs = (): void => drop(vimo.datas.cart, secret)
