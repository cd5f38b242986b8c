import { onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import { freeLine } from '../../core/firstScreen'
import { type Late, later } from '../../core/late'
import { usePart } from '../../core/parts'
import type { EventMessage } from '../../core/protocol'
import type { BranchRecord } from '../../core/records'
import { wayBack } from '../../core/redirect'
import { routed } from '../../core/routed'
import { isOn, isTurnedOff } from '../../core/rules/flags'
import { storeKey } from '../../core/state'
import { toggle } from '../../core/ui/visible'
import { type CheckoutPage, vimo } from '../../core/vimo'
import type { AddressRecord, Phone } from '../account/protocol'
import { emailLimit, isAnonymousOrder, needsValidEmail } from './fcts'
import type { PageMembers } from './page'
import { dropProofs } from './proofs'
import type { OrderForm } from './protocol'

const steps = (): Promise<typeof import('./progress')> => import('./progress')
/** The pages on the way from the cart to a sent order. */
const orderPages = ['cart', 'signin', 'signup', 'complements', 'checkout', 'process', 'processing']

const own = {
  progress: {
    /** Shows the steps of that way above its pages, and how far the customer has come: on a page, or at an address's parts. */
    set(route: string | string[]): void {
      const parts = [route].flat()
      const bar = $('.checkoutProgressSteps')
      if (!bar.length) return
      const isShown = orderPages.includes(parts[0] ?? '') && !vimo.modules.cart.isEmpty()
      toggle(bar, isShown)
      if (isShown) usePart(steps, ({ showStep }) => showStep(bar, parts))
    },
  },

  /** What the page was built from, for the order that leaves it. */
  _vars: undefined as CheckoutPage | undefined,

  routeEvent: routed<'checkout'>({
    submitOrder(_datas, message) {
      checkout.results.submitOrder(message)
    },
    retryPayment(_datas, message) {
      checkout.results.retryPayment(message)
    },
    savingOrderStatus(_datas, message) {
      checkout.results.savingOrderStatus(message)
    },
    orderStatusUpdate(_datas, message) {
      checkout.results.statusUpdate(message)
    },
    // The order's status says so too.
    userCanceled() {},
  }),

  /** Sends a request for a merchant's script. The client's own requests are typed: `request('checkout/…')`. */
  emit(message: Pick<EventMessage, 'action' | 'datas' | 'cback'>): void {
    vimo._emit({ module: 'checkout', ...message, cbackNoRetry: true })
  },

  /** Goes back past the page of complements, which leads on to the checkout again; false when it has done so. */
  _back(): boolean {
    const isPast = !isTurnedOff(vimo.datas.options.menu?.complementsPage?.enabled)
    if (!isPast || wayBack().at(-2) !== '/complements') return true
    history.go(-2)
    return false
  },

  /** The time on the cards of an order's way. */
  _dateFormat: 'HH:mm:ss',

  /** Somebody orders at a kiosk who needs no account for it. */
  isAnonymous(): boolean {
    const { cart, user } = vimo.datas
    return isAnonymousOrder(cart, user, isOn(vimo.cfg.kiosk?.login?.anonymous?.enabled))
  },

  /** Whether the customer's e-mail address allows an order of this size; a notice tells him when it doesn't. */
  checkEmailForAmount(): boolean {
    const { cart, options, user } = vimo.datas
    const isMissing = needsValidEmail(cart, user, options)
    const notice = $('.validEmailRequired').toggle(isMissing)
    const amount = notice.find('.validEmailAmount')
    if (isMissing && amount.length)
      vimo.functions.language.parseLocales(amount.attr('vimo-lang-price', emailLimit(options)))
    return !isMissing
  },
}

onCustomerLeaves(() => {
  dropProofs()
  // The page's record holds his name, his cards and what he has typed.
  checkout._vars = undefined
})

export const checkout: typeof vimo.modules.checkout = later(
  own,
  // An order that was sent is followed without the page.
  { results: () => import('./modules/submission/submission') },
  () => import('./page'),
)
vimo.modules.checkout = checkout

// A reload may have come between an order and its answer. What there is to say of it stands among the texts that come last.
void freeLine().then(() => {
  if (vimo.storage.getItem(storeKey('sentOrder'))) checkout.results.recall()
})

declare module '../../core/vimo' {
  /** What joins with the parts of the checkout. */
  interface CheckoutModules extends PageMembers {
    validate: CheckoutValidation
  }
  interface CheckoutPage {
    /** Who orders without an account: what he has told of himself, or simply true. */
    isGuest: unknown
    /** The address of a delivery or a catering. */
    a: AddressRecord | false
    branch: BranchRecord
    /** The order has to be paid with a loyalty or gift card. */
    loyaltyMandatory: boolean
    /** What the page shows. */
    fields: { isAnonymous: boolean }
    /** The number at which the customer can be reached. */
    userPhone: Phone | ''
    form: JQuery
    /** The form as it is sent. */
    postFields: OrderForm | null
  }
  interface CheckoutValidation {
    /** What was entered to pay with is complete. */
    all(debug?: boolean): boolean
    /** What the customer still has to do to pay: the path of its text, and the name of the field for it. */
    missing(): { text: string; field: string } | undefined
  }
  interface Modules {
    checkout: typeof own & Late<CheckoutModules>
  }
}
