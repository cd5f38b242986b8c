import { textOf } from '../../../../core/markup'
import { isKiosk, storeKey } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { isEmpty } from '../../../cart/fcts'

// A page that is left or loaded anew takes an order along that its customer has confirmed and that hasn't left yet.

const key = (): string => storeKey('unsentOrder')

/** Notes for the next page of this tab whether there was such an order. */
export function noteUnsent(isUnsent: boolean): void {
  try {
    if (isUnsent) sessionStorage.setItem(key(), '1')
    else sessionStorage.removeItem(key())
  } catch {}
}

/** Says once that nothing was ordered. The next customer of a kiosk is somebody else. */
export function tellUnsent(): void {
  try {
    if (!sessionStorage.getItem(key())) return
  } catch {
    return
  }
  noteUnsent(false)
  if (isKiosk()) return
  // Who has signed out in another tab finds nothing in his cart that could be sent again.
  const text = isEmpty(vimo.datas.cart) ? 'goesOn.unsent' : 'alerts.errorTypes.lost'
  vimo.toastr('warning', textOf(`checkout.process.${text}`))
}
