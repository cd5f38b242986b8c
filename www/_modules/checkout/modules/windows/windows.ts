import { forVisitor } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { atHand, join } from '../../../../core/late'
import { merge } from '../../../../core/merge'
import { addTemplates } from '../../../../core/templates'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { journeyNow } from '../journey/journey'
import { amountDue, isPayingAgain, methodField, payForm } from '../payment/form'
import { whenWorkedOut } from '../payment/workedOut'
import { cardKey, cents, walletSettings } from './fcts'

// Two services take the payment in windows of their own, and hand back a proof that travels with the order. The ordering
// server settles it: the client never sees a card number, and nothing is charged before there is an order.

interface CardWindow {
  configure(settings: {
    key?: string
    image?: string
    billingAddress: boolean
    locale: string
    token(proof: object): void
    opened(): void
    closed(): void
  }): { open(payment: { name: string; description: string; currency: string; email?: string; amount: number }): void }
}

type Approval = Record<'orderID' | 'payerID' | 'paymentID' | 'paymentToken', string>
interface Wallet {
  Button: {
    render(
      settings: {
        env: string
        client: Record<string, string>
        style: { size: string }
        commit: boolean
        payment(datas: unknown, actions: { payment: { create(payment: object): Promise<string> } }): unknown
        onAuthorize(datas: Approval, actions: { payment: { get(): Promise<object> } }): unknown
        onClick(): void
        onError(error: unknown): void
      },
      place: string,
    ): void
  }
}
const services = globalThis as { StripeCheckout?: CardWindow; paypal?: Wallet }

const submitButton = (form: JQuery): JQuery => form.find('.submitBtn')

/** The customer hasn't paid in one of the windows: he chooses again how he wants to. */
export function chooseAgain(form: JQuery): void {
  const method = methodField(form)
  if (['stripe', 'paypal'].includes(String(method.val()))) method.val('').trigger('change')
}

function missing(form: JQuery, service: string): void {
  vimo.log('E', `The script of the payment service is missing: ${service}`)
  checkout.results.alert('payment_mode_not_available')
  chooseAgain(form)
}

/** What the customer has agreed to in a window, in cents. */
let agreed = 0

/**
 * The customer has paid in a window: the form leaves as if he had sent it himself. What still stands in its way, he can
 * mend without paying again.
 */
function send(method: 'stripe' | 'paypal', proof: object): void {
  // The page may have been drawn anew meanwhile, or left.
  const form = payForm()
  if (!form.length) return checkout.results.alert('unpaid')
  if (methodField(form).val() !== method) methodField(form).val(method).trigger('change.rows')
  vimo.datas.cart[`${method}Payment`] = proof
  if (dropOutdated()) return
  vimo.functions.btnsCheck()
  toggle(submitButton(form), true)
  form.trigger('submit')
}

/** Nobody pays another amount than he has seen in the window: when the order comes to another one, he pays anew. */
export function dropOutdated(): boolean {
  const { cart, sendingOrder } = vimo.datas
  const form = payForm()
  const isLeaving = sendingOrder || journeyNow().state === 'leaving'
  if (!(cart.stripePayment || cart.paypalPayment) || isLeaving || agreed === cents(amountDue())) return false
  chooseAgain(form)
  checkout.results.alert('amount_changed')
  return true
}

function logo(): string | undefined {
  const image = vimo.layout.getLogo({ idOnly: true })
  return image ? vimo.modules.products.getImageUrl(image) : vimo.cfg.settings?.paymentImage
}

const hostedCard = {
  /** Opens the window in which the card is typed. */
  open(form: JQuery): void {
    if (!services.StripeCheckout) return missing(form, 'card window')
    toggle(submitButton(form), false)
    vimo.blockUI()
    // With another amount the page may have been drawn anew, without a way to pay.
    whenWorkedOut(() => (form[0]?.isConnected ? openCardWindow() : vimo.unblockUI()))
  },
}

function openCardWindow(): void {
  const { cfg, datas } = vimo
  const amount = cents(amountDue())
  services
    .StripeCheckout!.configure({
      key: cardKey(cfg, datas.options),
      image: logo(),
      billingAddress: true,
      locale: 'auto',
      token: forVisitor((proof: object) => {
        agreed = amount
        send('stripe', proof)
      }),
      opened() {},
      closed() {
        vimo.unblockUI()
        if (!vimo.datas.cart.stripePayment) chooseAgain(payForm())
      },
    })
    .open({
      name: cfg.site.name,
      description: 'Please fill your payment info',
      currency: 'cad',
      email: datas.user?.email,
      amount,
    })
}

/** Before the customer pays, nothing else may stand in the way of his order. */
const mayPay = (): boolean =>
  isPayingAgain()
    ? vimo.functions.btnsCheck(false, true).every((code) => code === 'checkout_validation_failed')
    : atHand(checkout.validate).prePostValidation(true)

const walletButton = {
  /** Puts the wallet's button in place of the client's own. */
  show(form: JQuery): void {
    const { datas, modules } = vimo
    if (!services.paypal) return missing(form, 'wallet')
    toggle(submitButton(form), false)
    toggle(form.find('.paypalArea'), true)
    $('#paypal-button-container').empty()
    services.paypal.Button.render(
      {
        ...walletSettings(datas.options),
        style: { size: 'large' },
        commit: true,
        async payment(_datas, { payment }) {
          await new Promise<void>((done) => void whenWorkedOut(done))
          if (!mayPay()) return false
          const amount = { total: amountDue(), currency: 'CAD' }
          agreed = cents(amount.total)
          try {
            return await payment.create({
              payment: { transactions: [{ amount }] },
              experience: { input_fields: { no_shipping: 1 } },
            })
          } catch (error) {
            vimo.log('E', ['The wallet could not create a payment', error])
            return false
          }
        },
        async onAuthorize({ orderID, payerID, paymentID, paymentToken }, { payment }) {
          const finish = forVisitor((details: object) =>
            send('paypal', merge({ orderID, payerID, paymentID, paymentToken }, details)),
          )
          vimo.blockUI({ message: '<span vimo-lang="checkout.process.paying"></span>' })
          vimo.scrollTop()
          try {
            finish(await payment.get())
            return true
          } catch (error) {
            vimo.log('E', ['The wallet does not tell of its payment', error])
            modules.checkout.results.alert('unpaid')
            return false
          } finally {
            vimo.unblockUI()
          }
        },
        onClick() {},
        onError: (error) => vimo.log('E', ['The wallet says', error]),
      },
      '#paypal-button-container',
    )
  },
}

const paypalBtn = (): string => /* html */ `
<div class="paypalArea" style="display: none">
  <p vimo-lang="checkout.process.paypalArea"></p>
  <div id="paypal-button-container"></div>
</div>`
addTemplates('checkout', { panels: { paymentsForm: { paypalBtn } } })

const checkout: typeof vimo.modules.checkout = join(vimo.modules.checkout, { hostedCard, walletButton })

declare module '../../../../core/vimo' {
  interface CheckoutModules {
    hostedCard: typeof hostedCard
    walletButton: typeof walletButton
  }
}
declare module '../../../../core/config' {
  interface Settings {
    /** What the card window shows for a site without a logo. */
    paymentImage?: string
  }
}
