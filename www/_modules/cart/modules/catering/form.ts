import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { dateAndTime } from '../../../../core/time/dates'
import { vimo } from '../../../../core/vimo'
import { permissions } from './fcts'

/** What the customer reads while the quotation is with the merchant. */
const waits: Record<string, 'warning' | 'info' | undefined> = { pendingApproval: 'warning', processing: 'info' }

/** Opens and locks the quotation's form and its buttons as the state of the quotation asks. */
export function checkBtns(): void {
  const { catering: quote, mode } = vimo.datas.cart
  if (mode !== 'Catering' || !quote) return
  const form = $('#cateringInfos')
  const chosen = (field: string): string => String(form.find(`[name="catering.${field}"]`).val() ?? '')
  const { edit, send, order } = permissions(
    { ...quote, billingAddress: chosen('billingAddress'), deliveryAddress: chosen('deliveryAddress') },
    dateAndTime(Date.now()),
  )
  form.find('input, select, textarea, button').prop('disabled', !edit)
  $('.vimoCateringSaveBtn, .vimoCateringSendBtn').prop('disabled', !send)
  $('.vimoCateringProcessBtn').prop('disabled', !order)
  const { status = '' } = quote
  const wait = Object.hasOwn(waits, status) ? waits[status] : undefined
  const area = $('.cateringQuotationStatus').toggle(!!wait)
  if (wait)
    vimo.layout.outContent(
      area,
      `<div class="alert alert-${wait}" role="status">${textOf(`cart.catering.status.${status}`)}</div>`,
    )
}
