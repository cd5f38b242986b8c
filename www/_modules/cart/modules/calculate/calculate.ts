import { atHand, join } from '../../../../core/late'
import type { Cart, CartItem } from '../../../../core/records'
import { addressOf } from '../../../../core/rules/delivery'
import { toFixed } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { productAt } from '../../../products/status'
import { calculateCart, stepsOf } from '../../rules/calculation'
import { productsIn } from '../../rules/chosenParts'
import { priceItem } from '../../rules/items'
import type { Pricing } from '../../rules/pricing'

/** The cart of this page with the records of the data store. */
export const pricing: Pricing = {
  get cart() {
    return vimo.datas.cart
  },
  get branch() {
    return vimo.datas.branchs[vimo.datas.cart.branch ?? '']
  },
  get options() {
    return vimo.datas.options
  },
  get isShop() {
    return vimo.cfg.site.mode === 'retail'
  },
  get taxes() {
    return vimo.cfg.taxs
  },
  get promos() {
    return vimo.modules.promos._datas.promos[vimo.cfg.site.id]
  },
  get address() {
    return addressOf(vimo.datas.cart, vimo.datas.user)
  },
  get steps() {
    return atHand(vimo.modules.cart.calculate).calculateParts
  },
  product: productAt,
  price: (id) => vimo.modules.products.getProductPrice(id),
  customizeFlags: (product) => vimo.modules.products._isCustomizable(product),
  clock: () => ({
    date: vimo.Date.get().toISOString(),
    diff: vimo.system.adrift._diff,
    tzOffset: new Date().getTimezoneOffset(),
  }),
}

const calculate = {
  /** Works out every amount of the cart anew. Without an ordering mode there are no prices, and nothing happens. */
  calculate(debug = false, cback?: () => void): void {
    const { cart } = vimo.datas
    if (!cart.mode || cart.mode === 'null') return
    const began = performance.now()
    askAvailability(cart.customers.flatMap((customer) => customer?.items ?? []))
    calculateCart(pricing)
    if (debug || vimo.modules.cart._vars.debug) {
      logAmounts(cart)
      vimo.log('D', `cart.calculate took ${toFixed(performance.now() - began, 3)} millis to execute`)
    }
    vimo.modules.cart.save()
    cback?.()
  },
  calculateParts: stepsOf(pricing),

  /** Works out what a line would cost in the cart, and writes it into the line. */
  quote(line: CartItem): void {
    const { cart } = vimo.datas
    askAvailability([line])
    const { prepTime, noTaxST } = cart
    const nothing = (): void => {}
    const steps = { ...pricing.steps, prepTime: nothing, shipping: nothing }
    priceItem({ ...pricing, steps }, steps.reset.cust({ crow: 0, items: [line] }, 0), line, [0, 0], false)
    Object.assign(cart, { prepTime, noTaxST })
  },
}

/** What could be had a minute ago may be gone: each product of the lines is asked anew, parts included. */
function askAvailability(lines: CartItem[]): void {
  if (!pricing.branch) return
  for (const id of productsIn(lines)) vimo.modules.products._fcts.isAvailable(id)
}

function logAmounts(cart: Cart): void {
  const write = (title: string, amounts: object): void => vimo.log('D', [title, amounts])
  for (const { crow, subtotal, discount, noTaxST, Taxable, taxAmount, total } of cart.customers)
    write(vimo.logPadding(`customer ${crow}`), {
      subtotal,
      discount,
      noTaxST,
      Taxable,
      delivery: cart.custDelFees,
      taxAmount,
      total,
    })
  const { subtotal, noTaxST, discount, deliveryFees, taxlist, taxAmount, tip, total } = cart
  write('cart', { subtotal, noTaxST, discount, deliveryFees, taxlist, taxAmount, tip, total })
}

join(vimo.modules.cart, { calculate })

declare module '../../../../core/vimo' {
  interface CartModules {
    calculate: typeof calculate
  }
}
