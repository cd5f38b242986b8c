import { changed } from '../../../../core/changed'
import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { icon, textOf } from '../../../../core/markup'
import type { EventMessage } from '../../../../core/protocol'
import { routed } from '../../../../core/routed'
import { dropQuotes, isOffered } from '../../../../core/rules/quotes'
import { afterOrders } from '../../../../core/socket/control'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { storedTrace } from '../../../checkout/modules/journey/store'
import { isOpen } from '../../../checkout/modules/submission/fcts'
import { bindInputs, checkBtns, datePickerChanged } from './form'
import { list, loadSaved, show, takeAnswer } from './list'
import type { PendingQuote, QuoteChange } from './protocol'
import { findInList, isSending } from './sending'
import './template'
import { verdictNow } from './verdict'

const catering = {
  _datas: {
    /** The customer's open quotations; missing until the server first tells of them. */
    pendingQuotes: undefined as PendingQuote[] | undefined,
  },

  routeEvent: routed<'cart/catering'>({
    getPendingQuotes(quotes) {
      catering._datas.pendingQuotes = quotes
      tellPending()
      // While a quotation is being sent, its answer will say more.
      if (!isSending()) {
        findInList()
        catchUp(quotes)
      }
      list.redraw()
    },
    quoteStatusUpdate(change) {
      follow(change)
      changePending(change)
      tellChange(change)
    },
    quoteClosed({ id }) {
      catering._datas.pendingQuotes = catering._datas.pendingQuotes?.filter((quote) => quote.id !== id)
      tellPending()
      release(id)
    },
  }),

  /** Sends a request for a merchant's script. The client's own are typed: `request('cart/catering/…')`. */
  emit(message: Pick<EventMessage, 'action' | 'datas' | 'cback'>): void {
    cart.emit({ action: 'event', datas: { module: 'catering', ...message } })
  },

  /** A quotation is that of one branch. Another one is asked anew, with what the customer himself has said. */
  beginAnew(): void {
    const { cart } = vimo.datas
    if (!cart.catering) return
    const { billingAddress, deliveryAddress, duedate, remark } = cart.catering
    cart.catering = { billingAddress, deliveryAddress, duedate, remark }
    dropQuotes(cart.customers)
  },

  /** Nobody can be served on a day that has passed. Whoever may still choose another one is told. */
  dropPassed(): void {
    const { catering: quote } = vimo.datas.cart
    const { edit, reason } = verdictNow()
    if (!quote?.duedate || !edit || reason !== 'passed') return
    delete quote.duedate
    cart.save()
    if (location.hash === '#!/cart') cart.main.redraw()
    vimo.toastr('info', textOf('cart.passed.duedate'))
  },

  verdict: verdictNow,
  bindInputs,
  checkBtns,
  datePickerChanged,
  loadSaved,
  show,
}

/** Brings the quotation in the cart in line with what the server says of it. */
function follow(change: QuoteChange): void {
  const quote = vimo.datas.cart.catering
  if (quote?.id !== change.id) return
  // What was said before belongs to the former status. The customer's own remark stays: his order needs it.
  if (change.remark) quote.remarks = [{ remarks: change.remark }, ...(quote.remarks ?? [])]
  else if (change.status && change.status !== quote.status) delete quote.remarks
  // He may offer something else than before. Nobody orders that until it has come.
  if (change.status === 'pendingClientInput') delete quote.offer
  Object.assign(quote, given(change, 'status', 'fees'))
  cart.save()
  cart.catering.checkBtns()
  changed()
  if (change.status) void takeAnswer(change.id, change.duedate)
}

/** A quotation that was closed, by its order or by the merchant, can't be ordered. Its dishes stay, for another one. */
function release(id: string): void {
  // The order that has closed it may be this customer's own, of which he hasn't heard since the page was loaded anew.
  const isHeard = (): boolean => !isOpen(storedTrace())
  const tell = (): void => {
    const { catering: quote, unCompletedOrder } = vimo.datas.cart
    // The order that holds it may be this customer's own, which he is about to change or to pay for otherwise.
    if (quote?.id !== id || unCompletedOrder) return
    if (isOffered(quote.status)) quote.status = 'closed'
    else catering.beginAnew()
    cart.update()
    cart.catering.checkBtns()
    vimo.toastr('info', textOf('cart.catering.status.closed'))
  }
  afterOrders(() => until(isHeard, { every: 1000 }, tell))
}

/** The merchant may have answered while the customer was away: his list, which comes with each connection, tells. */
function catchUp(quotes: PendingQuote[]): void {
  const { id: own, offer, status: former } = vimo.datas.cart.catering ?? {}
  const listed = quotes.find(({ id }) => id === own)
  if (!listed) {
    // Somebody has ordered it on another device.
    if (own && isOffered(former)) release(own)
    return
  }
  const { duedate, id, status } = listed
  // The link, or the page, may have gone before his offer had come.
  if (status === former) return void (isOffered(status) && !offer && takeAnswer(id, duedate))
  follow({ id, status, duedate })
  tellChange({ id, status })
}

/** Picks the fields that a change has out of those named. */
function given<Field extends keyof QuoteChange>(change: QuoteChange, ...fields: Field[]): Pick<QuoteChange, Field> {
  const present = fields.filter((field) => change[field] !== undefined)
  return Object.fromEntries(present.map((field) => [field, change[field]])) as Pick<QuoteChange, Field>
}

/** The quotation changes in the list too, and on its page. */
function changePending(change: QuoteChange): void {
  const { id, status, duedate } = change
  const quote = catering._datas.pendingQuotes?.find((pending) => pending.id === id)
  if (quote) Object.assign(quote, given(change, 'status', 'remark', 'duedate'))
  const row = $('.cateringListPanel tr').filter((_, { dataset }) => dataset.id === id)
  if (duedate) row.find('.duedate').text(duedate).attr('vimo-date', duedate)
  if (status)
    row
      .attr('data-status', status)
      .find('.status')
      .text(status)
      .attr('vimo-lang', `cart.catering.list.statuses.${status}`)
  if (row.length) vimo.functions.language.parseLocales(row)
}

function tellChange({ status = '', result }: QuoteChange): void {
  if (status === 'pendingClientInput') vimo.toastr('info', textOf('cart.catering.updated.title'))
  else if (result === 'error' && !['Saved', 'pendingApproval', 'processing'].includes(status))
    vimo.toastr('error', textOf('cart.catering.updateError.title'))
}

/** Says above the page how many quotations are open; the notice leads to their list. */
function tellPending(): void {
  $('#systemMessages .pendingQuotes').remove()
  const count = catering._datas.pendingQuotes?.length
  if (!count) return
  const text = `<a href="#!/catering/list" data-count="${count}" vimo-lang="cart.catering.pending.${count > 1 ? 'many' : 'one'}"></a>`
  const notice = `<div class="message message-info message-clickable staticMsg pendingQuotes">${icon('info-circle')} ${text}</div>`
  vimo.layout.outContent('#systemMessages .dynamicSystemMessages', notice, 1)
  $('#systemMessages .pendingQuotes').on('click', () => {
    location.hash = '#!/catering/list'
  })
}

const cart: typeof vimo.modules.cart = join(vimo.modules.cart, { catering })
onCustomerLeaves(() => {
  catering._datas.pendingQuotes = undefined
  tellPending()
})

declare module '../../../../core/vimo' {
  interface CartModules {
    /** Quotations for catering. */
    catering: typeof catering
  }
}
