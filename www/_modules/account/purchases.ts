import { forVisitor, onCustomerLeaves } from '../../core/customer'
import { callBacks, type Id } from '../../core/socket/callbacks'
import { storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import type { RefillAnswer } from './refill'

// What is bought for a balance leaves a trace in the store until its end is known: a reload, or another tab, mustn't lead its
// customer to buy it again.

export interface Trace {
  /** Under which its end is told. */
  id: Id
  customer?: string
  /** When it left, in milliseconds. */
  sent: number
}

/** After so many milliseconds nobody waits for its end any more. */
const kept = 180_000

const key = (): string => storeKey('refill')

/** The purchase that the customer waits for, on whatever page of this browser he has made it. */
export function underWay(): Trace | undefined {
  const trace = JSON.parse(vimo.storage.getItem(key()) ?? 'null') as Trace | null
  return trace && trace.customer === vimo.datas.user?.id && Date.now() - trace.sent < kept ? trace : undefined
}

export const begin = (id: Id): void =>
  vimo.storage.setItem(key(), JSON.stringify({ id, customer: vimo.datas.user?.id, sent: Date.now() } satisfies Trace))
export const end = (): void => vimo.storage.removeItem(key())
onCustomerLeaves(end)

/**
 * Waits for the end of a purchase that this page can't have an answer to any more. Gives nothing when another page has told it,
 * and "unknown" when nobody has.
 */
export const endOf = ({ id }: Trace): Promise<RefillAnswer | 'unknown' | undefined> =>
  new Promise((resolve) => {
    const settle = (answer?: RefillAnswer | 'unknown'): void => {
      stopHearing()
      stopLooking()
      if (answer) end()
      resolve(answer)
    }
    const hear = forVisitor((answer: unknown) => {
      if ((answer as RefillAnswer).result !== undefined) settle(answer as RefillAnswer)
    })
    const stopHearing = callBacks.resume(id, hear)
    const stopLooking = until(
      () => !underWay(),
      { every: 500 },
      () => settle(vimo.storage.getItem(key()) ? 'unknown' : undefined),
    )
  })
