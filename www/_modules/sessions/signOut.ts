import { changed } from '../../core/changed'
import { forgetCustomer, hasAccount } from '../../core/customer'
import { $ } from '../../core/dom'
import type { Cart } from '../../core/records'
import { drop, ofCustomer, ofGuest, ofNobody, ofOrder } from '../../core/rules/ownership'
import { emptyCart, isGuestHere, isKiosk } from '../../core/state'
import { hideSmallMenu } from '../../core/ui/smallMenu'
import { vimo } from '../../core/vimo'
import { endSession } from './start'

function clearCart(): void {
  const { cart } = vimo.datas
  drop(cart, ofOrder | ofCustomer | ofGuest)
  Object.assign(cart, emptyCart(), ofNobody, { orderName: null, promos: null }, { ...cart })
}

/** Signs the customer out and empties the order; with the flag it only refreshes what the page shows of him. */
export function _signOut(reboot?: boolean): void {
  // A guest has no account to sign in to.
  const email = (!isGuestHere() && vimo.datas.user?.email) || ''
  if (!reboot) leave()
  refresh(email, reboot)
  if (reboot) return
  vimo.log('I', 'User has signed out.')
}

function leave(): void {
  const { datas, modules } = vimo
  const isLeft = !modules.cart.isEmpty()
  endSession()
  $('.email-state').hide()
  // What he was putting together goes.
  $('.modal.show').modal('hide')
  modules.signin.removeGuestReferences()
  forgetCustomer()
  modules.cart.empty()
  clearCart()
  vimo.stats.track.account.signout()
  modules.branchs.clearSelected()
  modules.categories.hide()
  const { site } = vimo.cfg
  if (isKiosk()) datas.cart.mode = null
  // A single restaurant has no other branch to choose: whoever comes next begins as at the first start.
  if (site.type === 'standalone' && site.mode !== 'retail')
    Object.assign(datas.cart, { branch: site.id, mode: null } satisfies Partial<Cart>)
  // Other tabs look into the store at once.
  modules.cart.saveNow({ isLeft })
  modules.cart.side?.display()
  if (vimo.cfg.mobile) $('.signedHide').hide()
}

/** What a sign-out and a change of the session have in common. */
function refresh(email: string, reboot?: boolean): void {
  vimo.layout.nav._do()
  // A session that changes behind the page leaves those who order together their choice.
  if (!reboot) hideSmallMenu()
  vimo.log('L', `signOut mobile=${vimo.cfg.mobile}, reboot=${Boolean(reboot)}`)
  vimo.modules.downtime.check()
  // A session that changes behind the page takes nothing from the customer, nor leads him to another field.
  if (!reboot) setTimeout(() => prepareSignin(email), 10)
  $('li.favoriteProducts').toggle(hasAccount())
  changed()
}

function prepareSignin(email: string): void {
  const known = isKiosk() ? '' : email
  const name = $('[name="signin.email"]').val(known)
  const password = $('[name="signin.password"]').val('')
  const next = (known ? password : name).get(0)
  next?.focus()
}
