import { $ } from '../../../../core/dom'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { names, within } from '../../names'
import { refresh } from '../update/people'
import { inPage, onClick } from './page'

/** The rows that an entry of a menu speaks of, and the customer that it names: a row, or "new". */
interface Choice {
  crow: number
  irow: number
  to: string
  entry: HTMLElement
}

/** Does something with the customer that is chosen from a list. Those that can't be chosen, and lines between, do nothing. */
function onChoice(list: string, act: (choice: Choice) => void): void {
  onClick(inPage(`.${list} > li`), (entry) => {
    const { crow, ccrow: to, item } = entry.dataset
    if (to !== undefined && !entry.classList.contains('disabled'))
      act({ crow: Number(crow), irow: Number(item), to, entry })
  })
}

/** Gives a line to another customer, or to a new one. */
function move({ crow, irow, to, entry }: Choice): void {
  const { cart } = vimo.modules
  const row = $(entry).closest(`[${names.customer}]`).find(`[${names.itemRow}="${irow}"]`)
  const text = to === 'new' ? 'Moved an item to a new customer.' : 'Moved an item to another existing new customer.'
  cart.items.copy({
    crow,
    irow,
    to,
    cback() {
      cart.items.remove(row.find('.product_remove_link'))
      refresh(text)
    },
  })
}

/** Puts the order of a customer to that of another one, and takes whoever has nothing then out of the cart. */
function merge(crow: number, to: number): void {
  const { cart } = vimo.datas
  const { customers, items } = vimo.modules.cart
  const [source, target] = [cart.customers[crow], cart.customers[to]]
  if (!source || !target) return
  const current = cart.customers[cart.currentClient]
  const both = source.items.length > 0 && target.items.length > 0
  const leaving = source.items.length && !both ? to : crow
  if (both) for (const irow of [...source.items.keys()]) items.copy({ crow, irow, to, cback: () => {} })
  const [gone, staying] = leaving === crow ? [source, target] : [target, source]
  customers.removeClient(leaving)
  // Rows move up: it is the same person who gets what is added next.
  cart.currentClient = cart.customers.indexOf(current && current !== gone ? current : staying)
  if (both) vimo.log('I', `Customer ${crow} merged into customer ${to}.`)
}

/** How a line of the cart is changed: in its dialog, among the products of its category, or not at all. */
export function editing(): 'dialog' | 'page' | undefined {
  const { design, menu } = vimo.datas.options
  if (!isOn(menu?.productsPage?.enabled)) return 'dialog'
  return design?.navigation?.submenu === 'page' ? 'page' : undefined
}

function edit(entry: HTMLElement): void {
  const [crow, irow] = [Number(entry.dataset.crow), Number(entry.dataset.irow)]
  if (entry.classList.contains('disabled')) return
  const way = editing()
  if (way === 'dialog') vimo.modules.products.customizeModal.changeCust(crow, irow)
  else if (way === 'page') vimo.modules.products.wrapped.edit(crow, irow)
}

/** The menus of the customers and of their items: copy, move, merge, remove, and change. */
export function cmmr(): void {
  const { customers, items } = vimo.modules.cart
  onClick(inPage('.fullCart_removeClient'), ({ dataset }) => customers.removeClient(Number(dataset.crow)))
  onClick(inPage('.product_remove_link'), (link) => items.remove(link))
  onClick(inPage('.productEditLink'), edit)
  onChoice('copyAClient', ({ crow, to }) => customers.copy({ from: crow, to }))
  onChoice('copyAnItem', ({ crow, irow, to }) => items.copy({ crow, irow, to }))
  onChoice('moveAnItem', move)
  onChoice('mergeClients', ({ crow, to }) => merge(crow, Number(to)))
  // The title of a list opens it, and keeps the menu.
  inPage(`${within('customerPanel')} .dropdown-submenu > a`)
    .off('click.cart')
    .on('click.cart', (event) => {
      event.preventDefault()
      event.stopPropagation()
      $(event.currentTarget).parent().toggleClass('open').siblings().removeClass('open')
    })
}
