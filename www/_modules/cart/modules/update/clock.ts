import { textOf } from '../../../../core/markup'
import type { Cart } from '../../../../core/records'
import { dateOf } from '../../../../core/rules/hours'
import { localTime } from '../../../../core/time/clocks'
import { dateAndTime } from '../../../../core/time/dates'
import { nowAt } from '../../../../core/time/timeZones'
import { vimo } from '../../../../core/vimo'
import { categoriesOf, currentMenu } from '../../../categories/view'
import { isLost } from '../../../products/status'
import { namedProducts } from '../../../products/waiting'
import { runningPromos } from '../../../promos/calendar'
import { permissions } from '../catering/fcts'

// Time changes an order without anybody's doing: specials and promotions begin and end, days too, and due times pass.

const minute = 60_000
let timer: ReturnType<typeof setTimeout> | undefined
/** What the latest look has found. */
let known = new Map<string, unknown>()

/** The order has just been worked out: what the clock changes from now on is followed. */
export function awaitChange(): void {
  clearTimeout(timer)
  known = stateNow()
  timer = setTimeout(followClock, nextChange() - vimo.Date.get().getTime())
}

/** Brings the order in line with the clock. */
export function followClock(): void {
  dropPassed()
  const { cart, categories, products } = vimo.modules
  const former = known
  awaitChange()
  const changes = [...known].flatMap(([id, state]) => (former.has(id) && former.get(id) !== state ? id : []))
  if (changes.length) cart.reprice()
  const menu = currentMenu()
  for (const id of changes)
    if (Object.hasOwn(categoriesOf(menu), id)) categories._update({ clientid: menu, id })
    else if (vimo.isUUID(id)) products.update.list(id)
  // Nothing can be ordered until they come.
  const lost = namedProducts(vimo.datas.cart.customers).filter(isLost)
  if (lost.length) products.single.load(lost)
}

/** The price of each product, whether each category is served, the promotions that run and the day at the branch. */
function stateNow(): Map<string, unknown> {
  const { branchs, cart, products } = vimo.datas
  const { categories } = vimo.modules
  const today = dateOf(nowAt(branchs[cart.branch ?? ''], vimo.Date.get()))
  return new Map<string, unknown>([
    [`day at ${cart.branch}`, today],
    [`promotions at ${cart.branch} for ${cart.mode}`, runningPromos().join()],
    ...Object.keys(categoriesOf()).map((id): [string, unknown] => [id, categories._fcts.isAvailable(id)]),
    ...Object.keys(products).map((id): [string, unknown] => [id, vimo.modules.products.getProductPrice(id)]),
  ])
}

/** When a special begins or ends, at the latest the next whole minute. */
function nextChange(): number {
  const now = vimo.Date.get().getTime()
  let next = now + minute - (now % minute)
  for (const product of Object.values(vimo.datas.products)) {
    if (typeof product !== 'object') continue
    const prices = [product.price, product.priceOverride?.[vimo.datas.cart.branch ?? '']]
    for (const { startDate, endDate } of prices.flatMap((price) => Object.values(price?.special ?? {})))
      for (const at of [startDate, endDate].map((date) => Date.parse(date) + 1)) if (at > now && at < next) next = at
  }
  return next
}

/** Nobody can get an order at a time that has passed. Whoever had chosen it is told. */
function dropPassed(): void {
  const { cart } = vimo.datas
  const { modules } = vimo
  if (vimo.datas.sendingOrder) return
  if (hasPassed(cart)) {
    modules.cart.duetime.set('asap')
    modules.cart.save()
    modules.cart.side?.selectedBranch()
    modules.cart.reprice()
    vimo.toastr('info', textOf('cart.passed.duetime'))
  }
  const quote = cart.catering
  const now = dateAndTime(vimo.Date.get().getTime())
  if (quote?.duedate && quote.duedate < now && permissions(quote, now).edit) {
    delete quote.duedate
    modules.cart.save()
    if (location.hash === '#!/cart') modules.cart.main.redraw()
    vimo.toastr('info', textOf('cart.passed.duedate'))
  }
}

/** A due time is one of the day on which it was stored. */
function hasPassed({ duetime, storedAt }: Cart): boolean {
  const minutes = Number(duetime || Number.NaN)
  if (Number.isNaN(minutes)) return false
  const now = localTime(vimo.Date.get())
  const isOfToday = !storedAt || dateOf(localTime(new Date(storedAt))) === dateOf(now)
  return !isOfToday || minutes < now.minutes
}
