import { $ } from '../../core/dom'
import { vimo } from '../../core/vimo'
import { emailLimit, needsValidEmail } from './fcts'
import { progress } from './progress'

const checkout = {
  progress,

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

vimo.modules.checkout = checkout

declare module '../../core/vimo' {
  /** What joins with the parts of the checkout. */
  interface CheckoutModules {
    /** Shows the checkout page. */
    _init?(): void
    /** Draws the page anew from the cart. */
    load?(): void
    /** Judges what was entered on the page. */
    validate?: { all(debug?: boolean): boolean }
    /** Watches for an order that the customer has only just sent. */
    checkLastOrder?: { clear(): void }
  }
  interface Modules {
    checkout: typeof checkout & CheckoutModules
  }
}
