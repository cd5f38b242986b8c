import { onPageClick } from '../../core/clicks'
import {
  customerNames,
  forgetCustomer,
  forVisitor,
  hasAccount,
  keepEmail,
  onCustomerLeaves,
  signinPage,
} from '../../core/customer'
import { $ } from '../../core/dom'
import { isLate, type Late, later } from '../../core/late'
import { fetchPart, usePart } from '../../core/parts'
import type { EventMessage } from '../../core/protocol'
import type { CustomerRecord } from '../../core/records'
import { redirect } from '../../core/redirect'
import { routed } from '../../core/routed'
import { ofNobody } from '../../core/rules/ownership'
import type { SocialProfile } from '../../core/social'
import { isFilled } from '../../core/state'
import { render, type TemplateCache, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { withParts } from '../account/fcts'
import { guests } from './guests'
import type { SigninAnswer } from './protocol'
import { signinAnswered } from './underWay'

/** The forms and dialogs in which customers say who they are. */
const forms = (): Promise<typeof import('./forms')> => import('./forms')
const headerCache = (): TemplateCache => vimo.modules.system._tpls

/** The customer whose sign-in has been taken: an answer that comes twice must not lead him on twice. */
let entered: string | undefined

const signin = {
  routeEvent: routed<'signin'>({
    signin(datas, message) {
      const hasLeft = signinAnswered()
      // Whoever looks at something else by now isn't taken away from there.
      if (datas.result === 'success') enter(message, hasLeft ? '' : nextPage())
      else usePart(forms, ({ showRefusal }) => showRefusal(datas.result))
    },
    signinUnattended(_datas, message) {
      signin.signinSuccess(message, location.hash === '#!/signin' ? '#!/cart/selectAddress' : '')
    },
    getGuestID(_datas, message) {
      signin.getGuestID.received(message)
    },
    signInFB(_datas, message) {
      vimo.modules.signin.social.facebook.dbReturn(message)
    },
    signUpFB(_datas, message) {
      vimo.modules.signin.social.facebook.dbReturn(message)
    },
    registerGuest(_datas, message) {
      vimo.modules.signup.registerGuest.received_infos(message)
    },
  }),

  /** Sends a request for a merchant's script. The client's own requests are typed: `request('signin/…')`. */
  emit(message: Pick<EventMessage, 'action' | 'datas' | 'cback'>): void {
    vimo._emit({ module: 'signin', ...message })
  },

  /** Installs a customer who has signed in, whoever says so, and goes to the page named. */
  signinSuccess({ action, datas }: { action: string; datas: SigninAnswer }, next: string): void {
    const { account, cart, products } = vimo.modules
    const { user: former } = vimo.datas
    const user = withParts(datas.user ?? {}, former)
    // During a downtime, staff sign in whoever is there.
    if (hasAccount(former) && former!.id !== user.id) forgetCustomer()
    Object.assign(vimo.datas.cart, ofNobody)
    if (user.type === 'guest') {
      // He stays one, with his session.
      delete vimo.datas.cart.guest
      signin.removeGuestReferences()
    } else signin.becomeCustomer()
    vimo.stats.track.account.signin(user.id)
    if (user.language) vimo.functions.language.change(user.language)
    vimo.datas.user = user
    vimo.datas.pageAfterSignin = null
    account.checkPhone()
    vimo.layout.nav._do()
    if (vimo.cfg.mobile) $('.signedHide').show()
    // The cart beside the page may have come before the session.
    if ($('.sideLayoutBase').length) cart.side.balance.show()
    cart.save()
    if (!isLate(products.bindClientSelection)) products.bindClientSelection(true)
    const from = location.hash
    const goOn = forVisitor(() => {
      if (next && location.hash === from) {
        vimo.log(`signin.${action}; goto ${next}`)
        // The page that a guest has filled in is another one for who has an account.
        if (next === from) vimo.modules.system.showAgain()
        else redirect(next)
      }
      announce(user)
    })
    if (user.type === 'guest' || !vimo.datas.cart.searchOptions) goOn()
    else fetchPart(forms).then(() => vimo.modules.signin.addressMatch({ datas }, goOn), goOn)
  },

  /** Tells in the merchant's own header who is signed in. Whatever becomes of his template, the page goes on. */
  showInHeader(): void {
    const slot = $('#customHeader .userSign')
    if (!slot.length) return
    const { user } = vimo.datas
    const { customHeader } = template.system.base
    const isSignedIn = isFilled(user) && user!.type !== 'guest'
    try {
      slot.html(
        isSignedIn
          ? render('customheaderSignIn', () => customHeader.signedInCustomer(), customerNames(user!), headerCache())
          : render('customheaderSignOut', () => customHeader.signedOutCustomer(), {}, headerCache()),
      )
      vimo.functions.language.parseLocales(slot)
    } catch (error) {
      vimo.log('E', error)
    }
  },

  /** For merchants' templates that open a box of the sign-in page themselves. */
  mobileBtnsClick: (box?: string): void => vimo.modules.home.mobileBtnsClick(box),

  ...guests,
}

/** Somebody has signed in by a form. */
function enter(message: { action: string; datas: SigninAnswer }, next: string): void {
  const { user } = message.datas
  if (user?.id && user.id === entered) return
  entered = user?.id
  // The session may have answered in place of the dialog's own request.
  $('#existingUserSigninModal').modal('hide')
  vimo.log('L', `Customer ${user?.id} signed in`)
  keepEmail(user?.email)
  $('li.favoriteProducts').show()
  signin.signinSuccess(message, next)
  vimo.modules.cart.update()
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
  signin.showInHeader()
}

// The usual page is closed to a guest.
onPageClick('a[href="#!/signin"]', (_link, event) => {
  const page = signinPage()
  if (event.isDefaultPrevented() || page === '#!/signin') return
  event.preventDefault()
  location.hash = page
})

onCustomerLeaves(() => {
  entered = undefined
  $('html').removeAttr('vimo-signedIn-user')
  signin.showInHeader()
})

vimo.modules.signin = later(signin, { load: () => import('./page'), legal: () => import('./legal') }, forms)

declare module '../../core/vimo' {
  /** What joins with the forms and dialogs. */
  interface SigninModules {}
  interface Datas {
    /** What the sign-in by another service has told of the customer. */
    facebook?: SocialProfile
  }
  interface Modules {
    signin: typeof signin & Late<SigninModules>
  }
}
