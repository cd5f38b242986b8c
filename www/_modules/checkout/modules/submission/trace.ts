import { onCustomerLeaves } from '../../../../core/customer'
import { isKiosk, storeKey } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import type { Trace } from './fcts'

// An order leaves a trace in the store as long as its customer can't be sure of it: neither a lost answer nor a reload
// makes him order twice.

/** After so many milliseconds nobody waits for an order any more. */
const kept = 3 * 3_600_000

const key = (): string => storeKey('sentOrder')

export function readTrace(): Trace | undefined {
  try {
    const trace = JSON.parse(vimo.storage.getItem(key()) ?? 'null') as Trace | null
    return trace && Date.now() - Date.parse(trace.sent) < kept ? trace : undefined
  } catch {
    return undefined
  }
}

export const keepTrace = (trace: Trace): void => vimo.storage.setItem(key(), JSON.stringify(trace))

export const dropTrace = (): void => vimo.storage.removeItem(key())

/** The order has come to its end. The next customer of a kiosk is somebody else. */
export function endTrace(): void {
  const trace = readTrace()
  if (trace?.isTaken && !isKiosk()) keepTrace({ ...trace, hasEnded: true })
  else dropTrace()
}

onCustomerLeaves(dropTrace)
