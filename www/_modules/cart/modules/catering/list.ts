import { hasAccount, signinPage } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { ask } from '../../../../core/page/ask'
import { question } from '../../../../core/page/dialog'
import { screen } from '../../../../core/page/screen'
import type { Cart } from '../../../../core/records'
import { isOffered } from '../../../../core/rules/quotes'
import { afterOrders } from '../../../../core/socket/control'
import { emptyCart } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { cartOf, isKnown, termsOf } from './fcts'
import type { PendingQuote, SavedQuote } from './protocol'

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
      const quote = listed(id)
      if (quote) void vimo.modules.cart.catering.loadSaved(id, quote.branchid)
      else vimo.toastr('info', textOf('cart.catering.list.closed'))
    })
  },
})

const listed = (id: string): PendingQuote | undefined =>
  vimo.modules.cart.catering._datas.pendingQuotes?.find((pending) => pending.id === id)

/** The pages of quotations; there is one. */
export function show([, page]: string[]): void {
  if (page === 'list') list()
}

/** Asks before a quotation replaces what is in the cart, unless that is the same with nothing changed since. */
async function mayReplace(saved: SavedQuote, answer: Cart, text = 'text'): Promise<boolean> {
  const { cart } = vimo.datas
  if (cart.catering?.id === saved.id && isKnown(cart, saved, answer)) return true
  return question({
    title: textOf('cart.catering.list.replace.title'),
    text: textOf(`cart.catering.list.replace.${text}`),
    isDangerous: true,
  })
}

/** Puts a saved quotation into the cart, as it was left. */
export async function loadSaved(id: string, branch: string): Promise<void> {
  const { hash } = location
  const panel = '.cateringListPanel, #fullCart'
  vimo.blockUI({ target: panel })
  const saved = await ask('cart/catering/getQuoteDatas', { id, branch })
  vimo.unblockUI(panel)
  if (location.hash !== hash) return
  if (!saved?.products) return void vimo.toastr('error', textOf('cart.catering.list.noAnswer'))
  const { datas, modules } = vimo
  const cart = cartOf(saved, emptyCart(), listed(id)?.duedate)
  if (!modules.cart.isEmpty() && !(await mayReplace(saved, cart))) return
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
  if (hash === '#!/cart') modules.cart.main.redraw()
  location.hash = '#!/cart'
}

/**
 * The merchant has answered. What he offers takes its place in the cart, or the customer would order something else than he was
 * told, on another day or at other prices. Whoever has changed his dishes since is asked.
 */
export async function takeAnswer(id: string, duedate?: string): Promise<void> {
  const saved = await ask('cart/catering/getQuoteDatas', { id, branch: vimo.datas.cart.branch ?? '' })
  if (saved?.products) afterOrders(() => void take({ ...saved, id }, duedate))
}

async function take(saved: SavedQuote, duedate?: string): Promise<void> {
  const { datas, modules } = vimo
  const isOpen = (): boolean => datas.cart.catering?.id === saved.id
  if (!isOpen()) return
  const { status = '' } = Object.assign(datas.cart.catering!, {
    ...(saved.remarks && { remarks: saved.remarks }),
    ...(saved.fees && { fees: saved.fees }),
  })
  // Nobody's order is drawn anew, nor his card asked for again, unless there is another offer.
  const isOffer = isOffered(status) && !datas.cart.catering!.offer
  const answer = cartOf({ ...saved, status }, { ...emptyCart(), branch: datas.cart.branch }, duedate)
  const isTaken = isOffer && (await mayReplace(saved, answer, 'answer'))
  const { cart } = datas
  if (!isOpen() || cart.catering!.status !== status) return
  const { offer, ...terms } = answer.catering!
  if (isTaken) {
    const { billingAddress, deliveryAddress, duedate, sent, updated, version } = { ...cart.catering, ...terms }
    Object.assign(cart.catering!, { billingAddress, deliveryAddress, duedate, sent, updated, version })
    cart.customers = answer.customers
  }
  if (isOffer) cart.catering!.offer = isTaken ? termsOf(cart) : offer
  modules.cart.save()
  modules.cart.catering.checkBtns()
  if (!isTaken) return
  modules.cart.update({}, () => {
    modules.cart.side.display({ force: true, isWorkedOut: true })
    if (location.hash === '#!/cart') modules.cart.main.redraw()
    if (location.hash === '#!/checkout') modules.checkout.load()
  })
}
