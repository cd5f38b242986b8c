/*
 * Walks the promotion's items in row order and writes item, customer and cart entries with a
 * discount of 0, which the writers accept for this type alone.
 */
import type { PromoDispatch, PromoSite } from '../protocol'
import { giverOf } from './apply'
import { idTest, isSizeAllowed, rowsOf, validIds } from './items'

/** A free product goes with the first item that earns one, or with each. */
export function freeWith({ promo, order }: PromoDispatch, site: PromoSite): void {
  const { data, infos } = promo
  const { products, productid, product, productname } = data.options ?? {}
  const linked = { linkedProduct: productid, linkedProductPOSID: product, linkedProductPOSName: productname }
  const give = giverOf(promo, order, 'freeWith', site)
  // Where none of the named ids is on the menu, the size alone decides.
  const isNamed = validIds(data, site).length ? idTest(data, site) : () => true
  const earns = rowsOf(infos)
    .flatMap(([, items]) => items)
    .filter((item) => isSizeAllowed(data, item.size) && isNamed(item))
  let isUsed = false
  for (const item of earns) {
    // An item that another promotion holds is passed over, so the next one can earn the product.
    if (!give.item(item, 0, { ...linked, products })) continue
    give.client(item.crow ?? 0, 0, linked)
    isUsed = true
    if (data.restrictions?.onetimeperorder !== 'false') break
  }
  if (isUsed) give.cart(0)
}
