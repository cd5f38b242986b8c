import { $ } from '../../../../core/dom'
import type { CartItem } from '../../../../core/records'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { freeProducts } from '../../../promos/offers'
import type { PromoRecord } from '../../../promos/protocol'
import { savingOf } from '../../../promos/rules/apply'
import { byId, names, within } from '../../names'
import type { ItemView } from '../../rules/display'
import { rowsIn } from './amounts'
import './badgesTemplate'
import { showAmount } from './money'

/** The promotion that has claimed an item, as the server describes it. */
function promoOf({ promo }: Pick<CartItem, 'promo'>): PromoRecord | undefined {
  const record = vimo.modules.promos._datas.promos[vimo.cfg.site.id]?.[promo?.id ?? '']
  return record?.data && record
}

/** The free product that was chosen for an item, as long as its promotion offers it and there is some left. */
function selectionOf({ freeWithSelection }: CartItem, promo: PromoRecord): string | undefined {
  const isOffered = freeProducts(promo).some(({ productid }) => String(productid) === freeWithSelection)
  return isOffered ? freeWithSelection : undefined
}

/** Path of a text of a promotion, in the customer's language. */
const pathOf = (id: string, text: 'name' | 'description'): string =>
  `vimo.modules.promos._datas.promos.${vimo.cfg.site.id}.${id}.data.locales.%LANG%.${text}`

const badgesIn = (row: JQuery): JQuery => row.find(`div[data-type="${names.itemPromo}"]`)

/** Takes the promotion out of a row. */
function removeBadge(row: JQuery): void {
  const badges = badgesIn(row)
  if (!badges.length) return
  $('.promoPopover').remove()
  badges.remove()
}

/** What the badge of each row says. */
const said = new WeakMap<Element, string>()

/**
 * Writes below the name of an item which promotion it has, and below its price what that saves. True when it was drawn
 * anew: one that says the same stays, with what the customer has opened at it.
 */
function showBadge(row: JQuery, item: CartItem, promo: PromoRecord, isOpen: boolean): boolean {
  const { id, name, data } = promo
  const isFree = data.type === 'freeWith'
  const selection = isFree && selectionOf(item, promo)
  const linked = isFree && !selection && !vimo.isUUID(item.promo?.linkedProduct) && item.promo?.linkedProduct
  // Where one product is offered there is nothing to change.
  const isChoice = isOpen && (data.options?.products?.length ?? 0) > 1
  const view = { id, name, path: pathOf(id, 'name'), selection, linked, isOpen, isChoice }
  const text = render('cartItemPromo', () => template.cart.itemPromo(), view)
  const isNew = !badgesIn(row).length || said.get(row[0]!) !== text
  if (isNew) {
    removeBadge(row)
    for (const place of row.find(within('name')).toArray()) vimo.layout.outContent(place, text, true)
    if (!isFree)
      $('<div>')
        .addClass(names.reduced)
        .attr('data-type', names.itemPromo)
        .appendTo(row.find(within('price')))
    if (row[0]) said.set(row[0], text)
  }
  // The pages show copies of the lines, which don't know what is saved.
  const line = vimo.datas.cart.customers[item.crow ?? 0]?.items[item.irow ?? 0]
  const saving = savingOf(line?.promo?.id === id ? line : item)
  if (!isFree) showAmount(badgesIn(row.find(within('price'))), saving, '-')
  return isNew
}

/** Asks for the free product of an item that is still to be chosen; false when there is none. */
function asksChoice(item: CartItem, promo: PromoRecord, then: () => void): boolean {
  if (promo.data.type !== 'freeWith' || !promo.data.options?.products?.length || selectionOf(item, promo)) return false
  const line = vimo.datas.cart.customers[item.crow ?? 0]?.items[item.irow ?? 0]
  if (!line) return true
  delete line.freeWithSelection
  vimo.modules.products.addToCart.updateCart.askFreeProduct(line, (id) => {
    item.freeWithSelection = id
    then()
  })
  return true
}

/** Shows the promotion of an item on the cart page. A free product that is still to be chosen is asked for. */
export function mainPromo(shown: CartItem | ItemView): void {
  const item = shown as CartItem
  const promo = promoOf(item)
  const { crow = 0, irow = 0 } = item
  const rowOf = (): JQuery => $(`${byId('fullCart')} [${names.customer}="${crow}"] [${names.itemRow}="${irow}"]`)
  if (!promo) return removeBadge(rowOf())
  const draw = (): void => {
    const row = rowOf()
    if (showBadge(row, item, promo, true)) explain(row, promo.id)
  }
  if (asksChoice(item, promo, draw)) removeBadge(rowOf())
  else draw()
}

/** A tap on a promotion tells what it is about; one on the free product changes the choice. */
function explain(row: JQuery, id: string): void {
  const name = row.find(`[data-promoid="${id}"]`)
  name
    .popover({
      html: true,
      sanitize: false,
      placement: 'bottom',
      template: render('cartPromoPopover', () => template.cart.promoPopover(), { id }),
      title: () => name.html(),
      content: () => `<div vimo-lang="${pathOf(id, 'description')}"></div>`,
    })
    .on('inserted.bs.popover', () => vimo.functions.language.parseLocales('.promoPopover'))
  row.find(`a[data-promo="${id}"]`).on('click', (event) => {
    event.preventDefault()
    vimo.modules.promos.freeWith.selectModal?.edit(event.currentTarget)
  })
}

/** Shows the promotion of an item on the checkout page. Not every way there leads past the cart, which asks for choices. */
export function markCheckout(shown: ItemView, row: JQuery): void {
  const item = shown as unknown as CartItem
  const promo = promoOf(item)
  if (!promo) return removeBadge(row)
  // The lines may be drawn anew while somebody chooses.
  const again = (): void => markCheckout(shown, rowsIn(byId('checkoutPage'))(item.crow, item.irow))
  if (asksChoice(item, promo, again)) removeBadge(row)
  else showBadge(row, item, promo, false)
}

/** Names the promotion that a line was ordered with, and the free product that came with it. It may have ended since. */
export function markOrdered({ promo, freeWithSelection }: CartItem, row: JQuery): void {
  if (!promo?.id) return
  const { id, name, linkedProduct, type } = promo
  const selection = type === 'freeWith' && freeWithSelection
  const linked = !selection && !vimo.isUUID(linkedProduct) && linkedProduct
  const view = { id, name, path: pathOf(id, 'name'), selection, linked }
  const text = render('cartItemPromo', () => template.cart.itemPromo(), view)
  for (const place of row.find(within('name')).toArray()) vimo.layout.outContent(place, text, true)
}
