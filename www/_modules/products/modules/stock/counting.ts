import { forVisitor } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { request } from '../../../../core/request'
import { greyOut } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import type { Stock } from '../../protocol'
import { isSoldOut } from '../../status'
import { heldProduct } from '../../store'
import { uncounted } from '../../view'
import { stockFor } from './held'

// Asks what is left of products: until that is known, nobody can order them.

/** Milliseconds for which others wait for a count. A later one still joins its product. */
const patience = 1500
/** Milliseconds after which the request counts as one that gets no answer. */
const limit = 5000
/** The last request got none in time: until one does, nobody waits. */
let isSilent = false

/** Asks what is left of a product. The callback gets null where nobody counts, false where the count is unknown. */
export function get(id: string, cback?: (stock: Stock | false | null) => void): void {
  if (!products.stock.enabled()) return void cback?.(null)
  let isAnswered = false
  const goOn = (answer: Stock | false): void => {
    clearTimeout(timer)
    cback?.(answer)
    cback = undefined
  }
  const timer = setTimeout(
    () => {
      isSilent = true
      goOn(false)
    },
    isSilent ? 0 : patience,
  )
  const complain = forVisitor(() => console.error(`Cannot get qties for ${id}`))
  const complaint = setTimeout(complain, limit)
  request('products/getStock', { branch: vimo.datas.cart.branch ?? '', id }, (reply) => {
    if (isAnswered) return console.warn(`A second answer to the stock of ${id}`)
    isAnswered = true
    isSilent = false
    clearTimeout(complaint)
    const { units } = reply?.stock ?? {}
    const count = reply?.stock && stockFor(id, reply.stock)
    const product = heldProduct(id)
    const before = product?.stock?.units
    if (count && product) product.stock = count
    goOn(count ?? false)
    // The product may be on the page already.
    if (product && units !== undefined && count?.units !== before) products.stock.update({ datas: { id, units } })
  })
}

/** Asks what is left of a product that shows meanwhile. Nobody can order it before the count is there, or too late. */
export function expectCount(id: string): void {
  if (!heldProduct(id)?.stock) uncounted.add(id)
  products.stock.get(id, () => {
    if (!uncounted.delete(id)) return
    if (isSoldOut(id)) products.update.list(id)
    else greyOut($(`[id="Product${CSS.escape(id)}"] .addFromList`).removeClass('isUncounted'), false)
  })
}

const products: typeof vimo.modules.products = join(vimo.modules.products, { stock: { get } })
