import { guestSession, keepGuestSession } from '../../../../core/guestSession'
import { isGuestHere, isKiosk, storeKey } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import type { Trace } from '../submission/fcts'

// An order leaves a trace in the store as long as its customer can't be sure of it. All pages of the browser share the
// store, and each answers for its own order.

/** After so many milliseconds nobody waits for an order any more. */
const kept = 3 * 3_600_000

const key = (): string => storeKey('sentOrder')

function latest(): Trace | undefined {
  try {
    const trace = JSON.parse(vimo.storage.getItem(key()) ?? 'null') as Trace | null
    return trace && Date.now() - Date.parse(trace.sent) < kept ? trace : undefined
  } catch {
    return undefined
  }
}

/** The latest order that left any page, but for that of a guest who has his own tab for it. */
export function storedTrace(): Trace | undefined {
  const trace = latest()
  return trace?.isLeftToGuest && !guestSession(vimo.cfg.site.id) ? undefined : trace
}
export const isStored = (trace: Trace): boolean => storedTrace()?.sent === trace.sent

export function storeTrace(trace: Trace): void {
  const former = latest()
  const isGuest = isGuestHere()
  const isLeftToGuest = isGuest && former?.sent === trace.sent && former.isLeftToGuest
  vimo.storage.setItem(key(), JSON.stringify({ ...trace, isLeftToGuest }))
  if (isGuest) keepGuestSession(vimo.cfg.site.id, vimo.vars.sessionID, Date.parse(trace.sent) + kept)
}

/** Only the tab of a guest can follow his order. It may still be open, and finds the order after a reload. */
export function leaveToGuest(trace: Trace): void {
  vimo.storage.setItem(key(), JSON.stringify({ ...trace, isLeftToGuest: true }))
}

/** Whoever was at this page has left: his order goes with him, that of a guest in another tab stays. */
export function customerHasLeft(): void {
  const trace = storedTrace()
  if (trace?.isGuest && !isKiosk() && !guestSession(vimo.cfg.site.id)) leaveToGuest(trace)
  else dropStored(trace)
}

export function dropStored(trace?: Trace): void {
  if (trace && isStored(trace)) vimo.storage.removeItem(key())
  keepGuestSession(vimo.cfg.site.id)
}
