import { onCustomerLeaves } from '../../../../core/customer'
import { storeKey } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { pause } from '../../../../core/wait'

/** The orders of which the analytics services have heard, whichever page of the browser has told them. */
const key = (): string => storeKey('reportedOrders')
/** So many of them are kept. */
const most = 20

function told(): string[] {
  try {
    const ids = JSON.parse(vimo.storage.getItem(key()) ?? '[]')
    return Array.isArray(ids) ? ids : []
  } catch {
    return []
  }
}

function report(id: string): void {
  const others = told()
  if (others.includes(id)) return
  vimo.storage.setItem(key(), JSON.stringify([...others, id].slice(-most)))
  try {
    vimo.stats.track.order(id)
  } catch (error) {
    vimo.log('E', `The order could not be reported: ${(error as Error).message}`)
  }
}

/** Tells the analytics services of an order that has gone through, once: several pages may follow it, each in its own time. */
export function reportOrder(id: string): void {
  if (!navigator.locks) return report(id)
  const asked = navigator.locks.request(key(), () => {
    report(id)
    // What one page has stored reaches the others a moment later.
    return pause(500)
  })
  // In a frame that may keep nothing, no page knows of another.
  asked.catch(() => report(id))
}

onCustomerLeaves(() => vimo.storage.removeItem(key()))
