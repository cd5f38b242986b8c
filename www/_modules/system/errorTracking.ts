import type { Screenshot } from '../../core/functions/screenshot'
import { isLate } from '../../core/late'
import { mask } from '../../core/mask'
import { merge } from '../../core/merge'
import { request } from '../../core/request'
import { vimo } from '../../core/vimo'

/** What the caller knows of an error. */
export interface ErrorReport {
  metadatas: Record<string, unknown>
  configs: object
  user: object | null
  deviceInfos: object
  payload: object
  error: unknown
}

/** What stands in the way of the order. The gate that tells may still be on its way, or be what has failed. */
function reasons(): string[] {
  try {
    return isLate(vimo.functions.btnsCheck) ? [] : vimo.functions.btnsCheck(false, true)
  } catch {
    return []
  }
}

/** Sends error reports to the ordering server. */
export const errorTracking = {
  /** Adds to the report what led to the error. Passwords, card data and tokens stay here. */
  sendEvent(report: ErrorReport): void {
    const { metadatas, ...rest } = report
    const state = {
      logHistory: vimo._logHistory,
      pagesHistory: vimo._pagesHistory ?? null,
      cart: { ...vimo.datas.cart, btnsCheck: reasons() },
    }
    request('system/errorTracking/trackError', { ...merge(mask(state) as object, mask(rest)), metadatas })
  },

  sendScreenshot(picture: Screenshot & { id: string }): void {
    request('system/errorTracking/sendScreenshot', picture)
  },
}
