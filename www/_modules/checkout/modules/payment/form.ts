import { $ } from '../../../../core/dom'
import { moneySigns } from '../../../../core/forms/masks'
import { toCents, toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { typedTip } from '../../rules/payment'
import { followed, followedOrder } from '../journey/journey'

const retryForm = (): JQuery => $('#reProcessPayment form')
/** The server has the order, and it waits for another try to pay. */
export const isPayingAgain = (): boolean => retryForm().length > 0

/** The form in which the customer pays: that of another try, or that of the page. An order's end may hold a form too. */
export const payForm = (): JQuery => (isPayingAgain() ? retryForm() : $('#checkoutPage form').not('#timeline form'))

/**
 * The tip that an order left with, also where the server doesn't repeat it, and what it comes to without it: another try to pay
 * may have another tip.
 */
export const sentTip = (): number => toCents(followedOrder()?.amounts.tip ?? followed()?.cart?.tip)
export const untipped = (): number => toCents(toNumber(followedOrder()?.total) - sentTip())

/** The amount that the customer pays with this form. */
export const amountDue = (): number =>
  isPayingAgain() ? toCents(untipped() + toNumber(tipIn(retryForm()))) : toNumber(vimo.datas.cart.total)

export const fieldIn = (form: JQuery, name: string): JQuery<HTMLInputElement | HTMLSelectElement> =>
  form.find<HTMLInputElement | HTMLSelectElement>(`[name="${name}"]`)
export const valueIn = (form: JQuery, name: string): string => String(fieldIn(form, name).val() ?? '').trim()

/** The field that says how the customer pays. */
export const method = 'checkout.cc.select'
export const methodField = (form: JQuery): JQuery<HTMLSelectElement> =>
  form.find<HTMLSelectElement>(`select[name="${method}"]`)
export const methodIn = (form: JQuery): string => valueIn(form, method)

export const tipField = (form: JQuery): JQuery<HTMLInputElement> =>
  form.find<HTMLInputElement>('[name="checkout.amount.tip"]')
/** The tip that is typed there; nothing where it can't be read. */
export const tipIn = (form: JQuery): number | undefined => typedTip(tipField(form).val(), moneySigns().dec)

/** Name of a field of a card that isn't stored. */
export const cardField = (name: string): string => `checkout.cc.newcc.${name}`
