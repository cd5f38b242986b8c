import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { ask, refused } from '../../../../core/page/ask'
import { vimo } from '../../../../core/vimo'
import { copyToSend } from '../../rules/copy'
import type { QuoteRequest } from './protocol'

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
  const { id, remark = '' } = cart.catering ?? {}
  return {
    ...(id && { id }),
    cart,
    siteID: cfg.site.id,
    remark: String($('#cateringInfos [name="catering.remark"]').val() ?? remark),
    sent: new Date().toISOString(),
  }
}

/** Keeps the quotation at the merchant's, asks for his word, or turns it into an order. */
export async function send(step?: string): Promise<void> {
  if (pending || !isStep(step)) return
  const { cart } = vimo.modules
  const request = quoteToSend()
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
  if (answer === refused) vimo.toastr('error', textOf('cart.catering.sending.offline'))
  else if (!answer) {
    // Whoever orders is told by the order itself.
    if (step !== 'order') vimo.toastr('warning', textOf('cart.catering.sending.noAnswer'))
  } else if (quote && quote.id === request.id) {
    const { id, status, version } = answer
    Object.assign(quote, { id, status, ...(version && { version }) })
    cart.save()
    if (step !== 'order') vimo.toastr('success', textOf(`cart.catering.sending.${step}`))
  }
  cart.catering.checkBtns()
}
