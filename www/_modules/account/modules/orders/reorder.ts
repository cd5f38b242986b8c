import { setContext } from '../../../../core/context'
import { forVisitor } from '../../../../core/customer'
import { asTyped } from '../../../../core/functions/strings'
import { textOf } from '../../../../core/markup'
import { ask } from '../../../../core/page/ask'
import { dialog, question } from '../../../../core/page/dialog'
import type { Cart } from '../../../../core/records'
import { goTo } from '../../../../core/redirect'
import { isOn } from '../../../../core/rules/flags'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { pause } from '../../../../core/wait'
import { itemsOf } from '../../../cart/rules/contents'
import { areAmong } from '../../../cart/rules/lines'
import { possibleModes } from '../../../checkout/modes'
import type { OrderRecord } from '../../../checkout/protocol'
import { canOrderNow, isLost, productAt } from '../../../products/status'
import { namedProducts, whenCome } from '../../../products/waiting'
import { copyWithout, losses, modeNamed, priceChanges } from './fcts'
import { orderAt } from './known'
import { takeOrder } from './records'
import './reorderTemplate'
import { savedOrder } from './saved'

/** What is ordered again, and where. */
interface Reorder {
  commande: OrderRecord
  branchid: string | null
  isfromfavorites: boolean
  /** The products that can't be had. */
  unavailable: string[]
  plural: boolean
}

const sourceOf = (id: string, isSaved: boolean): OrderRecord | undefined =>
  (isSaved ? savedOrder(id) : undefined) ?? orderAt(id)

/** Asks before the order replaces what is in the cart, unless that is nothing else. */
const mayReplace = async ({ id, products }: OrderRecord): Promise<boolean> => {
  const { customers, oldID } = vimo.datas.cart
  if (vimo.modules.cart.isEmpty() || (oldID === id && areAmong(itemsOf(customers), itemsOf(products)))) return true
  const texts = 'account.orders.history.reorder.replace'
  return question({ title: textOf(`${texts}.title`), text: textOf(`${texts}.text`), isDangerous: true })
}

/** Orders again what was ordered once, after asking which branch it is to come from where that isn't clear. */
export async function reorderAddChange(id: string, isfromfavorites = false): Promise<void> {
  const order = sourceOf(id, isfromfavorites)
  if (!order || !(await mayReplace(order))) return
  const { branchs, cart, options } = vimo.datas
  const { _fcts, getCentralMenuBranch } = vimo.modules.branchs
  // The site may have given the branch up, or have closed it to the customer's account.
  const matching = _fcts.userCanView(order.branchid) ? branchs[order.branchid] : undefined
  // Another menu has nothing of what was ordered.
  const isShared = matching && getCentralMenuBranch(order.branchid) === getCentralMenuBranch(cart.branch ?? '')
  const central = isOn(options.centralmenu?.enabled) && (isShared || !matching)
  if (cart.branch && cart.branch !== order.branchid && (matching || central))
    askBranch({ id, isfromfavorites, central, matching, current: branchs[cart.branch] })
  else await vimo.modules.account.orders.reorder(id, isfromfavorites, matching ? order.branchid : '')
}

const askBranch = dialog({
  markup: (view: { id: string; isfromfavorites: boolean; central: boolean; matching?: object; current?: object }) =>
    render('reorderStoreMismatch', () => template.account.orderHistory.reorder.storeMismatch(), view),
  bind(element, { id, isfromfavorites }) {
    const orderAtBranch = (branch?: string | null): void => {
      element.modal('hide')
      void vimo.modules.account.orders.reorder(id, isfromfavorites, branch)
    }
    element
      .on('click', '.useMatching', () => orderAtBranch(sourceOf(id, isfromfavorites)?.branchid))
      .on('click', '.useCurrent', () => orderAtBranch(vimo.datas.cart.branch))
  },
})

/** Awaits a step that calls back at its end. What follows is dropped when the customer leaves meanwhile. */
const told = (step: (done: () => void) => void): Promise<void> => new Promise((done) => step(forVisitor(done)))
const refreshed = (): Promise<void> => told((done) => vimo.modules.cart.update({}, done))

const place = '.ordersPage, .orderPage'
/** Milliseconds for which the server's answer and the products are awaited. */
const [wordPatience, patience] = [5000, 10_000]

/** The server answers, and all that was ordered is there: only then does the cart make way for it. */
async function canBegin({ products }: OrderRecord): Promise<boolean> {
  if (!(await ask('core/getTime', undefined, { patience: wordPatience }))) return false
  return new Promise((settle) => {
    whenCome(namedProducts(products), () => settle(true), { limit: patience, giveUp: () => settle(false) })
  })
}

/** Puts the order into the cart, in place of what was there, for the branch that is named. */
export async function reorder(id: string, isfromfavorites = false, branchid?: string | null): Promise<void> {
  const commande = sourceOf(id, isfromfavorites)
  if (!commande) return
  const { hash } = location
  vimo.blockUI({ target: place })
  try {
    if (!(await canBegin(commande))) return void vimo.toastr('error', textOf('account.orders.history.reorder.noAnswer'))
    // The checkout finds the order's notes there.
    if (!orderAt(id)) takeOrder(commande)
    await fillCart(commande, branchid || null)
    if (!branchid) return goOn('#!/cart/selectAddress', hash)
    const unavailable = missingIn(commande)
    const context = { commande, branchid, isfromfavorites, unavailable, plural: unavailable.length > 1 }
    if (!unavailable.length) return await reorderParts.reorder(context, hash)
    reorderParts.message(context)
    // Whoever cancels sees what is in his cart now.
    vimo.modules.cart.update({}, () => vimo.modules.cart.side.display({ force: true }))
  } finally {
    vimo.unblockUI(place)
  }
}

/** How an order goes again: as it went, or else in a way that this device has. */
function modeOf(former: string | undefined, branch: string | null): string {
  const wanted = modeNamed(former)
  const possible = possibleModes(branch)
  return possible.includes(wanted)
    ? wanted
    : (possible.find((mode) => mode === vimo.datas.cart.mode) ?? possible[0] ?? wanted)
}

async function fillCart({ id, mode, orderName, products }: OrderRecord, branch: string | null): Promise<void> {
  const { datas, modules } = vimo
  const { cart } = datas
  const isNewBranch = cart.branch !== branch
  // Without a mode there is no cart to work out.
  if (!cart.mode) modules.cart.mode.set(modeOf(mode, branch))
  if (branch && isNewBranch) modules.branchs.takeMenu(branch)
  await told((cback) => modules.cart.empty({ noSideRender: true, noRedirect: true, cback }))
  const customers = copyWithout(products)
  setContext({ branch, duetime: cart.duetime ?? 'asap' })
  Object.assign(cart, {
    oldID: id,
    orderName: asTyped(orderName),
    customers,
  } satisfies Partial<Cart>)
  modules.cart.save()
  if (!isNewBranch) return
  modules.branchs.updateSelectedBranchInfos()
  if (!branch) return
  // The products on hand have the prices of another branch, or have gone with its menu.
  if (isFilled(datas.products)) await told((done) => modules.products.getAllPricesOverride(undefined, done))
  await new Promise<void>((done) => void whenCome(namedProducts(cart.customers), done, { limit: patience }))
}

/** The products of an order that can't be had in the way in which it goes again. */
function missingIn({ mode, products }: OrderRecord): string[] {
  const { cart } = vimo.datas
  const present = cart.mode
  cart.mode = modeOf(mode, cart.branch)
  const ids = new Set(products.flatMap(({ items }) => (items ?? []).filter(Boolean).map(({ id }) => id)))
  // Whether a product can be had isn't known before its record has come.
  const missing = [...ids].filter((id) => productAt(id) && !isLost(id) && !canOrderNow(id))
  cart.mode = present
  return missing
}

/** Leads on, unless the customer has gone elsewhere meanwhile. */
function goOn(target: string, from: string): void {
  if (location.hash !== from) return
  // An order that was turned down shows at the address of the checkout.
  if (target === from) vimo.modules.system.showAgain()
  else goTo(target, 'An order is ordered again')
}

/** Where the customer goes on: to the cart, when something stands in the way of the order. */
async function leadOn(target: string, from: string, { commande, unavailable }: Reorder): Promise<void> {
  vimo.modules.cart.side.display({ force: true })
  await pause(10)
  const isBlocked = vimo.functions.btnsCheck(false, true).length > 0
  tellChanges(commande, unavailable)
  // No carrier has a price before there is an address.
  const { cart } = vimo.datas
  const isLost =
    vimo.cfg.site.mode === 'retail' && cart.mode === 'Delivery' && !!commande.addressid && !cart.userAddress
  goOn(isLost ? '#!/cart/selectAddress/force' : isBlocked ? '#!/cart' : target, from)
}

/** Says what costs something else than it did, and what there is less of. */
function tellChanges(commande: OrderRecord, unavailable: string[]): void {
  const [then, now] = [copyWithout(commande.products, unavailable), vimo.datas.cart.customers]
  const view = { changes: priceChanges(then, now), losses: losses(then, now) }
  if (!view.changes.length && !view.losses.length) return
  const list = render('reorderChanges', () => template.account.orderHistory.reorder.priceChanges(), view)
  const title = view.losses.length ? 'hasChanged' : 'newPrices'
  vimo.toastr('warning', textOf(`account.orders.history.reorder.${title}`), list)
}

/** The order's address, as long as the customer has it. */
function addressOf({ addressid }: OrderRecord): string | null {
  const addresses = vimo.datas.user?.addresses
  const isThere = addressid && (!addresses || (addresses[addressid] && !isOn(addresses[addressid].deleted)))
  return isThere ? addressid : null
}

/** The cart gets the order's mode, branch and address. */
function takeWay({ branchid, commande, isfromfavorites }: Reorder): void {
  const { datas, modules } = vimo
  modules.cart.mode.set(modeOf(commande.mode, branchid))
  // The zone belonged to the former address, whose delivery has another price.
  setContext({ ...(branchid && { branch: branchid }), userAddress: addressOf(commande), zoneid: null })
  Object.assign(datas.cart, { ...(isfromfavorites && { fav: true }), hasMeal: true } satisfies Partial<Cart>)
}

export const reorderParts = {
  /** Asks whether the rest of the order will do. */
  message: dialog({
    markup(context: Reorder) {
      const items = context.commande.products.flatMap((customer) => customer.items ?? [])
      const products = context.unavailable.map((id) => ({ id, name: items.find((item) => item?.id === id)?.name }))
      return render('unavailableProducts', () => template.account.order.message(), { ...context, products })
    },
    bind(element, context) {
      element.on('click', '.orderAnyways', () => {
        element.modal('hide')
        void orderRest(context)
      })
    },
  }),

  /** Everything can be had. */
  async reorder(context: Reorder, from = location.hash): Promise<void> {
    takeWay(context)
    vimo.modules.system.loadMenuLayout()
    await refreshed()
    await leadOn('#!/checkout', from, context)
  },
}

/** Orders what can be had in the way in which the order goes again. */
async function orderRest(context: Reorder): Promise<void> {
  const { hash } = location
  const { commande, unavailable } = context
  const customers = copyWithout(commande.products, unavailable)
  vimo.datas.cart.customers = customers
  takeWay(context)
  const hasIdler = customers.some(({ items }, crow) => !items.length && commande.products[crow]?.items?.length)
  vimo.blockUI({ target: place })
  await refreshed()
  vimo.unblockUI(place)
  await leadOn(hasIdler ? '#!/cart' : '#!/complements', hash, context)
}
