/*
 * A modal with one field puts a table number into the cart before an order is sent. The template
 * is registered first, the dialog then renders it and listens for its form. The answer travels
 * through the cart rather than as an argument: submitting writes it there, and closing reads it to
 * decide whether the caller goes on.
 */
import { icon, textOf } from '../../../../core/markup'
import { beginAt, dialog } from '../../../../core/page/dialog'
import { addTemplates, render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'

/** At a kiosk: where the food is to be brought. */
const seatingNumber = (): string =>
  vimo.layout.modal({
    id: 'seatingNumber',
    attr: ' data-bs-backdrop="static"',
    title: `${textOf('checkout.modals.seatingNumber.title')}{{label}}`,
    // The kiosk's keyboard serves forms.
    body: /* html */ `
<form id="seatingNumberForm">
  <label for="seatingNumberField" vimo-lang="vimo.cfg.kiosk.modules.seatings.messageClient">{{label}}</label>
  <input id="seatingNumberField" class="form-control input-lg" inputmode="numeric" autocomplete="off" maxlength="12">
</form>`,
    close: false,
    btns: `<button type="submit" form="seatingNumberForm" class="btn btn-primary btn-lg">${textOf('checkout.modals.seatingNumber.continue')} ${icon('chevron-right')}</button>`,
  })
addTemplates('checkout', { modals: { seatingNumber } })

/** Asks at which table the customer sits, and goes on once he has said it. */
export const askSeat = dialog({
  markup: (_then: () => void) =>
    render('checkout_manual_seating', () => template.checkout.modals.seatingNumber(), {
      label: vimo.cfg.kiosk?.modules?.seatings?.invoiceText,
    }),
  bind(element) {
    const field = element.find<HTMLInputElement>('input')
    const accept = (event: JQuery.Event): void => {
      // Without this the browser would send the form itself and leave the page.
      event.preventDefault()
      const number = String(field.val()).trim()
      // Blanks alone count as nothing: " 12 " gives "12", but "  " keeps the window open.
      if (!number) return void field.trigger('focus')
      const { cart } = vimo.datas
      // Stored before hiding, because closed() looks for it.
      cart.seatingNumber = number
      cart.seatingLabel = vimo.cfg.kiosk?.modules?.seatings?.invoiceText
      element.modal('hide')
    }
    beginAt(element, 'input')
    // The event bubbles up from the form inside.
    element.on('submit', accept)
  },
  closed(then) {
    // Closed without a number, the order stays unsent.
    if (vimo.datas.cart.seatingNumber) then()
  },
})

declare module '../../../../core/templates' {
  interface CheckoutTemplates {
    modals: { seatingNumber: typeof seatingNumber }
  }
}
