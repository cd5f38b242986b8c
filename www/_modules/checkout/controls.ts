import { $ } from '../../core/dom'
import { asTyped } from '../../core/functions/strings'
import '../../core/functions/timeSelection'
import { textOf } from '../../core/markup'
import { vimo } from '../../core/vimo'
import { orderAt } from '../account/modules/orders/known'
import { followedOrder } from './modules/journey/journey'
import { fieldIn } from './modules/payment/form'
import { changedOrder } from './modules/submission/fcts'

/** Follows the choice of another mode, which changes prices, fees and ways to pay. */
export function followMode(form: JQuery): void {
  form.on('change', '[name="checkout.mode"]', ({ target }) => {
    const { cart, checkout } = vimo.modules
    cart.mode.set((target as HTMLSelectElement).value)
    cart.update({}, () => checkout.load())
  })
}

/** Offers the due times of today, and keeps the order's own in step with the one that shows. Returns its undo. */
export function followTime(form: JQuery, isAgreed: boolean): () => void {
  const field = fieldIn(form, 'checkout.duetime')
  const list = field.get(0)
  if (!list || isAgreed) return () => {}
  const take = (): void => {
    if (!list.value || list.value === String(vimo.datas.cart.duetime)) return
    vimo.modules.cart.duetime.set(list.value)
    vimo.modules.cart.update()
  }
  /** A time that isn't offered any more makes way for the next one. */
  const moveOn = (): void => {
    if (!list.value || list.value === String(vimo.datas.cart.duetime)) return
    take()
    vimo.toastr('warning', textOf('checkout.nextTime'))
  }
  const { duetime } = vimo.datas.cart
  vimo.functions.forms.timeSelection.generate(field, { chosen: duetime })
  // Before an opening, "as soon as possible" is the first time of the list: he has read that before.
  if (duetime === 'asap') take()
  else moveOn()
  field.on('change', take)
  const follower = new MutationObserver(moveOn)
  follower.observe(list, { childList: true })
  return () => follower.disconnect()
}

/**
 * Puts in the remarks of the order: those that its customer has typed before he left the page, else those of the order that is
 * changed, or ordered again.
 */
export function fillMemos(form: JQuery): void {
  const { cart } = vimo.datas
  const [id, own] = [changedOrder(cart) ?? cart.oldID, followedOrder()]
  const former = (own?.id === id ? own : orderAt(id))?.memos?.map((memo) => asTyped(memo))
  const fields = fieldIn(form, 'checkout.memos[]')
  for (const [row, memo] of (cart.memos ?? former ?? []).entries()) fields.eq(row).val(memo)
  fields.on('input', () => {
    vimo.datas.cart.memos = fields.toArray().map(({ value }) => value)
  })
}

/** Where the customer mends what stands in the way of his order, by its code. */
const places: Record<string, string> = {
  branch_unavailable_at_time: '.orderInfos',
  hasUnavailableItem: '.orderContent',
  out_of_stock_item: '.orderContent',
}

/** The reasons that can be mended in the cart only. */
const inCart = ['hasMeal_error', 'meal_fault', 'shipping_method_not_selected']

/** A tap on what is missing leads there. */
export function leadToMissing(page: JQuery): void {
  page
    .on('click', '.whyCartBlocked li', ({ currentTarget, target }) => {
      const { error = '' } = currentTarget.dataset
      if (error === 'no_phone_number') askPhone()
      else if (inCart.includes(error)) location.hash = '#!/cart'
      else if (!$(target).closest('a').length && Object.hasOwn(places, error)) vimo.scrollTo(places[error]!, 300)
    })
    .on('click', '.userPhone .btn', askPhone)
}

/** Asks for the number in the account's dialog: what was typed stays on the page behind it. */
function askPhone(): void {
  const { options } = vimo.modules.account
  if (options) options.init()
  else location.hash = '#!/account'
}

/** A line break on a phone's keyboard ends an entry; it doesn't send an order. */
export function holdEnter(form: JQuery): void {
  form.on('keydown', 'input', (event) => {
    if (event.key !== 'Enter') return
    event.preventDefault()
    event.stopImmediatePropagation()
    event.currentTarget.blur()
  })
}
