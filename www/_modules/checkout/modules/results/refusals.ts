import { forgetCustomer } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { vimo } from '../../../../core/vimo'
import { travel } from '../journey/journey'
import { latestOrders, renewLine } from '../submission/fate'
import { isFinal } from './fcts'
import { alert, alertMarkup, say } from './notices'
import { takeOut } from './ordered'

/** Sends the customer where he can do something about it, with a word on why. */
const mendAt = (hash: string, code: string) => (): void => {
  vimo.toastr('warning', textOf(`checkout.process.alerts.errorTypes.${code}`))
  location.hash = hash
}
/** The form that the order has left shows: its customer may have gone on meanwhile. */
const isAtForm = (): boolean => $('.checkoutPageSubmit').length > 0
const stop = (code: string) => (): void => {
  if (isAtForm()) return vimo.modules.checkout.stopCheckout?.([code])
  say('danger', `${alertMarkup('other')} ${textOf(`cart.failed.reasons.${code}`)}`, code)
}

/** What a refusal asks for beside its text. */
const refusals: Record<string, (products: string[]) => void> = {
  /** What the page knows of its customer is out of date: he signs in as anybody else does. What he orders stays. */
  must_sign_in() {
    forgetCustomer()
    vimo._signOut(true)
    vimo.datas.pageAfterSignin = '#!/checkout'
    mendAt('#!/signin', 'must_sign_in')()
  },
  // For the page nothing is missing: unforced, it would send him on.
  invalid_address: mendAt('#!/cart/selectAddress/force', 'invalid_address'),
  missing_guest_infos: mendAt('#!/cart/selectAddress/force', 'missing_guest_infos'),
  /** The page has missed something that the amount depends on. */
  amount_changed() {
    alert('amount_changed')
    renewLine()
  },
  branch_disabled: stop('branch_disabled'),
  branch_unavailable_at_time: stop('branch_unavailable_at_time'),
  payment_mode_not_available() {
    alert('payment_mode_not_available')
    const method = $<HTMLSelectElement>('#checkoutPage select').filter((_, { name }) => name === 'checkout.cc.select')
    vimo.forms.status.set(method, 'error')
    $('.checkoutPageSubmit').prop('disabled', true).attr('data-process', 'error')
  },
  invalidProducts(ids) {
    const { datas, modules } = vimo
    const known = ids.filter((id) => typeof datas.products[id] === 'object')
    // Where the page can't point at anything, its own notice would go at once.
    if (known.length && isAtForm()) vimo.scrollTo($('.unavailableItemsInCart').show(), 300)
    else alert('invalidProducts')
    if (!known.length) return
    for (const id of known) {
      const product = datas.products[id]!
      Object.assign(product, { enabled: '0' })
      modules.products._fcts.isAvailable(id)
      modules.products.checkAvailability(id)
    }
    modules.cart.update()
  },
  /** The next try is an order of its own. */
  invalid_order_id() {
    travel({ type: 'detach' })
    alert('invalid_order_id')
  },
  /** The order has been paid from another page meanwhile: the customer has to see that. */
  order_already_completed() {
    const id = vimo.datas.cart.unCompletedOrder
    void latestOrders().then((orders) => {
      const order = orders?.find((one) => one.id === id)
      if (!order) return alert('order_already_completed')
      if (order.orderstatus !== 'Completed' && isFinal(order.orderstatus)) return refusals.invalid_order_id!([])
      takeOut(order.products)
      vimo.modules.checkout.results.take(order)
    })
  },
}

/** Says why the server doesn't take the order, and leads to where its customer can do something about it. */
export function explainRefusal(code: string, products: string[]): void {
  if (Object.hasOwn(refusals, code)) refusals[code]!(products)
  else alert(code)
}
