import { keepGuestSession } from '../../../../core/guestSession'
import { isGuestHere, storeKey } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import type { Trace } from '../submission/fcts'

// An order leaves a trace in the store as long as its customer can't be sure of it. All pages of the browser share the
// store, and each answers for its own order.

/** After so many milliseconds nobody waits for an order any more. */
const kept = 3 * 3_600_000

const key = (): string => storeKey('sentOrder')

/** The latest order that left any page. */
export function storedTrace(): Trace | undefined {
  try {
    const trace = JSON.parse(vimo.storage.getItem(key()) ?? 'null') as Trace | null
    return trace && Date.now() - Date.parse(trace.sent) < kept ? trace : undefined
  } catch {
    return undefined
  }
}
export const isStored = (trace: Trace): boolean => storedTrace()?.sent === trace.sent

export function storeTrace(trace: Trace): void {
  vimo.storage.setItem(key(), JSON.stringify(trace))
  if (isGuestHere()) keepGuestSession(vimo.cfg.site.id, vimo.vars.sessionID, Date.parse(trace.sent) + kept)
}

/** Forgets an order, or whichever there is. */
export function dropStored(trace?: Trace): void {
  if (!trace || isStored(trace)) vimo.storage.removeItem(key())
  keepGuestSession(vimo.cfg.site.id)
}
