import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { vimo } from '../../core/vimo'

/** How many requests for prices are under way at the same time. */
const lanes = 4
/** The page isn't covered for more milliseconds than these. A price that comes later shows all the same. */
const patience = 10_000

/** Fetches the branch's own prices of products, of all that the client has unless some are named, behind an overlay. */
function getAllPricesOverride(ids: string[] = Object.keys(vimo.datas.products), cback: () => void = () => {}): void {
  if (!ids.length) return cback()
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
