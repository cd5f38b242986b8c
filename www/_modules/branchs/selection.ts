import { changed } from '../../core/changed'
import { delivery, setContext } from '../../core/context'
import { onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import { textOf } from '../../core/markup'
import { openPart } from '../../core/parts'
import type { EventMessage } from '../../core/protocol'
import type { BranchRecord } from '../../core/records'
import { goTo, redirect } from '../../core/redirect'
import { isServed } from '../../core/rules/delivery'
import { isFilled } from '../../core/state'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'

/** Milliseconds for which the customer waits for the prices of the chosen branch. */
const pricePatience = 10_000

/** Forgets the categories and products of all menus, and removes the pages that show them. */
export function dropMenus(): void {
  const { datas } = vimo
  for (const menu of Object.keys(datas.categories)) datas.categories[menu] = {}
  Object.assign(datas, { products: {}, divisions_index: {} })
  $('#productsPage, .productPage').remove()
}

/** Whether what is in the cart can be ordered from a branch too: its menu is that of the present one, or of the last. */
export function keepsCart(id: string): boolean {
  const { cart } = vimo.datas
  const { getCentralMenuBranch } = vimo.modules.branchs._fcts
  const before = cart.branch || cart.previousBranch
  return !before || getCentralMenuBranch(before) === getCentralMenuBranch(id)
}

/**
 * Makes room for the menu of a branch that is about to be chosen: products and cart are emptied, unless the menu is
 * that of the present branch or of the one given up last.
 */
export function takeMenu(id: string): void {
  const { cart } = vimo.datas
  cart.zoneid = null
  if (id !== cart.branch) delete cart.inhouse_config
  if (cart.catering && id !== (cart.branch || cart.previousBranch)) vimo.modules.cart.catering.beginAnew()
  if (keepsCart(id)) return
  dropMenus()
  vimo.modules.cart.empty()
}

/** Goes on with a branch. Where its menu would leave nothing of the cart, the customer is asked first. */
export function settleMenu(id: string, then: () => void, refuse = (): void => {}): void {
  const { branchs, cart } = vimo.modules
  if (cart.isEmpty() || branchs.keepsCart(id)) return then()
  void openPart(
    () => import('./newMenu'),
    async ({ agreesToMenu }) => {
      if (!(await agreesToMenu(id))) return refuse()
      branchs.takeMenu(id)
      then()
    },
  )
}

/**
 * The customer picks a branch, and the zone that serves his address. He goes on where his order leads, or to the route
 * that a framing page names.
 */
export function branchSelect(id: string, zoneid?: string | null, route?: string): void {
  settleMenu(id, () => pick(id, zoneid, route))
}

function pick(id: string, zoneid?: string | null, route?: string): void {
  const { datas, modules } = vimo
  const { cart } = datas
  modules.branchs.takeMenu(id)
  cart.zoneid = zoneid || null
  modules.categories.showHideNav('hide')
  vimo.msgApi.send({ module: 'branch', action: 'select', datas: { id, zone: zoneid } })
  if (cart.guest && !datas.user?.id) return pickAsGuest(id)
  // A list from which nothing has been chosen has no value.
  cart.duetime = String(($('[name="search.duetime"]').val() ?? cart.duetime) || 'asap')
  if (id !== cart.branch) return modules.branchs.branchSave(id, route)
  modules.home.show()
  showBranch()
}

/** The cart beside the page names the branch, whose prices and fees the order has. */
function showBranch(): void {
  const { cart } = vimo.modules
  cart.side?.display({ force: true })
  cart.update()
}

/** Another branch was chosen beside the customer's way: the menu that he has on hand still has the prices of the former one. */
export function takePrices(): void {
  if (isFilled(vimo.datas.products)) vimo.modules.products.getAllPricesOverride(undefined, showBranch)
}

/** Milliseconds for which a guest waits for his id. */
const guestPatience = 10_000
/** The branch that a guest has picked, until the server has given him the id under which he orders. */
let picked: string | undefined

function pickAsGuest(branch: string): void {
  picked = branch
  vimo.modules.signin.getGuestID._init({ branch, zoneid: vimo.datas.cart.zoneid })
  vimo.blockUI()
  const regret = (): void => {
    vimo.unblockUI()
    vimo.toastr('error', textOf('branchs.noAnswer'))
  }
  until(
    () => picked !== branch,
    { every: 50, limit: guestPatience },
    () => vimo.unblockUI(),
    regret,
  )
}

/** Makes a branch the cart's, and goes on from there. */
export function branchSave(id: string, route?: string): void {
  const { branchs, cart } = vimo.datas
  // A guest who gets a new id in the middle of his order stays where he is.
  if (id === cart.branch && id !== picked) return
  picked = undefined
  setContext({ branch: id, zoneid: cart.zoneid })
  if (cart.mode !== 'Delivery' && cart.searchOptions) cart.searchOptions.branch = branchs[id]
  vimo.modules.cart.save()
  vimo.modules.branchs.branchSelected({ id, zoneid: cart.zoneid || undefined, route })
  showBranch()
}

/** The server keeps with an address which branch delivers there. Only a delivery tells. */
export function tellServer(zoneid?: string | null): void {
  const { cart, user } = vimo.datas
  if (!isFilled(user) || !cart.userAddress || cart.mode !== 'Delivery' || !isServed(delivery())) return
  const data = { branch: cart.branch, ...(zoneid && { zoneid }), address: cart.userAddress }
  // The server reads this one message from `data`.
  vimo._emit({ module: 'account', action: 'saveBranchToAddress', data } as EventMessage)
}

/** Brings the rest of the page in line with the branch that was chosen. */
export function branchSelected({ id, zoneid, route }: { id?: string; zoneid?: string; route?: string }): void {
  const { cart } = vimo.datas
  if (id) setContext({ branch: id, zoneid: zoneid ?? cart.zoneid })
  tellServer(zoneid)
  vimo.modules.branchs.updateSelectedBranchInfos()
  withPrices(() => {
    // `load` keeps what the customer has typed.
    if (route === '#!/checkout' && location.hash === route) return vimo.modules.checkout.load()
    if (route && location.hash === route) return vimo.modules.system.showAgain()
    if (route) return goTo(route, 'branchs.branchSelected')
    if (Number(cart.subtotal) > 0) return goTo('#!/complements', 'branchs.branchSelected')
    vimo.log('branchs.branchSelected, show the start screen')
    void vimo.modules.home.show()
  })
}

/** Goes on once the products on hand have the prices of the chosen branch, unless the customer has left meanwhile. */
function withPrices(goOn: () => void): void {
  if (!isFilled(vimo.datas.products)) return goOn()
  const { hash } = location
  let isWaiting = true
  const then = (): void => {
    clearTimeout(timer)
    if (isWaiting && location.hash === hash) goOn()
    isWaiting = false
  }
  const timer = setTimeout(then, pricePatience)
  vimo.modules.products.getAllPricesOverride(undefined, then)
}

/** The branch that the customer has left to look for another one. */
let givenUp: Parameters<typeof setContext>[0] | undefined
onCustomerLeaves(() => {
  givenUp = undefined
})

/** There is no other branch to choose. */
export function isOnlyBranch(): boolean {
  const { branchs, cart } = vimo.datas
  const isOther = ({ id, stealth }: BranchRecord): boolean => id !== cart.branch && !stealth
  return vimo.cfg.site.type === 'standalone' || !Object.values(branchs).some(isOther)
}

/** Lets the customer look for another branch. If he goes back, he has the former one again. */
export function changeBranch(): void {
  if (isOnlyBranch()) return vimo.modules.branchs.changeTime()
  const { branch, zoneid } = vimo.datas.cart
  vimo.modules.branchs.clearSelected()
  givenUp = { branch, zoneid }
}

/** The pages on which a branch is looked for. */
const isLooking = (): boolean => /^#!\/(home|branchCleared|signin|signup|cart\/selectAddress)/.test(location.hash)

/** The customer has come back to a page without having chosen another branch. */
export function takeBack(): void {
  if (isLooking()) return
  if (givenUp && !vimo.datas.cart.branch) setContext(givenUp)
  givenUp = undefined
}

/** Drops the chosen branch and lets the customer choose again. What was ordered stays. */
export function clearSelected(): void {
  const { datas, modules } = vimo
  const { cart } = datas
  const { getCentralMenuBranch } = modules.branchs._fcts
  const menu = getCentralMenuBranch(cart.branch)
  if (cart.branch) cart.previousBranch = cart.branch
  if (menu) {
    datas.categories[menu] = {}
    delete datas.divisions_index[menu]
  }
  modules.cart.mode.set(cart.mode)
  modules.cart.duetime.set(cart.duetime)
  if (vimo.cfg.site.mode !== 'retail') cart.branch = null
  changed()
  modules.cart.save()
  $('#Pane-Sidebar').empty()
  $('.branchHealthFail').hide()
  modules.categories.hide()
  $('#Pane-Content').trigger('click')
  modules.branchs.updateSelectedBranchInfos()
  if (cart.guest && cart.guestAddress?.branch?.uid) return goTo('#!/cart/selectAddress/force', 'branchs.clearSelected')
  // The first address names no page: it makes sure that the second is a change, even on the start screen.
  location.hash = '#!/branchCleared'
  vimo.log('branchs.clearSelected, goto #!/home')
  redirect('#!/home')
  vimo.msgApi.send({ module: 'branch', action: 'clear' })
}
