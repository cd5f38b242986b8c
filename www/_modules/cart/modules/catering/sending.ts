import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { ask, refused } from '../../../../core/page/ask'
import { drop, secret } from '../../../../core/rules/ownership'
import { dropQuotes } from '../../../../core/rules/quotes'
import { afterOrders } from '../../../../core/socket/control'
import { vimo } from '../../../../core/vimo'
import { pause } from '../../../../core/wait'
import { cart } from '../../cart'
import { copyToSend } from '../../rules/copy'
import { contentsKey } from './fcts'
import type { CateringQuote, PendingQuote, QuoteAnswer, QuoteRequest } from './protocol'
import { verdictNow } from './verdict'

const steps = ['save', 'submit', 'order'] as const
type Step = (typeof steps)[number]
const isStep = (step?: string): step is Step => steps.includes(step as Step)

let pending = false
/** The quotation is on its way: nobody changes it, and nobody sends it twice. */
export const isSending = (): boolean => pending

function end(): void {
  pending = false
  vimo.unblockUI('#fullCart')
}
onCustomerLeaves(end)

/** The quotation as it is sent: without what was entered to pay with, nor prices that were quoted for something else. */
function quoteToSend(step: Step): QuoteRequest {
  const { cfg, datas } = vimo
  const cart = copyToSend(datas.cart, datas.user, { mobileApp: cfg.mobile, version: cfg.version })
  drop(cart, secret)
  if (step !== 'order') dropQuotes(cart.customers)
  const { id, remark = '', unanswered } = cart.catering ?? {}
  delete cart.catering?.unanswered
  return {
    ...(id && { id }),
    cart,
    siteID: cfg.site.id,
    remark: String($('#cateringInfos [name="catering.remark"]').val() ?? remark),
    sent: unanswered?.sent ?? new Date().toISOString(),
  }
}

const listed = (): PendingQuote[] | undefined => cart.catering._datas.pendingQuotes

/** The clocks of device and server may differ by so many milliseconds. */
const slack = 120_000

/**
 * A new quotation whose answer got lost may stand in the customer's list all the same: it goes on as that one, and isn't made
 * twice. True when it is there.
 */
export function findInList(): boolean {
  const { branch, catering: quote } = vimo.datas.cart
  if (!quote?.unanswered) return false
  const { others, sent } = quote.unanswered
  // Without a list from before it was sent, its date tells.
  const isNew = ({ id, date }: PendingQuote): boolean =>
    others ? !others.includes(id) : Date.parse(date) >= Date.parse(sent) - slack
  const due = Date.parse(quote.duedate ?? '')
  const found = listed()?.find((one) => isNew(one) && one.branchid === branch && Date.parse(one.duedate) === due)
  if (found) accept(quote, found)
  return Boolean(found)
}

/** Milliseconds that the list may take which comes with each connection. */
const patience = 8000

/** Looks whether the server has the quotation for which nobody has answered. */
async function lookForIt(): Promise<boolean> {
  const former = listed()
  vimo._socket.renew()
  for (let waited = 0; listed() === former && waited < patience; waited += 250) await pause(250)
  return findInList()
}

/** The server has the quotation, and says how it stands. */
function accept(quote: CateringQuote, { id, status, version }: QuoteAnswer): void {
  // What the merchant has said belongs to the former status.
  if (status !== quote.status) delete quote.remarks
  Object.assign(quote, { id, status, ...(version && { version }) })
  delete quote.unanswered
  cart.save()
  cart.catering.checkBtns()
}

/** Saves the quotation at the merchant's, asks for his answer, or turns it into an order. */
export async function send(step?: string): Promise<void> {
  if (pending || !isStep(step)) return
  const { catering: own } = vimo.datas.cart
  pending = true
  vimo.blockUI({ target: '#fullCart' })
  cart.catering.checkBtns()
  if (own?.unanswered && (await lookForIt()) && !verdictNow().edit) {
    // The first try has reached the merchant.
    end()
    vimo.toastr('success', textOf(`cart.catering.sending.${step}`))
    return cart.catering.checkBtns()
  }
  // He may have left meanwhile, or have begun another order.
  if (!pending || vimo.datas.cart.catering !== own) return end()
  const request = quoteToSend(step)
  const isFirst = !own?.unanswered
  if (own && !own.id && isFirst) {
    own.unanswered = { sent: request.sent, others: cart.catering._datas.pendingQuotes?.map(({ id }) => id) }
    cart.save()
  }
  const asked = ask(`cart/catering.${step}`, request, { once: true, patience: 20_000 })
  // Without a link the customer stays where he can try again.
  if (step === 'order' && vimo.socketStatus === 'Connected') {
    vimo.datas.cart.userAddress = request.cart.catering?.deliveryAddress
    location.hash = '#!/checkout'
  }
  const answer = await asked
  end()
  const quote = vimo.datas.cart.catering
  const tell = (kind: 'success' | 'warning' | 'error', text: string): void => {
    // Whoever orders is told by the page of his order.
    if (step !== 'order' || kind === 'error') vimo.toastr(kind, textOf(`cart.catering.sending.${text}`))
  }
  if (answer === refused) {
    if (isFirst) delete own?.unanswered
    tell('error', 'offline')
  } else if (!answer) {
    if (findInList()) tell('success', step)
    else {
      tell('warning', 'noAnswer')
      // How it stands says the list that comes with each connection.
      if (vimo.socket?.connected) afterOrders(() => vimo._socket.renew())
    }
  } else if (quote && quote.id === request.id && vimo.datas.cart.branch === request.cart.branch) {
    if (step !== 'order') {
      // The merchant names his terms anew.
      if (step === 'submit') quote.sent = contentsKey(request.cart.customers)
      delete quote.offer
      dropQuotes(vimo.datas.cart.customers)
      cart.reprice()
    }
    accept(quote, answer)
    tell('success', step)
  }
  cart.catering.checkBtns()
}
