import type { ProductRecord } from '../../core/records'
import { dueOf } from '../../core/rules/dueTime'
import { nowAt } from '../../core/time/timeZones'
import { vimo } from '../../core/vimo'
import { isCounted } from '../cart/rules/stock'
import { categoryIn } from '../categories/status'
import {
  type CustomizeFlags,
  canOrder,
  customizeFlags,
  isOffMenu,
  isOutOfStock,
  type PriceQuestion,
  priceOf,
  refusalOf,
} from './fcts'

/** Whose price is asked for; what is missing comes from the cart. */
export interface PriceVars extends Partial<Pick<PriceQuestion, 'noSpecial' | 'specialOnly'>> {
  /** The record or the id of a product. */
  p?: ProductRecord | string
  /** Branch id. */
  b?: string | null
  mode?: string | null
}

/** The record of a product that has arrived. Ids come from outside, such as from the page's address. */
export function productAt(id = ''): ProductRecord | undefined {
  const { products } = vimo.datas
  const record = Object.hasOwn(products, id) ? products[id] : undefined
  return typeof record === 'object' ? record : undefined
}

/** How often it has been in doubt whether products are still as they came. */
let doubts = 0
/** Products that may have changed since they were asked for, with the number of the doubt. */
const doubtful = new Map<string, number>()

/** After an outage nobody knows which products have changed: whoever needs one asks for it anew. */
export function doubtProducts(ids: string[] = Object.keys(vimo.datas.products)): void {
  doubts++
  for (const id of ids) doubtful.set(id, doubts)
}
/** To be noted with each request for products: `trustProduct` needs it to judge the answer. */
export const doubtsSoFar = (): number => doubts
/** Takes a record for current, unless it was asked for (`since`) before the latest reason to doubt it. */
export function trustProduct(id: string, since: number = doubts): void {
  if (since >= (doubtful.get(id) ?? 0)) doubtful.delete(id)
}

/** The product hasn't come in time. The server may have it all the same. */
export const isLost = (id: string): boolean => !!productAt(id)?.isAwaited

/** The product is there as the server has it, or is known to be none. Without a link what is there has to do. */
export const isCurrent = (id: string): boolean =>
  !!productAt(id) && !isLost(id) && (!doubtful.has(id) || vimo.socket?.connected === false)

/** Whether a branch, the cart's unless another is named, counts what it has. */
export function enabled(branch: string | null | undefined = vimo.datas.cart.branch): boolean {
  const { branchs, options } = vimo.datas
  return isCounted({ branch: branchs[branch ?? ''], options })
}

/** Nothing is left of a product, at a branch that counts what it has. */
export const isSoldOut = (id: string): boolean => enabled() && isOutOfStock(productAt(id)?.stock)

/** Whether the product can be ordered by itself: what every list, form and line of the cart goes by. */
export function canOrderNow(id: string): boolean {
  vimo.modules.products._fcts.isAvailable(id)
  return canOrder(productAt(id))
}

function isOff(product: ProductRecord): boolean {
  const { _branch, _fcts } = vimo.modules.categories
  const menu = _branch(vimo.datas.cart.branch ?? '')
  return isOffMenu({
    product,
    menu,
    category: categoryIn(menu, product.divisionid),
    isServed: ({ id }) => _fcts.isAvailable(id),
  })
}

/** The product rules, asked about the cart and the products of the data store. */
export const _productsFCTS = {
  /** The unit price; false for a product that isn't there, or without the special that was asked for. */
  getPrice(vars: PriceVars | string): number | false {
    const { cart } = vimo.datas
    const {
      p,
      b = cart.branch,
      mode = cart.mode,
      noSpecial,
      specialOnly,
    } = typeof vars === 'string' ? { p: vars } : vars
    const product = typeof p === 'object' ? p : productAt(p)
    return !!product && priceOf({ product, branch: b, mode, noSpecial, specialOnly, now: vimo.Date.get() })
  },

  /** Whether the cart's branch sells the product today in the cart's mode. The answer stays on the record. */
  isAvailable(id: string): boolean {
    const refuse = (reason: string): false => {
      vimo.log('I', reason)
      return false
    }
    if (!vimo.isUUID(id)) return refuse('products.isAvailable not an UUID')
    const { branchs, cart, options } = vimo.datas
    const product = productAt(id)
    if (!product) return refuse('products.isAvailable no p')
    product.isAvailable = false
    const branch = branchs[cart.branch ?? '']
    if (!branch) return refuse(`${id} products.isAvailable no branch`)
    product.isOffMenu = isOff(product)
    const { mode } = cart
    const clock = nowAt(branch, vimo.Date.get())
    const refusal = refusalOf({ product, branch, mode, duetime: dueOf(cart), clock, options })
    if (refusal) return refuse(`${id} products.isAvailable ${refusal}`)
    product.isAvailable = true
    return true
  },

  _isCustomizable(product: ProductRecord): CustomizeFlags | false {
    return customizeFlags(product)
  },
}
Object.assign(globalThis, { _productsFCTS })
