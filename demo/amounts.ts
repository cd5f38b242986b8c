/*
 * Prices an order on the server from the merchant's records. `priceOrder` copies the cart, reads
 * the clock of its branch and gathers in `pricing` what the calculation asks for, with `product`
 * and `price` answering by id. Three steps follow in a fixed order: a calculation without
 * promotions, `applyPromotions` on its result, and a second calculation that counts them. The
 * sender's cart stays as it was, and the copy is returned.
 */
import { centralMenuBranch } from '../www/_modules/branchs/fcts'
import { calculateCart, stepsOf } from '../www/_modules/cart/rules/calculation'
import type { Pricing } from '../www/_modules/cart/rules/pricing'
import { isAvailable as isServedThen } from '../www/_modules/categories/fcts'
import { customizeFlags, isOffMenu, priceOf, refusalOf } from '../www/_modules/products/fcts'
import { applyPromotions, siteOf } from '../www/_modules/promos/fcts'
import type { Cart, CategoryRecord, ProductRecord } from '../www/core/records'
import { addressOf, countsZones } from '../www/core/rules/delivery'
import { dueOf } from '../www/core/rules/dueTime'
import { nowAt } from '../www/core/time/timeZones'
import taxes from '../www/public/datasets/taxes.json' with { type: 'json' }
import type { Merchant } from './merchant'
import { type Account, statsOf } from './merchant/customers'

/**
 * The order with the amounts that the merchant's own records give it, whatever its sender has worked out: by the rules that
 * the client shows them by.
 */
export function priceOrder(merchant: Merchant, sent: Cart, now: number, account?: Account): Cart {
  const { options, promotions: promos } = merchant
  const cart = structuredClone(sent)
  // An unknown branch gives undefined, and `product` then marks everything as unavailable.
  const branch = structuredClone(merchant.branches[cart.branch ?? ''])
  const clock = nowAt(branch, now)
  const { mode } = cart
  const duetime = dueOf(cart)
  const menu = branch && centralMenuBranch(branch.id, branch, options)
  // Whether a category is served goes by the clock of the branch that `menu` names; the order's
  // own branch stands in when that one isn't found.
  const menuClock = nowAt(merchant.branches[menu ?? ''] ?? branch, now)
  const groups = options.menu?.availabilityGroups
  const isServed = (category: CategoryRecord): boolean =>
    isServedThen({ category, branch: branch?.id, mode, duetime, clock: menuClock, groups })
  // Keeps the judgement of a product, so that it is made once for an order. An id that the
  // merchant doesn't have is not stored, and so gives undefined.
  const products = new Map<string, ProductRecord | undefined>()
  const product = (id = ''): ProductRecord | undefined => {
    const record = merchant.products[id]
    if (record && !products.has(id)) {
      const isAvailable = !!branch && !refusalOf({ product: record, branch, mode, duetime, clock, options })
      const category = merchant.categories.find((one) => one.id === record.divisionid)
      products.set(id, {
        ...record,
        isAvailable,
        isOffMenu: isOffMenu({ product: record, menu, category, isServed }),
      })
    }
    return products.get(id)
  }
  const pricing: Pricing = {
    cart,
    branch,
    options,
    isShop: options.mode === 'retail',
    taxes: taxes as unknown as Pricing['taxes'],
    promos,
    address: addressOf(cart, account ? { ...account.record, addresses: account.addresses } : null),
    product,
    price: (id) => {
      const record = product(id)
      return !!record && priceOf({ product: record, branch: cart.branch, mode, now: new Date(now) })
    },
    customizeFlags,
    // The time at which the customer's device sent the order.
    clock: () => sent.clock,
    // A getter, because `stepsOf` needs `pricing` before `steps` exists. A plain field would read
    // the constant too early and throw, and so would reading `pricing.steps` while `stepsOf` still
    // runs.
    get steps() {
      return steps
    },
  }
  const steps = stepsOf(pricing)
  // The promotions judge the regular amounts, and count in the second calculation.
  Object.assign(cart, { subtotal: 0, freeDelivery: false, promos: {} })
  calculateCart(pricing)
  applyPromotions(
    cart,
    siteOf({
      promos,
      categories: Object.fromEntries(merchant.categories.map((category) => [category.id, category])),
      products: merchant.products,
      user: account ? { ...account.record, stats: statsOf(account) } : {},
      now: new Date(now),
      clock: (at) => nowAt(branch, at),
      sendsParcels: !countsZones(pricing),
    }),
  )
  // The taxes depend on this second pass too: 16.00 with 1.60 off is taxed on 14.40, which gives
  // 0.72 at 5% instead of 0.80.
  calculateCart(pricing)
  return cart
}
