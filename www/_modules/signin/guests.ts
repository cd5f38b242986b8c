import { changed } from '../../core/changed'
import { forgetCustomer, hasAccount } from '../../core/customer'
import { $ } from '../../core/dom'
import { keepGuestSession } from '../../core/guestSession'
import type { Cart } from '../../core/records'
import { redirect } from '../../core/redirect'
import { request } from '../../core/request'
import { isOn } from '../../core/rules/flags'
import { drop, ofGuest } from '../../core/rules/ownership'
import { hasOptions, isAnonymousKiosk, needsSignin, storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'
import { giveUpSignin } from './underWay'

/** Only customers with an account see the menu, or may use the kiosk: nobody else would get any further. */
const isForMembers = (): boolean => isOn(vimo.datas.options.menu?.accountRequired?.enabled) || needsSignin()

export const areGuestsWelcome = (): boolean => isOn(vimo.datas.options.menu?.guestCheckout?.enabled) && !isForMembers()

/** At a kiosk that asks nobody who he is, there is no need to be a guest either. */
const goesUnnamed = (): boolean => !areGuestsWelcome() && isAnonymousKiosk() && !isForMembers()
/** Whoever doesn't want to sign in can order all the same. */
export const canSkipSignin = (): boolean => areGuestsWelcome() || goesUnnamed()

/** Customers who order without an account. */
export const guests = {
  /** Keeps the guest's marks in step with the site's options and the customer record. */
  checkGuestRequirements(): void {
    const { cart, sendingOrder, user } = vimo.datas
    // The session may name a guest before the options say whether the site takes any.
    if (!hasOptions()) return
    // The server has opened an account for the guest, and has only told so by his record.
    if (cart.guest && hasAccount()) {
      const next = location.hash.startsWith('#!/cart/selectAddress') ? location.hash : ''
      return vimo.modules.signin.signinSuccess({ action: 'registered', datas: { user: user! } }, next)
    }
    if (areGuestsWelcome()) {
      if (user?.id && !user.type) user.type = 'guest'
      if ((cart.guest || user?.type === 'guest') && !(cart.guest && cart.guest_clicked)) guests.guestClicked()
      return
    }
    if (user?.type !== 'guest' && !cart.guest && !cart.guest_clicked && !cart.guestInfos) return
    // Who has sent his order before the site stopped taking guests still sees what becomes of it.
    if (sendingOrder || (location.hash === '#!/checkout' && vimo.modules.cart.isEmpty())) return
    drop(cart, ofGuest)
    // The page on which he says who he is leads nowhere any more.
    if (user && !hasAccount()) forgetCustomer()
    vimo.modules.cart.save()
    vimo.layout.nav._do()
  },

  /** The customer goes on without an account. */
  guestClicked(): void {
    if (!areGuestsWelcome()) return
    giveUpSignin()
    Object.assign(vimo.datas.cart, { guest: true, guest_clicked: true } satisfies Partial<Cart>)
    // By this mark the next visitor, or another tab, knows that the session isn't his: it can't wait.
    vimo.modules.cart.saveNow()
    vimo.layout.nav._do()
  },

  /** Lets the page's buttons for guests lead on to where they say who and where they are. */
  bindGuestLogin(): void {
    $('.guestLogin')
      .off('click')
      .on('click', () => {
        vimo.modules.signin.guestClicked()
        const next = goesUnnamed() ? '#!/home' : '#!/cart/selectAddress'
        vimo.log(`signin.guestLogin; goto ${next}`)
        location.hash = next
      })
  },

  getGuestID: {
    /** Asks the server for the id under which a guest orders. */
    _init(datas: { branch: string; zoneid?: string | null }): void {
      if (vimo.datas.cart.guest) request('signin/getGuestID', datas)
    },

    received({ datas }: { datas: { id: string; branch?: string; noRedirect?: boolean } }): void {
      const { cart, user } = vimo.datas
      // He may have signed in since he asked.
      if (user?.type && user.type !== 'guest') return
      vimo.datas.user = { ...user, id: datas.id, cards: null, loyaltyCards: null }
      changed()
      if (datas.branch) vimo.modules.branchs.branchSave(datas.branch)
      if (datas.noRedirect || location.hash !== '#!/checkout' || cart.guestInfos?.signup?.firstname) return
      vimo.log('signin.getGuestID; goto selectAddress')
      redirect('#!/cart/selectAddress')
    },
  },

  /** Whoever was a guest has an account now. His session goes on with it, whatever other tabs have stored since. */
  becomeCustomer(): void {
    const { cfg, datas, modules, vars } = vimo
    const wasGuest = Boolean(datas.cart.guest)
    // First: `removeGuestReferences` would drop the session together with the guest.
    delete datas.cart.guest
    keepGuestSession(cfg.site.id)
    if (vars.sessionID) {
      modules.sessions.saveID(vars.sessionID, wasGuest)
      // By this mark the next page knows that the session is no guest's, whoever has ordered in another tab.
      vimo.storage.setItem(storeKey('account.sessionid'), vars.sessionID)
    }
    guests.removeGuestReferences()
    // Other tabs look into the store at once, and would end the session beside a guest's order.
    if (wasGuest) modules.cart.saveNow()
  },

  /** Forgets the guest, whose session ends with him. */
  removeGuestReferences(): void {
    const { cart } = vimo.datas
    if (cart.guest) vimo.modules.sessions.saveID('')
    drop(cart, ofGuest)
    changed()
    vimo.modules.cart.save()
  },
}
