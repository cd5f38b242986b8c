import { vimo } from '../vimo'

type PushAction = (datas: unknown) => void

/** Opens a page; with `needsId` only when the message names a record, by its bare id or as `{ id }`. */
function page(path: string, needsId = false): PushAction {
  return (datas) => {
    const id = String((datas as { id?: unknown } | undefined)?.id ?? datas ?? '')
    const named = /^[\w-]+$/.test(id)
    if (needsId && !named) return
    const hash = `#!/${path}${needsId ? `/${id}` : ''}`
    vimo.log('L', `push message, goto ${hash}`)
    location.hash = hash
  }
}

/**
 * What a tapped push message may do, by the name that it bears. Whoever sends push messages chooses from this table
 * and reaches nothing else of the client.
 */
export const pushActions: ReadonlyMap<string, PushAction> = new Map([
  ['modules.home.show', page('home')],
  ['modules.categories.page', page('categories')],
  ['modules.products.load', page('category', true)],
  ['modules.products.productPage.load', page('product', true)],
  ['modules.cart.main.show', page('cart')],
  ['modules.account.load', page('account')],
  ['modules.account.orders.list.init', page('account/orderHistory')],
  ['modules.account.orders.show', page('account/order', true)],
])
