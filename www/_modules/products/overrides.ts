import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import { doubtProducts } from './status'

/** How many requests for prices are under way at the same time. */
const lanes = 4
/** The page isn't covered for more milliseconds than these. A price that comes later shows all the same. */
const patience = 10_000

/**
 * Fetches the branch's own prices of products behind an overlay: of some, or of all that the client has, which are wanted
 * when the customer has chosen another branch.
 */
function getAllPricesOverride(named?: string[], cback: () => void = () => {}): void {
  const ids = named ?? Object.keys(vimo.datas.products)
  if (!ids.length) return cback()
  // What the former branch had left of them says nothing of this one.
  if (!named && isOn(vimo.datas.options.stocks?.enabled)) doubtProducts()
  const { loadingOverlay } = vimo.layout
  const { single } = vimo.modules.products
  const waiting = [...ids]
  const total = ids.length
  const count = (done: number): string => `${done}/${total}`
  const text = `${textOf('products.prices.loading')} <span class="count">${count(1)}</span>${textOf('products.prices.wait')}`
  const message = loadingOverlay.show(text)
  let done = 0
  const next = (): void => {
    const id = waiting.shift()
    if (id) single.priceAndStatusOverride.get(id, settle)
  }
  const settle = (): void => {
    done++
    if (done === total) return uncover()
    $(`#loadingOverlay [data-msg-id="${message}"] .count`).text(count(done + 1))
    next()
  }
  let isCovered = true
  const uncover = (): void => {
    clearTimeout(timer)
    if (!isCovered) return
    isCovered = false
    loadingOverlay.hide(message, 'slow')
    cback()
  }
  const timer = setTimeout(uncover, patience)
  for (const _ of ids.slice(0, lanes)) next()
}

join(vimo.modules.products, { getAllPricesOverride })

declare module '../../core/vimo' {
  interface ProductsModules {
    getAllPricesOverride: typeof getAllPricesOverride
  }
}
