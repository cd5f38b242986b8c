/*
 * Times `applyPromotions` in this process on an order made to be large, with a JSON copy of the
 * cart as its yardstick. `fullCart` and `thirtyPromotions` repeat the demo merchant's records
 * until they reach their sizes, and `siteOf` gathers what the promotions are judged by. All of
 * this is built before `ratio` starts, so only the pass itself is timed.
 */
import { openMerchant } from '../demo/merchant'
import { applyPromotions, siteOf } from '../www/_modules/promos/fcts'
import type { Cart, CartItem } from '../www/core/records'
import { nowAt } from '../www/core/time/timeZones'
import { type Measure, ratio } from './measure'

const { categories, products, promotions } = openMerchant()

/** 100 lines for four customers, with the fields that a line gets when it is added and priced. */
function fullCart(): Cart {
  const sold = Object.values(products)
  const items = Array.from({ length: 100 }, (_, number): CartItem => {
    const { id, divisionid, defaultname, infos, webprice, taxable = { enabled: '1' } } = sold[number % sold.length]!
    const none = { builder: false, extras: false, halfnhalf: false, inclusions: false, itemSummary: false } as const
    const free = { Catering: 0, Carryout: 0, Delivery: 0, Inhouse: 0 }
    // Two at 12.00 make the 24.00 of a line; 25 such lines make a customer's 600.00, and four
    // customers the 2400 of the cart.
    const prices = { basePrice: 12, unitprice: 12, price: '12.00', total: '24.00', Taxable: 24, noTaxST: 0 }
    const product = { id, divisionid, name: defaultname, size: infos?.size, isAvailable: true, taxable, webprice }
    return { ...none, ...prices, ...product, customized: 0, free, modifiedOn: '2027-03-03T17:00:00.000Z', qty: 2 }
  })
  const customers = [0, 1, 2, 3].map((crow) => ({
    crow,
    subtotal: '600.00',
    items: items.slice(crow * 25, (crow + 1) * 25),
  }))
  return { branch: 'b', mode: 'Delivery', subtotal: 2400, deliveryFees: 4, customers } as Cart
}

/** The merchant's promotions several times over; none asks for a code. */
function thirtyPromotions(): typeof promotions {
  const sent = Object.values(promotions)
  const all = Array.from({ length: 30 }, (_, indexer) => {
    const { data, ...record } = sent[indexer % sent.length]!
    // Repeats of a record need ids of their own, or `Object.fromEntries` below would keep only the
    // last of each.
    const id = `${record.id}-${indexer}`
    const restrictions = { ...data.restrictions, promo_code: undefined }
    // The cart is a delivery, so each promotion is given that mode, and below it is made available
    // at all times.
    const modes = { Delivery: { enabled: '1' } } as const
    return {
      ...record,
      id,
      indexer,
      data: { ...data, id, restrictions, modes, availability: { mode: 'always' } },
    } as const
  })
  return Object.fromEntries(all.map((promo) => [promo.id, promo]))
}

const measures: Measure[] = [
  {
    name: 'A pass of 30 promotions over a cart of 100 lines, against a JSON round trip of that cart',
    most: 10,
    run() {
      const cart = fullCart()
      const site = siteOf({
        promos: thirtyPromotions(),
        categories: Object.fromEntries(categories.map((category) => [category.id, category])),
        products,
        now: new Date(),
        clock: (at) => nowAt(undefined, at),
      })
      // The same cart goes through every pass, so what one pass leaves on it is there for the
      // next.
      return ratio(
        () => applyPromotions(cart, site),
        () => JSON.parse(JSON.stringify(cart)),
      )
    },
  },
]
export default measures
