import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { ask, refused } from '../../../../core/page/ask'
import { vimo } from '../../../../core/vimo'
import { copyToSend } from '../../rules/copy'
import type { CateringQuote, QuoteAnswer, QuoteRequest } from './protocol'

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

/** The quotation as it leaves. What was entered to pay with is none of its business. */
function quoteToSend(): QuoteRequest {
  const { cfg, datas } = vimo
  const cart = copyToSend(datas.cart, { mobileApp: cfg.mobile, version: cfg.version })
  delete cart.stripePayment
  delete cart.paypalPayment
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

/**
 * A new quotation whose answer got lost may stand in the customer's list all the same: it goes on as that one, and isn't made
 * twice. True when it is there.
 */
export function findInList(): boolean {
  const { cart } = vimo.modules
  const { branch, catering: quote } = vimo.datas.cart
  const { others } = quote?.unanswered ?? {}
  if (pending || !quote || !others) return false
  const due = Date.parse(quote.duedate ?? '')
  const found = cart.catering._datas.pendingQuotes?.find(
    ({ id, branchid, duedate }) => !others.includes(id) && branchid === branch && Date.parse(duedate) === due,
  )
  if (found) accept(quote, found)
  return Boolean(found)
}

/** The server has the quotation, and says how it stands. */
function accept(quote: CateringQuote, { id, status, version }: QuoteAnswer): void {
  Object.assign(quote, { id, status, ...(version && { version }) })
  delete quote.unanswered
  vimo.modules.cart.save()
  vimo.modules.cart.catering.checkBtns()
}

/** Keeps the quotation at the merchant's, asks for his word, or turns it into an order. */
export async function send(step?: string): Promise<void> {
  if (pending || !isStep(step)) return
  const { cart } = vimo.modules
  const request = quoteToSend()
  const { catering: own } = vimo.datas.cart
  const isFirst = !own?.unanswered
  if (own && !own.id && isFirst) {
    own.unanswered = { sent: request.sent, others: cart.catering._datas.pendingQuotes?.map(({ id }) => id) }
    cart.save()
  }
  pending = true
  vimo.blockUI({ target: '#fullCart' })
  cart.catering.checkBtns()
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
    else tell('warning', 'noAnswer')
  } else if (quote && quote.id === request.id) {
    accept(quote, answer)
    tell('success', step)
  }
  cart.catering.checkBtns()
}
