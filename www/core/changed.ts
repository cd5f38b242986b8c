import { afterContent } from './firstScreen'
import { isLate } from './late'
import { vimo } from './vimo'

let isDue = false

/**
 * Says that state changed on which the order buttons depend. The order gate runs once for a burst of changes, at the end
 * of the running task: no click can come in between, and a hidden tab, whose timers stand still, keeps up too.
 */
export function changed(): void {
  if (isDue) return
  isDue = true
  afterContent(() => queueMicrotask(runGate))
}

function runGate(): void {
  try {
    // Changes may come before the gate's file has loaded.
    if (!isLate(vimo.functions.btnsCheck)) vimo.functions.btnsCheck?.()
  } finally {
    // Changes that the gate makes itself must not call it again.
    isDue = false
  }
}
