import { changed } from '../../core/changed'
import { setContext } from '../../core/context'
import { hasAccount } from '../../core/customer'
import { $ } from '../../core/dom'
import type { Cart } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import { drop, ofGuest, pick, secret, untilReload } from '../../core/rules/ownership'
import { afterOrders } from '../../core/socket/control'
import { emptyCart, isFilled, isKiosk, isOutdated, restoreCart, storeKey } from '../../core/state'
import { render, template } from '../../core/templates'
import { whenInView } from '../../core/ui/inView'
import { vimo } from '../../core/vimo'
import { inSlices, until } from '../../core/wait'
import { dropMenus, keepsCart } from '../branchs/selection'
import { choicesOf } from '../cart/fcts'
import { followClock } from '../cart/modules/update/clock'
import { modeOf } from '../cart/rules/contents'
import { agree, isChangedHere, isOthers, kept } from '../cart/storing'
import { countAnew } from '../checkout/modules/journey/held'
import { tellUnsent } from '../checkout/modules/journey/unsent'
import { doubtProducts, isCurrent, productAt } from '../products/status'
import { heldRecords, startAnew } from '../sessions/start'
import { followChoice, showMenuAgain } from './screens'

// What the page holds was true when it came. Here it is brought up to date: after each outage, and when somebody looks at it
// again. Whether the link has outlived the sleep of its device is asked in core/socket/silence.ts.

/** Milliseconds that the server has for its records, and then the cart for its products. */
const patience = 10_000

let stopWaiting = (): void => {}

/** Waits for the next step. Any former wait ends, which may be that of an earlier outage. */
function goOnce(ready: () => boolean, then: () => void): void {
  stopWaiting()
  if (ready()) then()
  else stopWaiting = until(ready, { every: 50, limit: patience }, then, then)
}

/** The link is back. Until this is done nobody can order: by then other prices may hold. */
export function catchUp(former: unknown[]): void {
  doubtProducts()
  const haveMenusCome = renewMenus()
  goOnce(() => heldRecords().every((record, place) => record !== former[place]) && haveMenusCome(), renewProducts)
}

/** Asks anew for the categories on hand: the merchant may have turned some off. Returns what tells whether they have come. */
function renewMenus(): () => boolean {
  const { categories } = vimo.datas
  const former = Object.entries(categories).filter(([, records]) => typeof records === 'object' && isFilled(records))
  for (const [menu] of former) vimo.modules.categories.get(menu)
  return () => former.every(([menu, records]) => categories[menu] !== records)
}

/** Milliseconds over which the pages spread their questions that have lost the same server. */
const spread = 3000
/** Pixels around the window in which products are up to date before the customer sees them. */
const ahead = 300

/** Asks for a product that shows once the customer comes to look at it. */
function renewInView(place: HTMLElement): void {
  const id = place.dataset.productid ?? place.dataset.id
  if (!productAt(id)) return
  const renew = (): void => void (isCurrent(id!) || vimo.modules.products.single.load([id!]))
  whenInView(place, renew, ahead)
}

/** Asks for the products of the cart, and for those that show; all others are asked for when they are next needed. */
function renewProducts(): void {
  const { cart } = vimo.modules
  // The timers of a device that sleeps stand still: a due time may have passed long ago.
  followClock()
  setTimeout(
    () => inSlices([...document.querySelectorAll<HTMLElement>('[data-productid], [data-id]')], renewInView),
    Math.random() * spread,
  )
  let isWorkedOut = cart.isEmpty() || !modeOf(vimo.datas.cart)
  if (!isWorkedOut)
    cart.update({}, () => {
      isWorkedOut = true
    })
  goOnce(() => isWorkedOut, done)
}

function done(): void {
  // Another outage has begun: its end brings the page up to date.
  if (vimo.socketStatus !== 'Connected') return
  vimo.vars.isBehind = false
  // Pictures that got lost with the link. The logo follows the branches.
  const lost = $('[data-image-loaded="failed"]').not('.logo *')
  if (lost.length) vimo.modules.products.loadImages(lost)
  // What the customer sees of his account may have been changed elsewhere.
  if (location.hash === '#!/account') vimo.modules.account.base.show.redraw()
  changed()
}

/** Milliseconds until a page is tried again by itself. */
const soon = 2000
/** The page that has failed, the latest loss of the link by then, and how long it waits. */
let failed: { hash: string; loss: number | null; wait: number } | undefined

/**
 * Opens the page that couldn't be had, once there is a link. Each further try waits twice as long, until the link has been lost
 * again: what isn't there any more after an update is reported a few times only.
 */
export function tryLater(): void {
  const { hash } = location
  const loss = vimo.vars._lastSocketLoss
  const wait = failed?.hash === hash && failed.loss === loss ? failed.wait * 2 : soon
  failed = { hash, loss, wait }
  const message = document.querySelector('.unavailableScreen')
  const isGone = (): boolean => !message?.isConnected
  const isOver = (): boolean => isGone() || vimo.socketStatus === 'Connected'
  setTimeout(() => until(isOver, { every: 500 }, () => isGone() || vimo.modules.system.showAgain()), wait)
}

/**
 * Where a customer tells of himself, or follows an order that has left: nothing of it depends on the branch, and what he has typed or
 * waits for would go with the page.
 */
const isOwnPage = (): boolean =>
  /^#!\/(signin|signup|guestSignup|bugs|account(?!\/favoriteProducts))/.test(location.hash) ||
  $('.orderPage').length > 0

/** The customer has changed something of his account in another tab. */
let isAccountOld = false
/** Over a new connection the server tells all of it anew. */
function renewAccount(): void {
  isAccountOld = false
  vimo._socket.renew()
}

/** The order goes to an address that was made in another tab. */
function renewAddresses(): void {
  const { cart, user } = vimo.datas
  const { userAddress } = cart
  if (!user?.addresses || !userAddress || userAddress === 'takeout' || user.addresses[userAddress]) return
  // Until then nobody may take it for one that is gone, and out of the order.
  delete user.addresses
  renewAccount()
}

/** Shows what another tab has made of the order. */
export function takeOver(): void {
  if (isKiosk() || !isOthers(kept()) || isChangedHere()) return
  afterOrders(() => {
    const { cart: record } = vimo.datas
    const { cart, guest } = restoreCart(vimo.storage.getItem(storeKey('cart')), emptyCart())
    // Whoever signs out takes his order along, not that of a guest in this tab.
    if (record.guest && kept()?.isLeft) return void Object.assign(record, { storedAt: cart.storedAt })
    // A guest's address is his own business: everybody else keeps the one that he has chosen.
    if (guest) cart.userAddress = record.userAddress
    if (choicesOf(cart) === choicesOf(record)) return void Object.assign(record, { storedAt: cart.storedAt })
    const isElsewhere = cart.branch !== record.branch || cart.mode !== record.mode
    // The whole page shows the former branch. A guest would have to say once more who he is.
    if (isElsewhere && !isOwnPage() && !record.guest) return location.reload()
    if (isElsewhere && cart.branch && !keepsCart(cart.branch)) dropMenus()
    // What was paid was the former order.
    drop(record, secret)
    const rest = pick(record, ofGuest | untilReload)
    for (const field of Object.keys(record)) delete record[field as keyof Cart]
    Object.assign(record, cart, rest)
    agree()
    renewAddresses()
    // There he may have begun to change an unpaid order, or have done with it.
    countAnew()
    const { branchs, products } = vimo.modules
    branchs.updateSelectedBranchInfos()
    // What the next page shows needs the prices that hold there.
    const showThere = (): void => {
      vimo.modules.cart.reprice()
      if (isOwnPage()) return
      $('.modal.show').modal('hide')
      vimo.modules.system.showAgain()
    }
    if (isElsewhere && isFilled(vimo.datas.products)) products.getAllPricesOverride(undefined, showThere)
    else if (isElsewhere) showThere()
    vimo.modules.cart.update({ isQuiet: true }, () => {
      const { cart, checkout } = vimo.modules
      cart.side.display({ force: true, isWorkedOut: true })
      if (location.hash === '#!/cart') cart.main.redraw()
      if (location.hash === '#!/checkout' && !isOwnPage()) checkout.load?.()
    })
  })
}

/** The merchant offers more than before, or less: what stands beside the pages is drawn anew. */
export function drawBeside(): void {
  const { account, cart, categories } = vimo.modules
  if ($('#Pane-Categories .nav-list').length) categories.display()
  const { prepay } = vimo.datas.options
  const view = { modules: { prepaid: isOn(prepay?.enabled) && prepay }, userBalance: prepay?.userBalance }
  const balance = render('currentBalance', () => template.account.currentBalance(), view)
  vimo.layout.outContent('.smDevicesCurrentBalance', balance)
  if (view.modules.prepaid) account.prepaid.bindBalance()
  cart.side?.display({ force: true, isWorkedOut: true })
}

/** Shows the menu that the branch has got. What the cart has of the former one is marked in it. */
export function showOtherMenu(): void {
  afterOrders(() => {
    $('.modal.show').modal('hide')
    dropMenus()
    vimo.modules.categories.load()
    vimo.modules.cart.reprice()
    showMenuAgain()
  })
}

/** The merchant has given up the branch at which somebody orders. What is in the cart may be had from another one. */
export function leaveLostBranch(): void {
  afterOrders(() => {
    const { branchs, cart } = vimo.datas
    if (!cart.branch || !isFilled(branchs) || Object.hasOwn(branchs, cart.branch)) return
    setContext({ branch: null, duetime: 'asap', previousBranch: cart.branch })
    vimo.modules.cart.save()
    $('.selectedBranchWrapper').empty()
    followChoice()
  })
}

/** Somebody looks at the page: another tab may have ordered more since, or another customer have come. */
function wake(): void {
  if (document.hidden || !vimo.storage) return
  if (isOutdated()) return startAnew()
  takeOver()
  followClock()
  if (isAccountOld && hasAccount()) afterOrders(() => isAccountOld && renewAccount())
}

document.addEventListener('visibilitychange', wake)
addEventListener('storage', ({ key }) => {
  if (key?.endsWith(storeKey('account.changedAt'))) isAccountOld = true
  if (['cart', 'sessionid', 'account.changedAt'].some((own) => key?.endsWith(storeKey(own)))) wake()
})
// The page has read its session and its order before this file could hear of a change.
wake()
tellUnsent()
