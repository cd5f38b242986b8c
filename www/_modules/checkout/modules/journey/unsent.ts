import { textOf } from '../../../../core/markup'
import { isKiosk, storeKey } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { isEmpty } from '../../../cart/fcts'

// A page that is left or loaded anew takes an order along that its customer has confirmed and that hasn't left yet.

const key = (): string => storeKey('unsentOrder')
/** Milliseconds after which nobody waits for it any more. */
const kept = 3_600_000

/** Notes for the next page, which may be in another tab, whether there was such an order. */
export function noteUnsent(isUnsent: boolean): void {
  try {
    if (isUnsent) localStorage.setItem(key(), String(Date.now()))
    else localStorage.removeItem(key())
  } catch {}
}

/** Says once that nothing was ordered. The next customer of a kiosk is somebody else. */
export function tellUnsent(): void {
  let since = 0
  try {
    since = Number(localStorage.getItem(key()))
  } catch {}
  if (!since) return
  noteUnsent(false)
  if (isKiosk() || Date.now() - since > kept) return
  // Who has signed out in another tab finds nothing in his cart that could be sent again.
  const text = isEmpty(vimo.datas.cart) ? 'goesOn.unsent' : 'alerts.errorTypes.lost'
  vimo.toastr('warning', textOf(`checkout.process.${text}`))
}
