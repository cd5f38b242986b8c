import { textOf } from '../../../../core/markup'
import type { Cart, ProductRecord } from '../../../../core/records'
import { dateOf } from '../../../../core/rules/hours'
import { isFilled } from '../../../../core/state'
import { timeAt } from '../../../../core/time/clocks'
import { nowAt, type ZoneTime } from '../../../../core/time/timeZones'
import { vimo } from '../../../../core/vimo'
import { categoriesOf, currentMenu, offeredNow } from '../../../categories/view'
import { isLost } from '../../../products/status'
import { namedProducts } from '../../../products/waiting'
import { runningPromos } from '../../../promos/offers'
import { showMenuAgain } from '../../../system/screens'
import { isEmpty } from '../../fcts'
import { kept } from '../../storing'
import { followTimes } from '../side/panels'

// Time changes an order without anybody's doing: specials and promotions begin and end, days too, and due times pass.

const minute = 60_000
/** Milliseconds after which a scanned table no longer counts: nobody sits there for longer. */
const evening = 6 * 60 * minute
let timer: ReturnType<typeof setTimeout> | undefined
/** What the clock can change of the order, as it was when the order was worked out last. */
let known = new Map<string, string>()
/** Until when the prices on the page have followed the clock. Products may come at any moment, and show at once. */
let followedUntil: number | undefined

/** The order has just been worked out: what the clock changes from now on is followed. */
export function awaitChange(): void {
  clearTimeout(timer)
  known = stateNow()
  timer = setTimeout(followClock, nextChange() - vimo.Date.get().getTime())
}

/** Brings the order, and the menu, in line with the clock. */
export function followClock(): void {
  dropPassed()
  // What was chosen in a list yesterday would be taken for a time of today.
  vimo.functions.forms?.timeSelection.checkValidity.run()
  const { cart, categories, products } = vimo.modules
  // The pages of the order say too how soon it can be had.
  if (followTimes()) cart.reprice()
  const former = known
  awaitChange()
  const now = vimo.Date.get().getTime()
  const since = followedUntil ?? now
  followedUntil = now
  const changed = Object.values(vimo.datas.products).flatMap((product) =>
    typeof product === 'object' && turnsOf(product).some((at) => at > since && at <= now) ? product : [],
  )
  const turned = [...known].flatMap(([what, state]) => (former.has(what) && former.get(what) !== state ? what : []))
  if (changed.length || turned.length) cart.reprice()
  // Lists and open forms take it as they take a change by the merchant.
  for (const item of changed) products.single._parseReceived({ datas: { item } })
  const menu = currentMenu()
  for (const { id, isAvailable } of Object.values(categoriesOf(menu)))
    if (isAvailable !== undefined && isAvailable !== categories._fcts.isAvailable(id))
      categories._update({ clientid: menu, id })
  // Some products are sold on some days only.
  if (turned.includes(dayHere())) showMenuAgain()
  // Nothing can be ordered until they come.
  const lost = namedProducts(vimo.datas.cart.customers).filter(isLost)
  if (lost.length) products.single.load(lost)
}

const dayHere = (): string => `day at ${vimo.datas.cart.branch}`

/** The categories that are served, the promotions that run and the day at the branch. */
function stateNow(): Map<string, string> {
  const { branchs, cart } = vimo.datas
  const order = `at ${cart.branch} for ${cart.mode}`
  return new Map([
    [dayHere(), dateOf(nowAt(branchs[cart.branch ?? ''], vimo.Date.get()))],
    [`promotions ${order}`, runningPromos().join()],
    ...(isFilled(categoriesOf()) ? [[`categories ${order}`, offeredNow()] as const] : []),
  ])
}

/** When the specials of a product begin, and when they are over. */
function turnsOf({ price, priceOverride }: ProductRecord): number[] {
  const prices = [price, priceOverride?.[vimo.datas.cart.branch ?? '']]
  const specials = prices.flatMap((one) => Object.values(one?.special ?? {}))
  return specials.flatMap(({ startDate, endDate }) => [Date.parse(startDate), Date.parse(endDate)]).map((at) => at + 1)
}

/** When a special begins or ends, at the latest the next whole minute. */
function nextChange(): number {
  const now = vimo.Date.get().getTime()
  let next = now + minute - (now % minute)
  for (const product of Object.values(vimo.datas.products))
    if (typeof product === 'object') for (const at of turnsOf(product)) if (at > now && at < next) next = at
  return next
}

/** Nobody can get an order at a time that has passed. Whoever had chosen it is told. */
function dropPassed(): void {
  const { cart } = vimo.datas
  const { modules } = vimo
  if (vimo.datas.sendingOrder) return
  if (hasPassed(cart)) {
    modules.cart.duetime.set('asap')
    // Whoever chooses the same time again means that of today.
    modules.cart.saveNow()
    modules.cart.side?.selectedBranch()
    modules.cart.reprice()
    // Whoever has ordered nothing yet chooses his time with his order.
    if (!isEmpty(cart)) vimo.toastr('info', textOf('cart.passed.duetime'))
  }
  const time = vimo.Date.get().getTime()
  // An order that was sent from a table may be changed there.
  if (cart.inhouse_config && time > (cart.scannedAt ??= time) + evening) leaveTable()
  if (cart.catering?.duedate) modules.cart.catering.dropPassed()
}

/** The next order isn't for the table of the last visit: the customer chooses again, as after a restart. */
function leaveTable(): void {
  const { cart } = vimo.datas
  const { modules } = vimo
  delete cart.inhouse_config
  if (cart.mode !== 'Inhouse') return
  modules.cart.mode.set(null)
  modules.branchs.clearSelected()
  vimo.toastr('info', textOf('cart.passed.table'))
}

/** A due time is one of the day on which it was stored. One that has just been chosen isn't stored yet. */
function hasPassed({ branch, duetime, mode, storedAt }: Cart): boolean {
  const minutes = Number(duetime || Number.NaN)
  // A catering has a day of its own.
  if (Number.isNaN(minutes) || mode === 'Catering') return false
  const timeThere = (at: Date): ZoneTime => timeAt(vimo.datas.branchs[branch ?? ''], at)
  const now = timeThere(vimo.Date.get())
  const isNew = kept()?.duetime !== duetime
  const isOfToday = !storedAt || isNew || dateOf(timeThere(new Date(storedAt))) === dateOf(now)
  return !isOfToday || minutes < now.minutes
}
