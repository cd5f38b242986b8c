import { $ } from '../../../../core/dom'
import { atHand, join } from '../../../../core/late'
import { merge } from '../../../../core/merge'
import { addTemplates } from '../../../../core/templates'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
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
  const method = form.find<HTMLSelectElement>('select[name="checkout.cc.select"]')
  if (['stripe', 'paypal'].includes(String(method.val()))) method.val('').trigger('change')
}

function missing(form: JQuery, service: string): void {
  vimo.log('E', `The script of the payment service is missing: ${service}`)
  vimo.modules.checkout.results.alert('payment_mode_not_available')
  chooseAgain(form)
}

/** The form leaves as if the customer had sent it himself. What still stands in its way, he can mend without paying again. */
function send(form: JQuery): void {
  vimo.functions.btnsCheck()
  toggle(submitButton(form), true)
  form.trigger('submit')
}

function logo(): string | undefined {
  const image = vimo.layout.getLogo({ idOnly: true })
  return image ? vimo.modules.products.getImageUrl(image) : vimo.cfg.settings?.paymentImage
}

const hostedCard = {
  /** Opens the window in which the card is typed. */
  open(form: JQuery): void {
    const { cfg, datas } = vimo
    if (!services.StripeCheckout) return missing(form, 'card window')
    toggle(submitButton(form), false)
    vimo.blockUI()
    services.StripeCheckout.configure({
      key: cardKey(cfg, datas.options),
      image: logo(),
      billingAddress: true,
      locale: 'auto',
      token(proof) {
        datas.cart.stripePayment = proof
        send(form)
      },
      opened() {},
      closed() {
        vimo.unblockUI()
        if (!datas.cart.stripePayment) chooseAgain(form)
      },
    }).open({
      name: cfg.site.name,
      description: 'Please fill your payment info',
      currency: 'cad',
      email: datas.user?.email,
      amount: cents(datas.cart.total),
    })
  },
}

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
          if (!atHand(modules.checkout.validate).prePostValidation(true)) return false
          const amount = { total: datas.cart.total, currency: 'CAD' }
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
          vimo.blockUI({ message: '<span vimo-lang="checkout.process.paying"></span>' })
          vimo.scrollTop()
          const details = await payment.get()
          datas.cart.paypalPayment = merge({ orderID, payerID, paymentID, paymentToken }, details)
          send(form)
          return true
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

join(vimo.modules.checkout, { hostedCard, walletButton })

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
