import { onCustomerLeaves } from '../../../../core/customer'
import { isKiosk, storeKey } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import type { Trace } from './fcts'

// An order leaves a trace in the store as long as its customer can't be sure of it: neither a lost answer nor a reload
// makes him order twice. All pages of the browser share the store, and each answers for its own order.

/** After so many milliseconds nobody waits for an order any more. */
const kept = 3 * 3_600_000

const key = (): string => storeKey('sentOrder')

/** The order that left this page last, or that it has found in the store. */
let own: Trace | undefined
export const ownTrace = (): Trace | undefined => own

/** The latest order that left any page. */
export function storedTrace(): Trace | undefined {
  try {
    const trace = JSON.parse(vimo.storage.getItem(key()) ?? 'null') as Trace | null
    return trace && Date.now() - Date.parse(trace.sent) < kept ? trace : undefined
  } catch {
    return undefined
  }
}
const isStored = (trace = own): boolean => storedTrace()?.sent === trace?.sent

/** This page answers for the order from now on. */
export function followTrace(trace: Trace): void {
  own = trace
  vimo.storage.setItem(key(), JSON.stringify(trace))
  keepTab(Date.parse(trace.sent) + kept)
}

/** Until when a guest keeps his session in this tab: else it ends with the page. */
function keepTab(until: number): void {
  try {
    sessionStorage.setItem(storeKey('orderUntil'), String(until))
  } catch {}
}

/** More is known of the page's own order. */
export function noteTrace(more: Partial<Trace>): void {
  if (!own) return
  const isLatest = isStored() || !storedTrace()
  own = { ...own, ...more }
  if (isLatest) followTrace(own)
}

export function dropTrace(trace?: Trace): void {
  if (isStored(trace)) vimo.storage.removeItem(key())
  own = undefined
  keepTab(0)
}

/** The order has come to its end. The next customer of a kiosk is somebody else. */
export function endTrace(): void {
  if (own?.isTaken && !isKiosk()) noteTrace({ hasEnded: true })
  else dropTrace()
}

onCustomerLeaves(() => {
  vimo.storage.removeItem(key())
  own = undefined
  keepTab(0)
})
