import { $ } from '../../core/dom'
import { usePart } from '../../core/parts'
import { toggle } from '../../core/ui/visible'
import { vimo } from '../../core/vimo'
import { calculatorButton } from '../shipping/calculatorButton'

const offLine = '.whyNoSend .offLine, #fullCart .offLine'
const showIf =
  (selector: string) =>
  (stands: boolean): void => {
    if (stands) $(selector).show()
  }
const problem = (text: string): void => vimo.log('L', `**********PROBLEM********** -- ${text}`)

/** What the page shows beside the list of reasons, by the code of the test whose outcome it gets. */
export const notices: Record<string, (stands: boolean) => void> = {
  socket_offline(stands) {
    if (stands) return
    // The link is back. That the order hasn't left stays true, and its customer may not have read it yet.
    const text = $('#orderProcessingStatus > [data-code="offline"]').attr('data-code', 'lost').find('[vimo-lang]')
    if (text.length)
      vimo.functions.language.parseLocales(text.attr('vimo-lang', 'checkout.process.alerts.errorTypes.lost'))
  },
  branch_is_offline: showIf(`.branchIsClosed, ${offLine}`),
  gateway_override_offline: showIf(offLine),
  branch_is_down: showIf(offLine),
  // The notice of the hours comes with the branch's own checks.
  branch_unavailable_at_time(stands) {
    if (stands) $('.branchIsClosed').hide()
  },
  branch_disabled: showIf(`.branchIsClosed, ${offLine}`),
  address_not_served(stands) {
    if (stands)
      usePart(
        () => import('./unserved'),
        ({ offerServer }) => offerServer(),
      )
  },
  hasUnavailableItem(stands) {
    if (stands) problem('at least 1 item unavailable now')
    toggle($('.unavailableItemsInCart').toggleClass('hidden', !stands), stands)
  },
  customer_object_empty(stands) {
    if (!stands) return
    problem('no customers in the cart')
    vimo.datas.cart.customers = structuredClone(vimo.defaultcart.customers)
  },
  meal_fault(stands) {
    if (!stands) return
    const isShop = vimo.cfg.site.mode === 'retail'
    for (const row of vimo.datas.cart.meal?.fault ?? []) {
      const notice = $(`[data-customer="${Number(row)}"] .noFood`)
        .first()
        .show()
      notice.find('.noItems').toggle(isShop)
      notice.find('.noFood').toggle(!isShop)
    }
  },
  hasMeal_error(stands) {
    if (stands) {
      $('#needMeal #needMealSpan').show()
      $('#needMeal #needItemSpan').hide()
    }
    toggle($('#needMeal'), stands)
  },
  /** On the cart page, the way to a carrier takes the place of the way on. */
  shipping_method_not_selected(stands) {
    const buttons = $('#fullCart .cartBottomButtonsRight')
    const calculator = buttons.find('.deliveryCalculator')
    if (stands === calculator.length > 0 || !buttons.length) return
    toggle($('#fullCart .vimoCartContinueBtn'), !stands)
    if (!stands) return void calculator.remove()
    vimo.layout.outContent(buttons, calculatorButton('btn-primary btn-lg btn-block'), true)
    vimo.modules.cart.bind.calculateDelivery()
  },
  already_sending_order(stands) {
    // The button that has sent it says so itself.
    $('.whyNoSend .anOrderIsAlreadyInProcess').toggle(stands && !$('.submitBtn[data-process="init"]').length)
  },
}
