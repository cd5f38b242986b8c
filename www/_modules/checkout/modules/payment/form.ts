import { $ } from '../../../../core/dom'

/** The form in which the customer pays: that of another try, or that of the page. */
export const payForm = (): JQuery => {
  const retry = $('#reProcessPayment form')
  return retry.length ? retry : $('#checkoutPage form')
}

export const fieldIn = (form: JQuery, name: string): JQuery<HTMLInputElement | HTMLSelectElement> =>
  form.find<HTMLInputElement | HTMLSelectElement>(`[name="${name}"]`)
export const valueIn = (form: JQuery, name: string): string => String(fieldIn(form, name).val() ?? '').trim()

/** Name of a field of a card that isn't stored. */
export const cardField = (name: string): string => `checkout.cc.newcc.${name}`
