import { hasAccount, signinPage } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { ask } from '../../../../core/page/ask'
import { question } from '../../../../core/page/dialog'
import { screen } from '../../../../core/page/screen'
import type { CartItem } from '../../../../core/records'
import { afterOrders } from '../../../../core/socket/control'
import { emptyCart } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { itemsOf } from '../../rules/contents'
import { areAmong } from '../../rules/lines'
import { cartOf } from './fcts'

/** The list of the customer's open quotations. */
export const list = screen({
  title: () => textOf('cart.catering.list.title'),
  elsewhere() {
    if (hasAccount()) return false
    vimo.datas.pageAfterSignin = '#!/catering/list'
    return signinPage()
  },
  isReady: () => Array.isArray(vimo.modules.cart.catering._datas.pendingQuotes),
  markup() {
    const pending = vimo.modules.cart.catering._datas.pendingQuotes ?? []
    const quotes = pending.map((quote) => ({ ...quote, shortid: quote.id.slice(0, 13) }))
    const view = { quotes, hasQuotes: quotes.length > 0 }
    return render('cateringListBase', () => template.cart.catering.list.base(), view)
  },
  bind(page) {
    page.on('click', '.editQuote', ({ currentTarget }) => {
      const { id = '' } = $(currentTarget).closest('tr').get(0)?.dataset ?? {}
      const { catering } = vimo.modules.cart
      const quote = catering._datas.pendingQuotes?.find((pending) => pending.id === id)
      if (quote) void catering.loadSaved(id, quote.branchid)
      else vimo.toastr('info', textOf('cart.catering.list.closed'))
    })
  },
})

/** The pages of quotations; there is one. */
export function show([, page]: string[]): void {
  if (page === 'list') list()
}

/** Asks before the quotation replaces what is in the cart, unless that is the same with nothing changed since. */
async function mayReplace(id: string, saved: CartItem[]): Promise<boolean> {
  const { catering, customers } = vimo.datas.cart
  if (vimo.modules.cart.isEmpty() || (catering?.id === id && areAmong(itemsOf(customers), saved))) return true
  return question({
    title: textOf('cart.catering.list.replace.title'),
    text: textOf('cart.catering.list.replace.text'),
    isDangerous: true,
  })
}

/** Puts a saved quotation into the cart, as it was left. */
export async function loadSaved(id: string, branch: string): Promise<void> {
  const { hash } = location
  const panel = '.cateringListPanel'
  vimo.blockUI({ target: panel })
  const saved = await ask('cart/catering/getQuoteDatas', { id, branch })
  vimo.unblockUI(panel)
  if (location.hash !== hash) return
  if (!saved?.products) return void vimo.toastr('error', textOf('cart.catering.list.noAnswer'))
  const { datas, modules } = vimo
  const cart = cartOf(saved, emptyCart())
  // The quantities may be those that were sent, or already those that the merchant has quoted.
  const lines = [...itemsOf(saved.products.customers ?? []), ...itemsOf(cart.customers)]
  if (!(await mayReplace(id, lines))) return
  const isElsewhere = !!cart.branch && cart.branch !== datas.cart.branch
  // The products on hand are those of the menu that the customer has looked at last.
  if (isElsewhere) modules.branchs.takeMenu(cart.branch!)
  modules.cart.mode.set('Catering')
  // This device shows the menu as before. The browser has kept another cart: this one is the newer.
  const { deviceInfos, layoutopts, storedAt } = datas.cart
  datas.cart = { ...cart, deviceInfos, layoutopts, storedAt }
  modules.cart.save()
  modules.branchs.updateSelectedBranchInfos()
  modules.cart.side.display({ force: true })
  // What the menu holds already has the prices of the other branch.
  if (isElsewhere) modules.products.getAllPricesOverride(undefined, () => modules.cart.reprice())
  modules.cart.update()
  location.hash = '#!/cart'
}

/**
 * The merchant has answered: what he has quoted takes its place in the cart, or the customer would order at other prices than
 * he was told. Whoever has chosen something else since keeps that.
 */
export async function takeOffer(id: string): Promise<void> {
  const saved = await ask('cart/catering/getQuoteDatas', { id, branch: vimo.datas.cart.branch ?? '' })
  afterOrders(() => {
    const { cart } = vimo.datas
    if (cart.catering?.id !== id || !saved?.products) return
    cart.catering.hasOffer = true
    vimo.modules.cart.save()
    if (saved.remarks) cart.catering.remarks = saved.remarks
    vimo.modules.cart.catering.checkBtns()
    const sent = itemsOf(saved.products.customers ?? [])
    const own = itemsOf(cart.customers)
    if (own.length !== sent.length || !areAmong(own, sent)) return
    const { catering, customers } = cartOf(saved, emptyCart())
    cart.customers = customers
    const { duedate = cart.catering.duedate, updated, version } = catering!
    Object.assign(cart.catering, { duedate, updated, version })
    const { modules } = vimo
    modules.cart.update({}, () => {
      modules.cart.side.display({ force: true, isWorkedOut: true })
      if (location.hash === '#!/cart') modules.cart.main.redraw()
      if (location.hash === '#!/checkout') modules.checkout.load()
    })
  })
}
