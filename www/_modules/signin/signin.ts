import { changed } from '../../core/changed'
import { customerNames, onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import type { Cart, CustomerRecord } from '../../core/records'
import { redirect as leadTo } from '../../core/redirect'
import { request } from '../../core/request'
import { routed } from '../../core/routed'
import { isOn } from '../../core/rules/flags'
import { hasOptions, isFilled } from '../../core/state'
import { render, type TemplateCache, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import type { SigninAnswer } from './protocol'

const headerCache = (): TemplateCache => vimo.modules.system._tpls
const guestsAllowed = (): boolean => isOn(vimo.datas.options.menu?.guestCheckout?.enabled)

const signin = {
  routeEvent: routed<'signin'>({
    signin({ result }, message) {
      if (result === 'success') vimo.modules.signin.signinSuccess(message, nextPage())
    },
    signinUnattended(_datas, message) {
      vimo.modules.signin.signinSuccess(message, location.hash === '#!/signin' ? '#!/cart/selectAddress' : '')
    },
    getGuestID(_datas, message) {
      vimo.modules.signin.getGuestID.received(message)
    },
  }),

  /** Installs a customer who has signed in, and goes to the page named. */
  signinSuccess({ action, datas }: { action: string; datas: SigninAnswer }, redirect: string): void {
    const { account, cart, sessions } = vimo.modules
    const user = datas.user ?? {}
    // Another tab may have stored its own session since: the next start resumes the one that is signed in.
    if (vimo.vars.sessionID) sessions.saveID(vimo.vars.sessionID)
    Object.assign(vimo.datas.cart, { zoneid: null, userPhone: null, userAddress: null } satisfies Partial<Cart>)
    delete vimo.datas.cart.guest
    delete vimo.datas.cart.guest_clicked
    vimo.stats.track?.account.signin(user.id)
    if (user.language) vimo.functions.language.change(user.language)
    vimo.datas.user = user
    vimo.datas.pageAfterSignin = null
    signin.removeGuestReferences()
    account.checkPhone()
    vimo.layout.nav._do()
    cart.save()
    if (redirect) {
      vimo.log(`signin.${action}; goto ${redirect}`)
      leadTo(redirect)
    }
    announce(user)
  },

  /** Tells in the merchant's own header who is signed in. */
  showInHeader(): void {
    const slot = $('#customHeader .userSign')
    if (!slot.length) return
    const { user } = vimo.datas
    const { customHeader } = template.system.base
    const isSignedIn = isFilled(user) && user!.type !== 'guest'
    slot.html(
      isSignedIn
        ? render('customheaderSignIn', () => customHeader.signedInCustomer(), customerNames(user!), headerCache())
        : render('customheaderSignOut', () => customHeader.signedOutCustomer(), {}, headerCache()),
    )
    vimo.functions.language.parseLocales(slot)
  },

  /** Keeps the guest's marks in step with the site's options and the customer record. */
  checkGuestRequirements(): void {
    const { cart, user } = vimo.datas
    // The session may name a guest before the options say whether the site takes any.
    if (!hasOptions()) return
    if (guestsAllowed()) {
      if (user?.id && !user.type) user.type = 'guest'
      if ((cart.guest || user?.type === 'guest') && !(cart.guest && cart.guest_clicked)) signin.guestClicked()
      return
    }
    const isGuest = user?.type === 'guest'
    if (!isGuest && !cart.guest && !cart.guest_clicked && !cart.guestInfos) return
    if (isGuest) vimo.datas.user = {}
    delete cart.guest
    delete cart.guest_clicked
    delete cart.guestInfos
    vimo.modules.cart.save()
    vimo.layout.nav._do()
  },

  /** The customer goes on without an account. */
  guestClicked(): void {
    if (!guestsAllowed()) return
    Object.assign(vimo.datas.cart, { guest: true, guest_clicked: true } satisfies Partial<Cart>)
    vimo.modules.cart.save()
    vimo.layout.nav._do()
  },

  getGuestID: {
    /** Asks the server for the id under which a guest orders. */
    _init(datas: { branch: string; zoneid?: string | null }): void {
      if (vimo.datas.cart.guest) request('signin/getGuestID', datas)
    },

    received({ datas }: { datas: { id: string; branch?: string; noRedirect?: boolean } }): void {
      const { cart } = vimo.datas
      vimo.datas.user = { ...vimo.datas.user, id: datas.id, cards: null, loyaltyCards: null }
      changed()
      if (datas.branch) vimo.modules.branchs.branchSave(datas.branch)
      if (datas.noRedirect || location.hash !== '#!/checkout' || cart.guestInfos?.signup?.firstname) return
      vimo.log('signin.getGuestID; goto selectAddress')
      leadTo('#!/cart/selectAddress')
    },
  },

  /** Forgets the guest, whose session ends with him. */
  removeGuestReferences(): void {
    const { cart } = vimo.datas
    if (cart.guest) vimo.modules.sessions.saveID('')
    delete cart.asGuest
    delete cart.guest
    delete cart.guestAddress
    delete cart.guestInfos
    delete cart.guest_clicked
    changed()
    vimo.modules.cart.save()
  },
}

function nextPage(): string {
  const { cart, pageAfterSignin } = vimo.datas
  if (pageAfterSignin) return pageAfterSignin
  return cart.guestAddress?.branch?.uid && Number(cart.subtotal) > 0 ? '#!/complements' : '#!/cart/selectAddress'
}

/** Tells the page, the framing page and the merchant's own header who has signed in. */
function announce(user: CustomerRecord): void {
  const { id, firstname, lastname, email } = user
  $('html').attr('vimo-signedIn-user', id ?? '')
  const datas = { user: { firstname, lastname, email }, isGuest: false }
  vimo.msgApi.send({ module: 'signin', action: 'signin', datas })
  vimo.modules.signin.showInHeader()
}

onCustomerLeaves(() => {
  const { datas } = vimo
  delete datas.facebook
  delete datas._guestFields
  datas.pageAfterSignin = null
  $('html').removeAttr('vimo-signedIn-user')
  vimo.modules.signin.showInHeader()
})

vimo.modules.signin = signin

/** What joins with the sign-in page. */
export interface SigninScreens {
  load?(): void
  /** These bind what the page holds of the sign-in's forms and buttons, each one once. */
  bindEmailCheck?(): void
  bindSigninForm?(): void
  bindGuestLogin?(): void
  /** Lets a guest whose e-mail address belongs to an account sign in instead. */
  existingUserSigninModal?(form: string): void
  social?: { facebook: { login(): void } }
}

declare module '../../core/templates' {
  interface TemplateTree {
    signin?: SigninTemplates
  }
  /** The boxes that other pages show too, once the sign-in page has brought them. */
  interface SigninTemplates {
    existingClient?(options?: { cls?: string }): string
    newUser?(): string
  }
}
declare module '../../core/vimo' {
  interface Datas {
    /** What the sign-in by another service has told of the customer. */
    facebook?: unknown
    _guestFields?: unknown
  }
  interface Modules {
    signin: typeof signin & SigninScreens
  }
}
