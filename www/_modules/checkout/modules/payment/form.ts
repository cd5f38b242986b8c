import { $ } from '../../../../core/dom'
import { toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { followed } from '../results/followed'

const retryForm = (): JQuery => $('#reProcessPayment form')
/** The server has the order, and it waits for another try to pay. */
export const isPayingAgain = (): boolean => retryForm().length > 0

/** The form in which the customer pays: that of another try, or that of the page. An order's end may hold a form too. */
export const payForm = (): JQuery => (isPayingAgain() ? retryForm() : $('#checkoutPage form').not('#timeline form'))

/** The amount that the customer pays with this form. */
export const amountDue = (): number => toNumber(isPayingAgain() ? followed.order?.total : vimo.datas.cart.total)

export const fieldIn = (form: JQuery, name: string): JQuery<HTMLInputElement | HTMLSelectElement> =>
  form.find<HTMLInputElement | HTMLSelectElement>(`[name="${name}"]`)
export const valueIn = (form: JQuery, name: string): string => String(fieldIn(form, name).val() ?? '').trim()

/** Name of a field of a card that isn't stored. */
export const cardField = (name: string): string => `checkout.cc.newcc.${name}`
