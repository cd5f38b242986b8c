import { $ } from '../../../../core/dom'
import { readCardNumber } from '../../../../core/forms/cards'
import { atHand } from '../../../../core/late'
import { toNumber } from '../../../../core/rules/money'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { hasTerminal } from '../../kioskHost'
import { isExpired, isTaken, isTipped, kindOf, loyaltyCardIn } from '../../rules/payment'
import { waysToPay } from '../../view'
import { followBalances } from './balances'
import { amountDue, cardField, fieldIn, method, methodIn, payForm, tipField, tipIn, valueIn } from './form'

/** What still has to be done before the order can be paid. */
interface Missing {
  /** Locale path of what the customer reads. */
  text: string
  /** Name of the field that mends it. */
  field: string
}

const brands = ['visa', 'mastercard']

const path = (field: string): string => `checkout.cc.newcc.fields.${field}.errormessage`

function codeMissing(form: JQuery, card: 'newcc' | 'existcc'): Missing | undefined {
  const field = `checkout.cc.${card}.cvv`
  return /^\d{3,4}$/.test(valueIn(form, field)) ? undefined : { text: path('cvv'), field }
}

function cardMissing(form: JQuery): Missing | undefined {
  const number = valueIn(form, cardField('ccnumber'))
  const { brand, isValid } = readCardNumber(number)
  const missing = (text: string, field: string): Missing => ({ text, field: cardField(field) })
  if (!number) return missing(path('ccnumber'), 'ccnumber')
  if (brand && !brands.includes(brand)) return missing('checkout.cc.otherBrand', 'ccnumber')
  if (!isValid) return missing('forms.errors.creditcard', 'ccnumber')
  const [month, year] = [valueIn(form, cardField('exp.month')), valueIn(form, cardField('exp.year'))]
  if (isExpired(month, year, vimo.Date.get())) return missing('checkout.cc.expired', 'exp.month')
  // The fields begin with the present month: hardly anybody's card ends just then.
  if (!fieldIn(form, cardField('exp.month')).is('[data-seen]')) return missing('checkout.cc.checkExpiry', 'exp.month')
  return codeMissing(form, 'newcc')
}

const unchosen: Missing = { text: 'checkout.whyNoSend', field: method }
const unpayable: Missing = { text: 'checkout.cc.none', field: method }
const membersOnly: Missing = { text: 'checkout.cc.needsAccount', field: method }
const tooLittle: Missing = { text: 'checkout.footer.alerts.insuficientBalance', field: method }
/** A balance that stands on no card is too low. */
const tooLow: Missing = { text: 'checkout.panels.paymentInfos.loyalty.insufficientBalance.title', field: method }
/** The path of what a customer reads whose way to pay the merchant has turned off. */
export const notTaken = 'checkout.process.alerts.errorTypes.payment_mode_not_available'
/** The same where the tip is no amount. */
export const unreadable = 'checkout.cc.tipUnreadable'
const turnedOff: Missing = { text: notTaken, field: method }
const unpaid: Missing = { text: 'cart.failed.reasons.checkout_validation_failed', field: method }

/** What a balance lacks to pay the order, with the notices beside it. */
function balanceMissing(balance: number): Missing | undefined {
  const isEnough = balance >= amountDue()
  const panel = payForm().find('.paymentInfos')
  toggle(panel.find('.insufficientBalance'), !isEnough)
  panel.find('.currentBalance').toggleClass('text-danger', !isEnough)
  return isEnough ? undefined : tooLow
}

function loyaltyMissing(id: string): Missing | undefined {
  const card = vimo.datas.user?.loyaltyCards?.[id]
  return card && toNumber(card.balance) >= amountDue() ? undefined : tooLittle
}

/** The ways to pay that ask for nothing on the page itself. */
const others: Record<string, () => Missing | undefined> = {
  cash: () => undefined,
  card: () => undefined,
  // Whoever has closed the window of the payment service hasn't paid.
  stripe: () => (vimo.datas.cart.stripePayment ? undefined : { text: 'checkout.cc.payOutside', field: method }),
  paypal: () => (vimo.datas.cart.paypalPayment ? undefined : { text: 'checkout.cc.payOutside', field: method }),
  TPV: () => (hasTerminal() ? undefined : unpaid),
  balance: () => balanceMissing(toNumber(atHand(vimo.modules.account.prepaid).balance.get())),
  points: () => balanceMissing(vimo.modules.account.getPosBalance()),
}

/** There is a way to pay, or a card to add that would be one. */
const hasChoice = (form: JQuery): boolean =>
  fieldIn(form, method).find('option[value!=""]').length > 0 || form.find('.userCards.loyaltyMandatory').length > 0

/** The first thing that the customer still has to do so that his order can be paid. */
function lack(): Missing | undefined {
  const form = payForm()
  if (!form.length) return undefined
  const chosen = methodIn(form)
  const kind = kindOf(chosen)
  if (kind === 'none') return hasChoice(form) ? unchosen : waysToPay().needsAccount ? membersOnly : unpayable
  // The merchant may have turned it off since the page was drawn.
  if (!isTaken(chosen, waysToPay())) return turnedOff
  if (isTipped(chosen) && tipIn(form) === undefined) return { text: unreadable, field: tipField(form).attr('name')! }
  if (kind === 'new') return cardMissing(form)
  if (kind === 'stored') return codeMissing(form, 'existcc')
  if (kind === 'loyalty') return loyaltyMissing(loyaltyCardIn(chosen)!)
  return Object.hasOwn(others, chosen) ? others[chosen]!() : unpaid
}

/** As `lack`, and says it on the page. */
export function missing(): Missing | undefined {
  followBalances()
  const found = lack()
  const notices = $('.whyNoSend')
  toggle(notices.find('.noPayMeth'), found === unchosen)
  toggle(notices.find('.insuficientBalance'), found === tooLittle)
  const isOther = !!found && ![unchosen, tooLittle].includes(found)
  const text = toggle(notices.find('.paymentMissing'), isOther).children('span')
  if (isOther && text.length && text.attr('vimo-lang') !== found.text)
    vimo.functions.language.parseLocales(text.attr('vimo-lang', found.text))
  return found
}

/** All that the payment needs is there. */
export function all(debug = false): boolean {
  const found = missing()
  if (debug && found) vimo.log('L', `payment: ${found.text} (${found.field})`)
  return !found
}
