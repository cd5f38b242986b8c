import { $, type Target } from '../../../../core/dom'
import { join } from '../../../../core/late'
import type { CartItem } from '../../../../core/records'
import { fadeOut } from '../../../../core/ui/motion'
import { vimo } from '../../../../core/vimo'
import { cart } from '../../cart'
import { names, within } from '../../names'
import { modeOf } from '../../rules/contents'
import { fileLine } from '../../rules/lines'
import { report } from '../../statistics'

/** A row of the cart: attributes of the pages come as texts. */
type Row = number | string

/** Refreshes the cart, then draws its people and their lines anew: also where nothing can be worked out yet. */
export function refresh(message?: string): void {
  const isWorkedOut = !!modeOf(vimo.datas.cart)
  const draw = (): void => {
    cart.side?.display({ force: true, isWorkedOut })
    if (location.hash === '#!/cart') cart.main?.[isWorkedOut ? 'redraw' : 'show']()
    if (message) vimo.log('I', message)
  }
  cart.update({}, draw)
  if (!isWorkedOut) draw()
}

/** Gives copies of lines to a customer, who adds them to his own, or to a new one. False when there is no such customer. */
function give(lines: CartItem[], to: Row): boolean {
  const record = vimo.datas.cart
  const copies = structuredClone(lines.filter(Boolean))
  const target = to === 'new' ? undefined : record.customers[Number(to)]
  if (to === 'new') record.customers.push({ crow: record.customers.length, items: copies })
  else if (!target) return false
  else if (target.items?.length)
    for (const copy of copies) {
      report('add', structuredClone(copy))
      fileLine(target.items, copy)
    }
  else {
    target.items = copies
    record.currentClient = Number(to)
  }
  return true
}

const customers = {
  /** Adds somebody who orders too, and who gets what is added next. */
  add(): void {
    const record = vimo.datas.cart
    cart.checkCurrentCustomerValue()
    record.currentClient = record.customers.push({ crow: record.customers.length, items: [] }) - 1
    vimo.modules.products.bindClientSelection?.(true)
    refresh(`New customer (value: "${record.currentClient}") has been added.`)
  },

  /** Copies what a customer has chosen to another one, or to a new one. */
  copy({ from, to }: { from: Row; to: Row }): void {
    const source = vimo.datas.cart.customers[Number(from)]
    if (!source || !give(source.items ?? [], to)) return
    refresh(to === 'new' ? `Duplicated client ${Number(from) + 1} to a new customer.` : undefined)
  },

  /** Removes a customer with all that he has chosen. The last one stays, with nothing. */
  removeClient(row: Row): void {
    const record = vimo.datas.cart
    if (record.customers.length === 1) record.customers[0]!.items = []
    else {
      record.customers.splice(Number(row), 1)
      // Those behind have moved up: it is the same person who gets what is added next.
      if (Number(row) < record.currentClient) record.currentClient--
    }
    refresh(`Removed customer value "${Number(row) + 1}".`)
  },
}

const items = {
  /** Copies a line to a customer, or to a new one. With a callback, that takes the place of the refresh. */
  copy({ crow, irow, to, cback }: { crow: Row; irow: Row; to: Row; cback?: () => void }): void {
    const line = vimo.datas.cart.customers[Number(crow)]?.items[Number(irow)]
    if (!line || !give([line], to)) return
    if (cback) cback()
    else refresh()
  },

  /** Removes the line in whose row the control stands. */
  remove(control: Target): void {
    const row = $(control as JQuery).closest(`[${names.itemRow}]`)
    const inCart = row.closest(`${within('content')} [${names.customer}]`)
    const block = inCart.length ? inCart : row.closest(`[${names.customer}]`)
    const [crow, irow] = [Number(block.attr(names.customer)), Number(row.attr(names.itemRow))]
    const lines = vimo.datas.cart.customers[crow]?.items ?? []
    const shown = row.attr(names.product) ?? row.attr(names.sideProduct)
    const line = lines[irow]
    // A row that is on its way out has no number any more: a second tap mustn't take its neighbour.
    if (!line || (shown && shown !== line.id)) return
    report('remove', line)
    lines.splice(irow, 1)
    for (const [place, item] of lines.entries()) if (item) item.irow = place
    for (const element of $(`${within('content')} [${names.customer}="${crow}"] [${names.itemRow}]`).toArray()) {
      const place = Number(element.getAttribute(names.itemRow))
      if (place > irow) renumber(element, place - 1)
      else if (place === irow) leave(element)
    }
    // The page of the cart keeps its other lines.
    cart.update({}, () => location.hash === '#!/cart' && cart.main.follow())
    if (location.hash === '#!/checkout') vimo.modules.checkout.load()
  },
}

/** A line moves up: the entries of its menu name its row too. */
function renumber(row: HTMLElement, place: number): void {
  for (const mark of [names.itemRow, 'data-irow', 'data-item'])
    for (const element of $(row).find(`[${mark}]`).addBack(`[${mark}]`).toArray())
      element.setAttribute(mark, String(place))
}

function leave(row: HTMLElement): void {
  row.removeAttribute(names.itemRow)
  // Whoever removes lines by the keyboard goes on at the next one.
  if (row.contains(document.activeElement)) {
    const next = row.nextElementSibling ?? row.previousElementSibling ?? row.closest(`[${names.customer}]`)
    next?.querySelector<HTMLElement>(`.menuButton, ${within('remove')}`)?.focus({ preventScroll: true })
  }
  void fadeOut(row).then(() => row.remove())
}

const people = { customers, items }
join(cart, people)

export type People = typeof people
