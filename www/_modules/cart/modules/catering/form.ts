import { hasAccount } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { escapeMarkup, icon, textOf } from '../../../../core/markup'
import { render, template } from '../../../../core/templates'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import type { AddressRecord } from '../../../account/protocol'
import type { QuoteVerdict } from './fcts'
import type { CateringQuote } from './protocol'
import { isSending, send } from './sending'
import { verdictNow } from './verdict'

const form = (): JQuery => $('#cateringInfos')
const field = (name: string): JQuery => form().find(`[name="catering.${name}"]`)

/** The statuses that have words of their own, and how they look. */
const looks: Record<string, string | undefined> = {
  sending: 'info',
  pendingApproval: 'warning',
  processing: 'info',
  pendingClientInput: 'info',
  preAuthFailed: 'danger',
  closed: 'warning',
  Refused: 'warning',
}
/** The reasons that the customer can do something about. */
const told = ['unseen', 'passed', 'incomplete', 'other.dishes', 'other.duedate', 'other.place']

const texts = 'cart.catering'
const button = (cls: string, look: string): string =>
  `<button type="button" class="btn btn-${look} ${cls}" vimo-lang="${texts}.${cls}"></button>`

/** What the customer reads above the buttons: where his quotation is, what he can do about it, and what the merchant says. */
function noticeOf({ status: own = '', remarks }: CateringQuote, { reason }: QuoteVerdict): string {
  const status = isSending() ? 'sending' : own
  const isOver = reason === 'over' && !isSending()
  const canBeHad = status !== 'pendingClientInput' || !reason
  const known = Object.hasOwn(looks, status)
  const [remark] = remarks ?? []
  const words = [
    known && canBeHad && textOf(`${texts}.status.${status}`),
    isOver && !known && `${textOf(`${texts}.status.other`)} <b>${escapeMarkup(status)}</b>`,
    !isSending() && !!reason && told.includes(reason) && textOf(`${texts}.reasons.${reason}`),
    remark?.remarks && `${icon('comment')} <span class="merchantRemark">${escapeMarkup(remark.remarks)}</span>`,
    isOver && button('askAnew', 'primary'),
    /^(unseen|other)/.test(reason ?? '') && !isSending() && button('seeOffer', 'default'),
  ].filter(Boolean)
  if (!words.length) return ''
  const look = looks[status] ?? (isOver ? 'warning' : 'info')
  return `<div class="alert alert-${look}" role="status">${words.map((line) => `<p>${line}</p>`).join('')}</div>`
}

/** Opens and locks the quotation's form and its buttons as the state of the quotation asks. */
export function checkBtns(): void {
  const { catering: quote, mode } = vimo.datas.cart
  if (mode !== 'Catering' || !quote) return
  const chosen = (name: string): string => String(field(name).val() ?? '')
  const verdict = verdictNow({
    billingAddress: chosen('billingAddress'),
    deliveryAddress: chosen('deliveryAddress'),
  })
  const { edit, send, order, reason } = verdict
  const isFree = !isSending()
  form()
    .find('input, select, textarea, button')
    .prop('disabled', !edit || !isFree)
  toggle(
    $('.vimoCateringSaveBtn, .vimoCateringSendBtn').prop('disabled', !send || !isFree),
    !order && reason !== 'over',
  )
  toggle($('.vimoCateringProcessBtn').prop('disabled', !order || !isFree), order)
  const area = $('.cateringQuotationStatus')
  // Who has no account has nothing to fill in yet.
  const text = hasAccount() ? noticeOf(quote, verdict) : ''
  // This runs after each change: a notice that stays the same is read out once.
  if (area.attr('data-shown') !== text) vimo.layout.outContent(area.attr('data-shown', text), text)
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
  $('.cateringQuotationStatus')
    .off('.catering')
    .on('click.catering', '.askAnew', () => {
      cart.catering.beginAnew()
      cart.update()
      cart.main.redraw()
    })
    .on('click.catering', '.seeOffer', () => {
      const { branch, catering: quote } = vimo.datas.cart
      void cart.catering.loadSaved(quote?.id ?? '', branch ?? '')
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
