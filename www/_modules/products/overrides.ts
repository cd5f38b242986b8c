import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { vimo } from '../../core/vimo'

/** So many requests are under way at the same time. */
const lanes = 4

/** Fetches the branch's own prices of products, of all that the client has unless some are named, behind an overlay. */
function getAllPricesOverride(ids: string[] = Object.keys(vimo.datas.products), cback: () => void = () => {}): void {
  if (!ids.length) return cback()
  const { loadingOverlay } = vimo.layout
  const { single } = vimo.modules.products
  const count = (done: number): string => `${done}/${ids.length}`
  const text = `${textOf('products.prices.loading')} <span class="count">${count(1)}</span>${textOf('products.prices.wait')}`
  const message = loadingOverlay.show(text)
  const waiting = [...ids]
  let done = 0
  const next = (): void => {
    const id = waiting.shift()
    if (id) single.priceAndStatusOverride.get(id, settle)
  }
  const settle = (): void => {
    done++
    if (done < ids.length) {
      $(`#loadingOverlay [data-msg-id="${message}"] .count`).text(count(done + 1))
      return next()
    }
    loadingOverlay.hide(message, 'slow')
    cback()
  }
  for (const _ of ids.slice(0, lanes)) next()
}

join(vimo.modules.products, { getAllPricesOverride })

declare module '../../core/vimo' {
  interface ProductsModules {
    getAllPricesOverride: typeof getAllPricesOverride
  }
}
