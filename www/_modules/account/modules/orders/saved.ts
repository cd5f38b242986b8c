/*
 * Keeps the page of orders that have a name, and takes such a name away again. The list is worked
 * out afresh from the server's favourites and the orders known here whenever it is needed, so a
 * change to those records shows at the next redraw. A removal goes from the button through a
 * dialog to removeAction, which tells the server, changes the records and the cart, and draws the
 * page anew.
 */
import { $ } from '../../../../core/dom'
import { asTyped } from '../../../../core/functions/strings'
import { textOf } from '../../../../core/markup'
import { dialog } from '../../../../core/page/dialog'
import { screen } from '../../../../core/page/screen'
import { request } from '../../../../core/request'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import type { OrderRecord } from '../../../checkout/protocol'
import { newestFirst } from './fcts'
import { knownOrders } from './known'
import { hasCome, renew } from './records'
import './savedTemplate'
import { bindViews, rowsOf } from './view'

/** The orders with a name: those of the server's list, and those that the customer has named since. */
function savedOrders(): Record<string, OrderRecord> {
  const { userFavs } = vimo.datas
  // Known orders come last and so win over the server's list: a name given since appears, and an
  // order whose name is empty there drops out even if the list still has one.
  const all = { ...(typeof userFavs === 'object' ? userFavs : {}), ...knownOrders() }
  return Object.fromEntries(Object.entries(all).filter(([, order]) => order.orderName))
}

/**
 * Also finds orders whose branch is gone, which the page leaves out.
 */
export const savedOrder = (id: string): OrderRecord | undefined => savedOrders()[id]

function shown(): OrderRecord[] {
  const { branchs } = vimo.datas
  return newestFirst(Object.values(savedOrders()).filter(({ id, branchid }) => id && branchid && branchs[branchid]))
}

export const page = screen({
  title: () => textOf('account.savedOrders.title'),
  elsewhere: () => !isFilled(vimo.datas.user) && '#!/signin',
  isReady() {
    // The method runs only after page is set, so it can hand over page.redraw.
    renew('saved orders', page.redraw)
    return hasCome('saved orders') && isFilled(vimo.datas.branchs)
  },
  markup() {
    // Empty parts leave no stray comma: number 12 and a city without a street give "12, city".
    const orders = rowsOf(shown()).map(({ address_infos: at, ...row }) => ({
      ...row,
      address: at && asTyped([at.stnumber, at.street, at.city].filter(Boolean).join(', ')),
    }))
    // The table's head needs a flag of its own, since a section over orders would repeat it for
    // each row.
    return render('savedOrders', () => template.account.savedOrders.show(), { orders, hasOrders: orders.length > 0 })
  },
  bind(element) {
    bindViews(element)
    const { orders } = vimo.modules.account
    // A button outside a row gives an empty id, for which removeSavedOrders opens nothing.
    const idOf = (button: HTMLElement): string => $(button).closest<HTMLElement>('[data-id]')[0]?.dataset.id ?? ''
    element
      .on('click', '.reorderAddChange', ({ currentTarget }) => {
        const id = idOf(currentTarget)
        vimo.log('I', ['Repeating a previous order.', savedOrder(id)])
        // With true, the order is sought among the saved ones first, and the cart is marked as a
        // favourite.
        void orders.reorderAddChange(id, true)
      })
      .on('click', '.removeSavedOrder', ({ currentTarget }) => orders.removeSavedOrders(idOf(currentTarget)))
  },
})

const openRemoval = dialog({
  markup: (id: string) => render('removeFaveModal', () => template.checkout.removeFaveModal(), { id }),
  bind(element, id) {
    element.on('click', '.confirmRemoval', () => {
      element.modal('hide')
      vimo.modules.account.orders.removeAction(id)
    })
  },
})

/** Asks before an order loses its name: the one that the cart repeats, unless another is given. */
export function removeSavedOrders(id: string | undefined = vimo.datas.cart.oldID): void {
  if (id) openRemoval(id)
}

/** Takes the name from an order. */
export function removeAction(id: string): void {
  const { cart, userFavs } = vimo.datas
  // The answer isn't awaited; the records here change at once.
  request('orders/clearOrderName', { id })
  // An order can be in both places, and a name left in the one that wins would keep it on the
  // page.
  for (const orders of [typeof userFavs === 'object' ? userFavs : undefined, knownOrders()])
    if (orders && Object.hasOwn(orders, id)) orders[id]!.orderName = ''
  for (const mark of ['oldID', 'orderName', 'fav'] as const) delete cart[mark]
  vimo.modules.cart.save()
  page.redraw()
}
