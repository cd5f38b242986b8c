import { keepBranchs } from '../../core/branchs'
import { firstContent } from '../../core/firstScreen'
import { usePart } from '../../core/parts'
import type { Cart } from '../../core/records'
import { isGuestHere, isKiosk, isOutdated, readRecord, storable, storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'
import { catchingUp } from '../system/outage'
import { choicesOf } from './fcts'

// The order as the browser keeps it, for the next visit and for all tabs of the site.

const key = (): string => storeKey('cart')
export const kept = (): Partial<Cart> | null => readRecord(vimo.storage.getItem(key())) as Partial<Cart> | null
/** Another tab has written the stored cart. Only its time tells: two tabs that write at once don't see each other. */
export const isOthers = (record: Partial<Cart> | null): boolean =>
  Boolean(record?.storedAt) && record!.storedAt !== vimo.datas.cart.storedAt

/** The choices as this tab last wrote them to the store, or read them there. */
let agreed: string | undefined
export const agree = (): void => {
  agreed = choicesOf(vimo.datas.cart)
}
void firstContent.then(agree)
/** Somebody has changed the order here since: that counts, whatever another tab has worked out meanwhile. */
export const isChangedHere = (): boolean => agreed !== undefined && agreed !== choicesOf(vimo.datas.cart)

/** A guest's order takes the place of what a customer has in another tab: his address stays there for his next start. */
function besideGuest(former: Partial<Cart> | null): Partial<Cart> {
  if (!vimo.datas.cart.guest) return {}
  return { guest: true, customerAddress: former?.guest ? former.customerAddress : former?.userAddress }
}

/**
 * Writes the order into the store, unless another tab or another customer has written there since. A tab that only works out
 * the same order anew has nothing to write, or it would pass for the one in which the order has changed. `more` is for the store only.
 */
export function store(isWanted = false, more?: Partial<Cart>): void {
  const { cart } = vimo.datas
  // A quotation belongs to the catering mode only.
  if (cart.mode !== 'Catering') delete cart.catering
  // The next customer of a kiosk is a stranger: nothing is kept, and what an older version kept goes.
  if (isKiosk()) return vimo.storage.removeItem(key())
  if (isOutdated()) return
  const former = kept()
  if (isOthers(former) && !isChangedHere()) return takeOver()
  const own = (): Partial<Cart> => storable(cart, isGuestHere())
  if (former && !isWanted && choicesOf(former) === choicesOf(own())) {
    // Both have come to the same, such as another due time: what the other one changes from now on counts here too.
    cart.storedAt = former.storedAt
    return agree()
  }
  // No other tab writes the same time, and a clock that was put back doesn't make it older than it was. A due time stays one of
  // the day on which it was chosen, whatever else is written later.
  const chosenAt = (former?.duetime === cart.duetime && former?.storedAt) || Date.now()
  cart.storedAt = Math.max(chosenAt, (former?.storedAt ?? 0) + 1) + Math.random()
  vimo.storage.setItem(key(), JSON.stringify({ ...own(), ...besideGuest(former), ...more }))
  agree()
  keepBranchs()
}

/** A customer who leaves for another tab, or for good, doesn't wait for the pause after his last change. */
function hurry(): void {
  const { _vars } = vimo.modules.cart
  if (!_vars.saveTimeout) return
  clearTimeout(_vars.saveTimeout)
  _vars.saveTimeout = undefined
  store()
}

/** What the site's pages in this browser share. */
const shared = (): string => ['cart', 'sessionid'].map((name) => vimo.storage?.getItem(storeKey(name))).join()
let left = ''

/** Another tab has changed the order. */
const takeOver = (): void => usePart(catchingUp, ({ takeOver }) => takeOver())

addEventListener('blur', hurry)
// A phone may stop the page for good as soon as another app is on the screen, and says no more than this before.
document.addEventListener('visibilitychange', () => document.hidden && hurry())
addEventListener('pagehide', () => {
  hurry()
  left = shared()
})
// The browser may bring it back as it was, though the customer has ordered more since, or signed out, on another page.
addEventListener('pageshow', ({ persisted }) => {
  if (persisted && shared() !== left) location.reload()
})
