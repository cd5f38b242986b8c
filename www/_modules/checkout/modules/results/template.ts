/*
 * Builds the markup of the page that follows an order: a timeline with a card for each step, and
 * apart from it the window with the order number and the notice of a longer wait. Small helpers
 * prepare the fields of a card, _article draws it, and success strings the cards together, those
 * after the first hidden until their step comes. The class names tie the cards to the status
 * handlers, which ask for them by name, as in card('orderConfirmed'): a name changed here has to
 * change there too. The {{...}} tags stay open until the template is rendered.
 */
import { attributes, icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import '../../../../styles/timeline.scss'
import '../../../cart/choicesTemplate'

/** How far a step is: its glyph and its colours follow from it. */
type Style = 'default' | 'info' | 'success' | 'danger' | 'warning' | 'primary'

interface Article {
  id?: string
  /** The style, then the names of the card. With "hidden" it shows when its step comes. */
  cls: `${Style} ${string}`
  /** A pointer from the card to the line. */
  arrow?: boolean
  /**
   * Without a symbol the card gets no icon heading at all, and animate and bordered have no
   * effect.
   */
  icon?: string | false
  /** A ring turns around the icon. */
  animate?: boolean
  /** The icon is ringed in the colour of the card. */
  bordered?: boolean
  /** Locale path. */
  title: string
  /**
   * Finished markup, put in as it is, unlike the title, which is a path.
   */
  body?: string
}

/**
 * Gives only the path: alerts('orderSaved.text') is checkout.process.alerts.orderSaved.text. It
 * suits the title of a card, which _article itself passes to textOf; inside a body text is needed
 * instead, since nothing there is looked up any more.
 */
const alerts = (path: string): string => `checkout.process.alerts.${path}`
const text = (path: string): string => textOf(alerts(path))
const paragraph = (path: string, cls = ''): string => `<p${attributes({ class: cls })}>${text(path)}</p>`

/** A step that is done by machines: under way, failed, done. */
const working = (name: string, symbol: string, title: string, body = paragraph(`${name}.info`)): string =>
  template.checkout.results.submit._article({
    cls: `default ${name} hidden`,
    icon: symbol,
    animate: true,
    title: alerts(title),
    body,
  })
/**
 * A step that is over, well or badly. The icon is ringed and doesn't turn, and the caller chooses
 * the colour. Without a body the card stays empty, whereas working falls back on the text at the
 * name of the step followed by ".info".
 */
const ended = (style: Style, name: string, symbol: string, title: string, body = ''): string =>
  template.checkout.results.submit._article({
    cls: `${style} ${name} hidden`,
    icon: symbol,
    bordered: true,
    title: alerts(title),
    body,
  })

/** What the customer's bank says of his card. */
const details = (cls: string): string => `<blockquote class="${cls} hidden"></blockquote>`
/** One line for each kind of error; that of the present one shows. */
const errorTypes = (step: string, types: string[]): string =>
  types
    .map(
      (type) =>
        `<p class="${step}_error hidden" data-error-type="${type}"><span vimo-lang="${alerts(`errorTypes.${type}`)}"></span></p>`,
    )
    .join('')

/** After a failure: the amount is only reserved, not charged. */
const onlyReserved = (): string => paragraph('paymentPreAuthProcessed.onlyReserved', 'onlyReserved hidden')

/** The number of the branch, wherever a text asks to call there. */
const call = `{{#phone}}<a class="btn btn-default callBranch" href="tel:{{phone}}">${icon('phone')} <span vimo-lang-phone="{{phone}}">{{phone}}</span></a>{{/phone}}`

/**
 * Stands in two cards, orderConfirmed and orderCompleted, so it has to be looked for within its
 * card and must not get an id. It stays hidden until there is something to warn of.
 */
const posWarning = (): string => /* html */ `
<div class="posWarning alert alert-warning hidden"><p>${text('orderConfirmed.posWarning')}</p>${call}</div>`

/**
 * A line of the summary, hidden until its value is known. The label is a locale path, the value
 * finished markup: the callers pass an empty span to be filled later, found by its class within
 * the row.
 */
const row = (cls: string, label: string, value: string): string =>
  `<tr class="${cls} hidden"><th scope="row">${textOf(label)}</th><td>${value}</td></tr>`

/**
 * The first argument carries both the look and the name by which the button is found, as in
 * "btn-default giveBack". The explicit type keeps a click from submitting a form around it.
 */
const button = (cls: string, symbol: string, label: string): string =>
  `<button type="button" class="btn ${cls}">${icon(symbol)} ${textOf(label)}</button>`

/** What was ordered isn't lost with the order. */
const giveBack = (): string => button('btn-default giveBack', 'pencil', alerts('giveBack'))

/**
 * Used by pendingApproval and by orderConfirmation. Since success draws the one only without
 * isIntegrated and the other only with it, a timeline never holds two cards of this name. The
 * paragraph for the reason starts empty, and the remark on the reserved amount starts hidden.
 */
const orderRejected = (): string =>
  ended(
    'danger',
    'orderRejected',
    'warning',
    'orderRejected.text',
    `<p class="reason"></p>${onlyReserved()}<div class="choices">${button('btn-primary reorderAddChange', 'refresh', 'account.orders.history.reorder')} ${giveBack()} ${call}</div>`,
  )

/**
 * The parts call one another through template and not directly, so they can be drawn only once
 * addTemplates has run, and what is registered at the time of the call is what gets drawn.
 */
const submit = {
  /** One step of the order's way. The heading of its text keeps the time at which it was reached. */
  _article({ id, cls, arrow = true, icon: symbol, animate, bordered, title, body = '' }: Article): string {
    // All three glyphs are drawn at once and the markup doesn't choose among them, so a card can
    // change its style later, as restyle does, without being drawn again.
    const heading = symbol
      ? /* html */ `
  <div class="panel-heading icon${bordered ? ' bordered' : ''}${animate ? ' animated' : ''}">
    ${icon('check', 'isDone')}${icon('warning', 'isWrong')}${icon(symbol, 'isOwn')}
  </div>`
      : ''
    // The style has to come first in cls, because the prefix is put before the whole string:
    // "default sendingOrderToPOS hidden" becomes "panel panel-default sendingOrderToPOS hidden".
    // Card and body are hidden separately, the one by a class and the other by an inline style, so
    // showing a card doesn't open its text; the handlers open .panel-body on their own.
    return /* html */ `
<article${attributes({ id })} class="panel panel-${cls}">
  ${arrow ? '<i class="arrow" aria-hidden="true"></i>' : ''}${heading}
  <div class="panel-heading"><h2 class="panel-title">${textOf(title)}</h2><time></time></div>
  <div class="panel-body" style="display: none">${body}</div>
</article>`
  },

  /** The way of an order, one card for each step. */
  success: (): string => /* html */ `
<div class="timeline" id="timeline">
  <div class="line"></div>
  ${template.checkout.results.submit._article({
    cls: 'success orderSaved',
    icon: 'save',
    bordered: true,
    title: alerts('orderSaved.text'),
    body: /* html */ `
<p>${text('orderSaved.orderNumber')} <b id="orderid">{{id}}</b>.</p>
{{#choices}}${template.cart.choices()}{{/choices}}
{{#phone}}<p>${text('orderSaved.moreInfos')} <a id="phone" href="tel:{{phone}}" vimo-lang-phone="{{phone}}">{{phone}}</a>.</p>{{/phone}}`,
  })}
  ${template.checkout.results.submit.paymentPreAuthProcessing()}
  ${template.checkout.results.submit.balanceCheckProcessing()}
  {{^isIntegrated}}${template.checkout.results.submit.pendingApproval()}{{/isIntegrated}}
  {{#isIntegrated}}
    ${template.checkout.results.submit.sendingOrder()}
    ${template.checkout.results.submit.orderConfirmation()}
  {{/isIntegrated}}
  ${template.checkout.results.submit.paymentCaptureProcessing()}
  ${template.checkout.results.submit.balanceCaptureProcessing()}
  ${template.checkout.results.submit.orderCompleted()}
  ${template.checkout.results.submit.pendingCancelation()}
  ${template.checkout.guestCheckout.suggestSignUp()}
</div>`,

  // The first three cards share one title, so the heading reads the same while the step goes from
  // under way to failed or done. The transaction number is written in by its id, and the text of
  // that card is closed when no number is told. The card for shops stands here because their order
  // ends for the page once it is paid.
  paymentPreAuthProcessing: (): string =>
    working('paymentPreAuthProcessing', 'credit-card', 'paymentPreAuthProcessing.text') +
    ended(
      'danger',
      'paymentPreAuthFailed',
      'credit-card',
      'paymentPreAuthProcessing.text',
      `<p class="failedText">${text('paymentPreAuthFailed.text')}</p>${details('paErrorDetails')}<div id="reProcessPayment"></div>`,
    ) +
    ended(
      'success',
      'paymentPreAuthProcessed',
      'credit-card',
      'paymentPreAuthProcessing.text',
      `<p>${text('paymentPreAuthProcessed.text')} <b id="transactionid">_</b></p>`,
    ) +
    ended(
      'success',
      'retailOrderProcessing',
      'check',
      'retailOrderProcessing.text',
      `${paragraph('retailOrderProcessing.info')}<p>${text('orderCompleted.resume.thanks')} {{site.name}}!</p>`,
    ),

  // Follows the pattern of the card payment, but a failure offers three ways on: refill the
  // balance, try again or cancel. Its quote has the same class as that of the failed payment, so
  // clearing the details at a new try empties both.
  balanceCheckProcessing: (): string =>
    working('balanceCheckProcessing', 'money', 'balanceCheckProcessing.text') +
    ended(
      'danger',
      'balanceCheckFailed',
      'money',
      'balanceCheckProcessing.text',
      /* html */ `
${paragraph('balanceCheckFailed.text')}${details('paErrorDetails')}
<div class="choices">
  ${button('btn-primary refillBalanceBtn', 'plus', alerts('balanceCheckFailed.refillTxt'))}
  ${button('btn-default retryNow', 'refresh', alerts('balanceCheckFailed.retryNow'))}
  ${button('btn-link cancelBtn', 'times', alerts('paymentCaptureProcessing.blockUI.failed.cancel'))}
</div>`,
    ) +
    ended(
      'success',
      'balanceCheckCleared',
      'money',
      'balanceCheckProcessing.text',
      paragraph('balanceCheckCleared.text'),
    ),

  /** A branch without a connected point of sale: somebody there decides. */
  pendingApproval: (): string =>
    working('pendingApproval', 'print', 'pendingApproval.text') +
    ended('success', 'orderApproved', 'check', 'orderApproved.text') +
    orderRejected(),

  // The card under way is called sendingOrderToPOS, not sendingOrder, and the handlers ask for it
  // by that name. Of the four error lines the one whose type equals the server's code is shown;
  // with a code outside the list all of them stay hidden and only the general text remains.
  sendingOrder: (): string =>
    working('sendingOrderToPOS', 'cloud-upload', 'sendingOrder.text', paragraph('sendingOrder.info')) +
    ended('success', 'xmlFileWritten', 'check', 'sendingOrder.text', paragraph('xmlFileWritten.info')) +
    ended(
      'danger',
      'sendingOrderFailed',
      'warning',
      'sendingOrder.text',
      `${paragraph('sendingOrderFailed.text')}${onlyReserved()}${errorTypes('sendingOrderFailed', ['timeout', 'unreachable', 'posError', 'internalError'])}<div class="choices">${call} ${giveBack()}</div>`,
    ),

  // The waiting card isn't made by working, because it doesn't turn from the start: the handler of
  // xmlFileWritten colours and animates it, and that of xmlFileProcessed swaps its first paragraph
  // for the second. A failure that comes without a code counts here as posError. The element with
  // the class thanks receives the customer's first name when the order is confirmed.
  orderConfirmation: (): string =>
    template.checkout.results.submit._article({
      cls: 'default orderConfirmation hidden',
      icon: 'cloud-download',
      title: alerts('orderSent.text'),
      body:
        paragraph('orderSent.xmlFileWritten.text', 'orderSent_xmlFileWritten') +
        paragraph('orderSent.xmlFileProcessed.text', 'orderSent_xmlFileProcessed hidden'),
    }) +
    ended(
      'danger',
      'orderConfirmationFailed',
      'warning',
      'orderSent.text',
      `<p><b>${text('orderConfirmationFailed.text')}</b></p>${errorTypes('orderConfirmationFailed', ['timeout', 'unreachable', 'posError'])}<div class="choices">${call}</div>`,
    ) +
    ended(
      'success',
      'orderConfirmed orderConfirmationCompleted',
      'check',
      'orderSent.text',
      `<p>${textOf(alerts('orderConfirmed.text'), '', 'thanks')} <span class="orderNumber"></span></p>${posWarning()}`,
    ) +
    orderRejected(),

  // There are cards for under way and done, none for a failure. The authorisation code is told
  // only once, so after a reload the second card stands without its text.
  paymentCaptureProcessing: (): string =>
    working('paymentCaptureProcessing', 'credit-card', 'paymentCaptureProcessing.text') +
    ended(
      'success',
      'paymentCaptureProcessed',
      'check',
      'paymentCaptureProcessed.title',
      `<p>${text('paymentCaptureProcessed.text')} <b id="paymentAuthCode"></b></p>`,
    ),

  // The counterpart for a balance, with an id of its own for the code, since both captures are in
  // the same timeline.
  balanceCaptureProcessing: (): string =>
    working('balanceCaptureProcessing', 'money', 'balanceCaptureProcessing.text') +
    ended(
      'success',
      'balanceCaptureCleared',
      'check',
      'balanceCaptureCleared.title',
      `<p>${text('balanceCaptureCleared.text')} <b id="balanceAuthCode"></b></p>`,
    ),

  /** What the customer has to know of his order in the end. */
  orderCompleted: (): string =>
    ended(
      'success',
      'orderCompleted',
      'check',
      'orderConfirmed.title',
      /* html */ `
${posWarning()}
<table class="table resume">
  <caption>${text('orderCompleted.resume.title')}</caption>
  <tbody>
    ${row('eta', alerts('orderApproved.eta.{{order.mode}}'), '<span class="time"></span>')}
    ${row('order_Number', alerts('orderCompleted.resume.ordernb'), '<span class="orderNumber"></span>')}
    ${row('invoice_Number', alerts('orderCompleted.resume.ordernb'), '<span class="invoiceNumber"></span>')}
    ${row('amount_paid', alerts('orderCompleted.resume.amount_paid'), '<span class="amount"></span>')}
    ${row('amount_due', alerts('orderCompleted.resume.amount_due'), '<span class="amount"></span>')}
    <tr class="email">
      <th scope="row">${text('orderCompleted.resume.email')}</th>
      <td>
        <span class="email_enabled hidden">{{user.email}}</span>
        <span class="email_disabled hidden">${textOf('account.sendconfmail')} ${textOf('account.sendconfmail.disabled')}</span>
        <span class="no_email hidden">${textOf('account.email.errors.noemail')}</span>
      </td>
    </tr>
  </tbody>
</table>
<p>${text('orderCompleted.resume.thanks')} {{site.name}}!</p>`,
    ),

  // Neither card has a text, only a title. The first is drawn by _article directly because working
  // would give it the default style and look for an info text.
  pendingCancelation: (): string =>
    template.checkout.results.submit._article({
      cls: 'info pendingCancelation hidden',
      icon: 'times',
      animate: true,
      title: alerts('pendingCancelation.title'),
    }) + ended('success', 'orderCanceled', 'check', 'orderCanceled.title'),
}

/** The number of the order, over everything else. */
const orderConfirmationModal = (): string =>
  vimo.layout.modal({
    id: 'orderConfirmationModal',
    title: `${icon('check')} ${textOf('checkout.orderConfirmationModal.title')}`,
    body: `<p>${textOf('checkout.orderConfirmationModal.text')}</p><p class="orderNumber"></p>`,
    closeBtn: { label: textOf('checkout.orderConfirmationModal.close') },
  })

/** The order needs a while. */
const integratedWait = (): string => /* html */ `
<div class="integratedWait alert alert-warning" style="display: none">
  <small class="time"></small>
  <h3>${icon('clock-o')} ${text('delay.wait.msg')}</h3>
  <p>${text('delay.wait.msgDetails')}</p>
</div>`

const results = { submit, orderConfirmationModal, integratedWait }
addTemplates('checkout', { results })

/**
 * The type is taken from the object itself, so a card added to submit is known to template without
 * a change here.
 */
declare module '../../../../core/templates' {
  interface CheckoutTemplates {
    results: typeof results
  }
}
