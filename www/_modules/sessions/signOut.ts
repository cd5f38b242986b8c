import { changed } from '../../core/changed'
import { forgetCustomer } from '../../core/customer'
import { $ } from '../../core/dom'
import type { Cart } from '../../core/records'
import { request } from '../../core/request'
import { isKiosk } from '../../core/state'
import { render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'

/** What the cart keeps of its customer beside the items: set to null, or taken away. */
const emptied = {
  userAddress: null,
  zoneid: null,
  userPhone: null,
  orderName: null,
  promos: null,
  category: null,
  duetime: null,
} satisfies Partial<Cart>
const removed = [
  'unCompletedOrder',
  'guest_clicked',
  'guest',
  'guestAddress',
  'guestInfos',
  'searchOptions',
  'homeSearch',
  'stripePayment',
  'paypalPayment',
] as const satisfies (keyof Cart)[]

/** Signs the customer out and empties the order; with the flag it only refreshes what the page shows of him. */
export function _signOut(reboot?: boolean): void {
  const email = vimo.datas.user?.email ?? ''
  $('.email-state').hide()
  if (!reboot) leave()
  refresh(email, reboot)
  if (reboot) return
  vimo.log('I', 'User has signed out.')
  const area = $('#customHeader .userSign')
  if (!area.length) return
  const text = (): string => template.system.base.customHeader.signedOutCustomer()
  area.html(render('customheaderSignOut', text, {}, vimo.modules.system._tpls))
  vimo.functions.language.parseLocales(area)
}

function leave(): void {
  const { datas, modules } = vimo
  modules.signin.removeGuestReferences()
  forgetCustomer()
  modules.cart.empty()
  Object.assign(datas.cart, emptied)
  for (const field of removed) delete datas.cart[field]
  modules.account.checkPhone()
  request('sessions/signout', undefined)
  // The server can't hear of it now: without the id, the next start doesn't resume the signed-in session.
  if (!vimo.socket?.connected) modules.sessions.saveID('')
  // A guest has taken the id with him. Whoever orders next needs one, or an outage would lose his order.
  else if (!vimo.vars.sessionID) vimo.system.socket.connected()
  vimo.stats.track?.account.signout()
  modules.branchs.clearSelected()
  modules.categories.hide()
  document.documentElement.removeAttribute('vimo-signedIn-user')
  vimo.functions.cookies.erase('sessionID')
  if (isKiosk()) datas.cart.mode = null
  modules.cart.side?.display()
  if (vimo.cfg.mobile) $('.signedHide').hide()
}

/** What a sign-out and a change of the session have in common. */
function refresh(email: string, reboot?: boolean): void {
  vimo.layout.nav._do()
  $('.smallDevicesMenu').hide().removeClass('visible-md visible-sm visible-xs')
  vimo.log('L', `signOut mobile=${vimo.cfg.mobile}, reboot=${Boolean(reboot)}`)
  vimo.modules.downtime.check()
  setTimeout(() => {
    // A session that changes behind the page takes nothing from the customer.
    if (!reboot || !isTyping()) prepareSignin(email)
  }, 10)
  $('li.favoriteProducts').hide()
  changed()
}

/** The customer is in a field, or has begun to sign in. */
const isTyping = (): boolean =>
  Boolean(document.activeElement?.matches('input, textarea, select')) ||
  $<HTMLInputElement>('[name^="signin."]')
    .get()
    .some(({ value }) => value)

function prepareSignin(email: string): void {
  const known = isKiosk() ? '' : email
  const name = $('[name="signin.email"]').val(known)
  const password = $('[name="signin.password"]').val('')
  const next = (known ? password : name).get(0)
  next?.focus()
}
