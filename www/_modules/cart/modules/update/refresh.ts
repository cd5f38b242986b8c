import { changed } from '../../../../core/changed'
import { atHand, fetchLate, isLate } from '../../../../core/late'
import { vimo } from '../../../../core/vimo'
import { nextTask, pause, until } from '../../../../core/wait'
import { categoriesOf, currentMenu } from '../../../categories/view'
import { haveCome, namedProducts } from '../../../products/waiting'
import { countUnits, hasMeal, itemsOf, modeOf, needsIdCard } from '../../rules/contents'
import { tallyOf } from '../../rules/stock'
import { unmarkedMenus } from '../../unmarkedMenus'
import { pricing } from '../calculate/calculate'
import { awaitChange } from './clock'
import { cover, draw, showContent, showCount, showEmpty, showUnavailable, suggestName, toggleIdCard } from './view'

/** Milliseconds for which a refresh waits for products, and for promotions. */
const patience = 8000

export interface RefreshOptions {
  cback?: () => void
  /** The customer has changed nothing himself: he sees the carts covered only when it takes a while. */
  isQuiet?: boolean
}

/**
 * What a change of the cart sets off, in its order, from here down to `showOrder`. Each call runs to its own end, and calls
 * its own callbacks there.
 */
export async function refresh(options: RefreshOptions = {}, cback?: () => void): Promise<void> {
  running++
  const uncover = cover(isWorkedOut, options.isQuiet)
  try {
    await nextTask()
    if (vimo.datas.cart.branch) await productsLoaded()
    // The customer may have signed out meanwhile.
    if (!modeOf(vimo.datas.cart)) return
    await attempt(async () => {
      const count = await workOut()
      showOrder(count)
      vimo.modules.cart.setLastChanged()
      awaitChange()
      await nextTask()
      vimo.functions.btnsCheck()
    })
    for (const call of [cback, options.cback]) void attempt(() => call?.())
  } finally {
    running--
    uncover()
  }
}

let running = 0
/** The amounts of the cart are those that its pages show: none of them is being worked out anew. */
export const isWorkedOut = (): boolean => !running

/** Does a step whose failure must not keep the cart covered, nor those who wait for it. */
async function attempt(step: () => unknown): Promise<void> {
  try {
    await step()
  } catch (error) {
    vimo.log('E', error)
  }
}

/** Works out what can be ordered and what it costs, and gives the number of units. */
async function workOut(): Promise<number> {
  const { cart, products } = vimo.modules
  const { cart: record } = vimo.datas
  cart.checkCurrentCustomerValue()
  // The tip was for products that have been taken out since.
  if (cart.isEmpty()) delete record.tip
  if (!record.branch) {
    Object.assign(record, { hasUnavailableItem: false, unavailableItems: [] })
    return 0
  }
  // The promotions judge the regular amounts, and may grant a free delivery anew.
  Object.assign(record, { subtotal: 0, total: 0, discount: 0, taxlist: [], freeDelivery: false, meal: {} })
  cart.setLastChanged()
  for (const { id } of itemsOf(record.customers)) products._fcts.isAvailable(id)
  // The pricing, by the name under which merchants' scripts know it: `price`, below.
  const count = await new Promise<number>((done) => void cart.updateParts.itemsCount(countUnits(pricing), done))
  if (!count) noteUnavailable()
  return count
}

/** Prices the cart, once without and once with its promotions, and fills the pages with the amounts. */
async function price(count: number): Promise<void> {
  const { cart, promos } = vimo.modules
  await productsLoaded()
  cart.updateParts.hasmeal()
  let isEarly: boolean
  do {
    isEarly = !hasPromotions()
    cart.calculate.calculate()
    const pass = new Promise<void>((done) => promos.isPromo.init(null, () => done()))
    // Promotions that come later than anybody waits still count.
    if (!(await inTime(pass))) void pass.then(() => cart.reprice())
    // The categories, which tell what needs an ID card, have come with the promotions.
    cart.updateParts.needidcard()
    cart.calculate.calculate()
    await inTime(new Promise<void>((done) => promos.codePromo.check(vimo.datas.cart, () => done())))
    // The codes have waited for the promotions: now they can count.
  } while (isEarly && hasPromotions())
  cart.save()
  cart.side?.floating.qty?.set(count)
  await nextTask()
  // The cart may have been emptied meanwhile.
  if (!cart.isEmpty()) draw()
}

const hasPromotions = (): boolean => !!vimo.modules.promos._datas.promos[vimo.cfg.site.id]

/** Notes every product as unavailable: the pricing, which notes them otherwise, doesn't run. */
function noteUnavailable(): void {
  const { cart } = vimo.datas
  const ids = new Set(itemsOf(cart.customers).map(({ id }) => id))
  cart.unavailableItems = [...ids].map((id) => ({ id, type: 'product' }))
  cart.hasUnavailableItem = ids.size > 0
  steps.hasmeal()
  steps.needidcard()
}

/** Brings all else that the page says of the order in line with it. */
function showOrder(count: number): void {
  const { cart, products, promos } = vimo.modules
  const { mode } = vimo.datas.cart
  document.body.dataset.cartMode = String(mode)
  suggestName()
  if (count) showContent()
  else if (cart.isEmpty()) showEmpty()
  else showUnavailable()
  showCount(count)
  if (!isLate(promos.follow)) promos.follow()
  const { selectModal } = promos.freeWith
  if (!isLate(selectModal)) selectModal.follow()
  // Another mode or due time may rule out the product that the customer is putting together.
  const { blockAdd } = products.customizeModal
  if (!isLate(blockAdd)) blockAdd.init()
  // The page of the cart comes next, and the link may be gone by then.
  if (count) fetchLate(cart.main).catch(() => {})
  products.addToCart.freeButtons()
  holdAgainstStock()
}

/** Shows what has been worked out in whatever has been drawn since. */
export function showAgain(): void {
  const count = countUnits(pricing)
  if (count) draw()
  showOrder(count)
  changed()
}

/** Counts the products. Those of which too few are left, or no more, say so wherever they show. */
export function holdAgainstStock(): void {
  const { cart, fullCount = [] } = vimo.datas
  cart.products = tallyOf(cart, pricing.product)
  for (const id of new Set([...Object.keys(cart.products), ...fullCount]))
    if (pricing.product(id)?.stock) vimo.modules.products.stock.hold(id)
}

const inTime = (answer: Promise<void>): Promise<boolean> =>
  Promise.race([answer.then(() => true), pause(patience).then(() => false)])

/** Settles when the products of the cart are there. One that is late can't be ordered until it comes. */
function productsLoaded(): Promise<void> {
  const { cart, products } = vimo.modules
  return new Promise((resolve) => {
    const giveUp = (): void => {
      for (const id of namedProducts(vimo.datas.cart.customers))
        if (typeof vimo.datas.products[id] !== 'object')
          products.single._parseReceived({ datas: { errormsg: 'no_answer', id } })
      resolve()
    }
    until(() => atHand(cart.updateParts).loadAllCartItems(), { every: 100, limit: patience }, resolve, giveUp)
  })
}

/** The steps of a refresh. */
export const steps = {
  refresh,

  /** Prices the cart, and hands on how many units there are. Merchants' scripts know the step by this name. */
  itemsCount(count: number, cback: (count: number) => void): 0 | undefined {
    if (count) {
      void attempt(() => price(count)).then(() => cback(vimo.modules.cart.isEmpty() ? 0 : count))
      return undefined
    }
    cback(0)
    vimo.modules.cart.side?.floating.qty?.set(0)
    return 0
  },

  /** True when every product is there that the cart, or the given record, names. Those that are missing are asked for. */
  loadAllCartItems: ({ src = vimo.datas.cart.customers }: { src?: unknown } = {}): boolean =>
    haveCome(namedProducts(src)),

  hasmeal(): void {
    vimo.datas.cart.hasMeal = hasMeal(vimo.datas.cart, pricing, !unmarkedMenus.has(currentMenu()))
  },

  needidcard(): boolean {
    const { cart } = vimo.datas
    const isNeeded = needsIdCard(cart, pricing, categoriesOf())
    cart.needidcard = isNeeded
    toggleIdCard(isNeeded)
    return isNeeded
  },
}
