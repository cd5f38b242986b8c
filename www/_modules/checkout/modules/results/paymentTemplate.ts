/*
 * Builds the markup shown when an order has to be paid for again: a whole form with the ways to
 * pay and the ways out, and two shorter notices for a terminal. The functions return strings whose
 * {{...}} tags are still open, so the values of the order come in only when the template is
 * rendered. Importing the module registers all three under template.checkout, and the declaration
 * at the end gives them their types there.
 */
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

const hidden = 'style="display: none"'
/**
 * Both labels are in the markup from the start, the second one hidden, so a button can change over
 * by toggling two spans. What comes in as more belongs to the normal label alone: the amount on
 * the submit button goes away with it.
 */
const states = (symbol: string, label: string, sending: string, more = ''): string => /* html */ `
<span class="normalState">${icon(symbol)} ${textOf(label)} ${more}</span>
<span class="submittingState" ${hidden}>${icon('refresh', 'fa-spin')} ${textOf(sending)}</span>`
const reprocess = (path: string): string => `checkout.process.reProcessPayment.${path}`

/** Another try to pay, and the ways out of it. */
const paymentInfos = (): string => /* html */ `
<div class="paymentInfosWrapper">
  <form action="nobots.html" method="post">
    ${template.checkout.panels.paymentsForm.base()}
    {{#tipsallowed}}{{#due}}
    <div class="checkoutAmounts">
      <div class="untipped">${textOf(reprocess('order'))} <span class="amount" vimo-lang-price="{{untipped}}"></span></div>
      ${template.checkout.panels.tipRow()}
    </div>
    {{/due}}{{/tipsallowed}}
    <div class="retryFooter">
      <div class="whyNoSend">${template.checkout.panels.paymentsForm.hints()}</div>
      <button type="submit" class="btn btn-primary btn-lg btn-block submitBtn vimoCheckoutBtn vimocanblock reProcessPayment">
        ${states('chevron-right', 'checkout.footer.buttons.confirm.reconfirm', 'checkout.footer.buttons.submitting.label', '<span class="orderTotals" vimo-lang-price="{{due}}"></span>')}
      </button>
    </div>
  </form>
  <div class="choices">
    <button type="button" class="btn btn-default editCartBtn" data-id="{{id}}">${icon('chevron-left')} ${textOf(reprocess('editMyOrder.button'))}</button>
    <button type="button" class="btn btn-link cancelBtn" data-id="{{id}}">
      ${states('times', reprocess('cancelMyOrder.button.normal'), reprocess('cancelMyOrder.button.submitting'))}
    </button>
  </div>
</div>`

/**
 * Returns finished markup, whereas reprocess returns a bare path that still has to go through
 * textOf.
 */
const failed = (path: string): string =>
  textOf(`checkout.process.alerts.paymentCaptureProcessing.blockUI.failed.${path}`)

/** The same at a kiosk whose terminal reads the card. */
const terminalFailed = (): string => /* html */ `
<div class="alert alert-danger" role="alert">${failed('text')}<blockquote class="paErrorDetails hidden"></blockquote></div>
<button type="button" class="btn btn-primary btn-lg btn-block reProcessPayment">${failed('tryagain')}</button>
<button type="button" class="btn btn-default cancelBtn">${failed('cancel')}</button>`

/**
 * Cancelling is the only way out offered here; there is no button for another try.
 */
const terminalSilent = (): string => /* html */ `
<div class="alert alert-info" role="status">${textOf('checkout.process.alerts.terminalSilent')}</div>
<button type="button" class="btn btn-default btn-lg btn-block cancelBtn">${failed('cancel')}</button>`

addTemplates('checkout', { paymentInfos, terminalFailed, terminalSilent })

declare module '../../../../core/templates' {
  interface CheckoutTemplates {
    paymentInfos: typeof paymentInfos
    terminalFailed: typeof terminalFailed
    terminalSilent: typeof terminalSilent
  }
}
