import { $ } from '../../../../core/dom'
import { escapeMarkup, textOf } from '../../../../core/markup'
import { render, template } from '../../../../core/templates'
import { dateAndTime } from '../../../../core/time/dates'
import { vimo } from '../../../../core/vimo'
import type { AddressRecord } from '../../../account/protocol'
import { permissions } from './fcts'
import type { CateringQuote } from './protocol'
import { isSending, send } from './sending'

const form = (): JQuery => $('#cateringInfos')
const field = (name: string): JQuery => form().find(`[name="catering.${name}"]`)

/** What the customer reads above the buttons: where his quotation is, and what the merchant says to it. */
const notices: Record<string, { look: string; hasRemark?: true } | undefined> = {
  sending: { look: 'info' },
  pendingApproval: { look: 'warning' },
  processing: { look: 'info' },
  pendingClientInput: { look: 'info', hasRemark: true },
  preAuthFailed: { look: 'danger', hasRemark: true },
}

function showStatus({ status: own = '', remarks }: CateringQuote): void {
  const status = isSending() ? 'sending' : own
  const notice = Object.hasOwn(notices, status) ? notices[status] : undefined
  const area = $('.cateringQuotationStatus').toggle(!!notice)
  if (!notice) return
  const remark = notice.hasRemark && remarks?.[0]?.remarks
  const words = remark ? `<p class="merchantRemark">${escapeMarkup(remark)}</p>` : ''
  const text = `<div class="alert alert-${notice.look}" role="status">${textOf(`cart.catering.status.${status}`)}${words}</div>`
  // This runs after each change: a notice that stays the same is read out once.
  if (area.attr('data-shown') !== text) vimo.layout.outContent(area.attr('data-shown', text), text)
}

/** Opens and locks the quotation's form and its buttons as the state of the quotation asks. */
export function checkBtns(): void {
  const { catering: quote, mode } = vimo.datas.cart
  if (mode !== 'Catering' || !quote) return
  const chosen = (name: string): string => String(field(name).val() ?? '')
  const { edit, send, order } = permissions(
    { ...quote, billingAddress: chosen('billingAddress'), deliveryAddress: chosen('deliveryAddress') },
    dateAndTime(Date.now()),
  )
  const isFree = !isSending()
  form()
    .find('input, select, textarea, button')
    .prop('disabled', !edit || !isFree)
  $('.vimoCateringSaveBtn, .vimoCateringSendBtn').prop('disabled', !send || !isFree)
  $('.vimoCateringProcessBtn').prop('disabled', !order || !isFree)
  showStatus(quote)
}

/** What hangs on the day that is wanted: whether the branch is open then, and what it serves. */
export function datePickerChanged(input: HTMLInputElement): void {
  const { cart } = vimo.modules
  quoteNow().duedate = input.value
  cart.save()
  cart.reprice()
  cart.catering.checkBtns()
}

const quoteNow = (): CateringQuote => (vimo.datas.cart.catering ??= {})

/** Lets the customer write his quotation and send it. */
export function bindInputs(): void {
  const { cart } = vimo.modules
  quoteNow()
  vimo.forms.bindFields.all(form())
  form()
    .off('.catering')
    .on('change.catering', 'select, textarea', ({ target }) => {
      keep(target)
      cart.setLastChanged(true)
    })
    // The page may be drawn anew while somebody writes.
    .on('input.catering', 'textarea', ({ target }) => {
      keep(target)
      cart.save()
    })
    .on('click.catering', '.addAddressBtn', ({ currentTarget }) => {
      const list = $(currentTarget).closest('.form-group').find('select')
      vimo.modules.account.addresses.add.init(undefined, 'body', { cback: (address) => addAddress(address, list) })
    })
  $('.cateringBottomButtons button')
    .off('click')
    .on('click', ({ currentTarget }) => {
      cart.catering.checkBtns()
      if (!$(currentTarget).is(':disabled')) void send(currentTarget.dataset.action)
    })
  if (isSending()) vimo.blockUI({ target: '#fullCart' })
  cart.catering.checkBtns()
}

/** Writes the field that was changed into the quotation, and no other: the rest is the server's. */
function keep({ name, value }: HTMLSelectElement | HTMLTextAreaElement): void {
  Object.assign(quoteNow(), { [name.replace(/^catering\./, '')]: value })
}

/** Adds a new address to both lists, billing and delivery, and chooses it in the one that it was made for. */
function addAddress(address: AddressRecord, list: JQuery): void {
  const text = render('cateringAddress', () => template.cart.catering.address(), address)
  const option = `<option value="${escapeMarkup(String(address.id))}">${text}</option>`
  form()
    .find('select')
    .filter(
      (_, one) =>
        !$(one)
          .find('option')
          .is(`[value="${CSS.escape(String(address.id))}"]`),
    )
    .append(option)
  list.val(String(address.id)).trigger('change')
  $('#addAddressModal').modal('hide')
}
