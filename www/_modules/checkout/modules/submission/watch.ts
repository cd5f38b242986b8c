import { onCustomerLeaves } from '../../../../core/customer'
import { vimo } from '../../../../core/vimo'
import { fateOf } from './fate'
import type { Trace } from './fcts'

let watched: Trace | undefined

/** Nobody knows yet whether the server has the order. */
export const isInDoubt = (): boolean => Boolean(watched)

/** The server has answered for the order. */
export function endWatch(): void {
  watched = undefined
}
onCustomerLeaves(endWatch)

/** Sees to it that the customer hears of his order, whatever happens to the answer. */
export async function watchOver(trace: Trace, sentOver?: string): Promise<void> {
  watched = trace
  const isSettled = (): boolean => watched !== trace
  const { results } = vimo.modules.checkout
  const fate = await fateOf(trace, sentOver, isSettled, () => results.sayInDoubt())
  if (isSettled()) return
  watched = undefined
  results.settle(fate)
}
