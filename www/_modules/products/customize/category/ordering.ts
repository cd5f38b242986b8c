import { $ } from '../../../../core/dom'
import type { CartItem } from '../../../../core/records'
import { type Flag, isOn } from '../../../../core/rules/flags'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { products } from '../../view'
import '../../../categories/summaryTemplate'
import { productAt } from '../../status'
import { whenCome } from '../../waiting'
import { add, putAt } from '../form/controls'

// What a merchant's own page of a grouped category may hold: add buttons beside the choice, and a summary of the item.

const panel = '#itemSummary'
const patience = 10_000

/** An add button of the merchant's template puts the chosen product into the cart, as a line of its own. */
export function bindOwnButtons(wrapper: JQuery): void {
  const buttons = wrapper.find('.addFromModal').not(`${panel} *`)
  buttons.on('click', () => {
    const id = wrapper.find('.customizeModalWrapper').attr('data-id')
    if (!id) return
    const { cart } = vimo.modules
    cart.checkCurrentCustomerValue()
    const crow = vimo.datas.cart.currentClient
    products.addToCart.build.item({ id, customized: true, cback: (item) => _addCback(item, crow) })
  })
}

function _addCback(item: CartItem, crow: number): void {
  // Other lines may have come or gone since the click.
  putAt(item, vimo.datas.cart.customers[crow]?.items.length ?? 0, crow)
  upscroll(item.id)
}

/** Goes to what goes with the product, as soon as it is there; else to the top. */
function upscroll(id: string): void {
  const product = productAt(id)
  const complements = product && products.customizeModal.mapProduct.upsellers.get(product)
  vimo.log('D', ['Complements of', id, complements])
  const items = (): JQuery => $('.productUpsellers .upseller')
  if (!complements && !items().length) return void vimo.scrollTop()
  until(
    () => items().length,
    { every: 100, route: location.hash, limit: patience },
    () => vimo.scrollTo('.productUpsellers', 300),
  )
}

/** The foot of the summary: how many, and the add button, which puts an item in place of the one that it edits. */
export function bindSummary(wrapper: JQuery): void {
  const quantity = $(`${panel} [name="product.qty"]`)
  quantity.off('change.summary').on('change.summary', () => {
    const field = wrapper.find('.customizeModalWrapper [name="product.qty"]')
    field.val(String(quantity.val())).trigger('change')
  })
  const button = $(`${panel} .addFromModal`)
  button.off('click.summary').on('click.summary', () => add(button, $('#productsPage')))
}

/** Says in the summary what the chosen product is and what belongs to it, without what the customer has left out. */
export function showSummary(wrapper: JQuery, id: string, left?: CartItem['itemSummary']): void {
  const summary = $(panel)
  if (!summary.length) return
  summary.find('.included, .customized').empty()
  // Its form begins anew too.
  summary.find('[name="product.qty"]').val(1)
  summary.find('.description').attr('vimo-lang', `vimo.datas.products.${id}.locales.%LANG%.description`)
  summary.find('.itemPrice .base').attr('vimo-lang-price', String(products.getProductPrice(id)))
  summary.find('#btnAjout').attr('data-productid', id)
  vimo.functions.language.parseLocales(summary)
  const { enabled, items = [] } = productAt(id)?.itemSummary ?? {}
  const ids = items.map((item) => item.id)
  if (!isOn(enabled) || !ids.length) return
  const isShown = (): boolean => wrapper.find('.customizeModalWrapper').attr('data-id') === id
  whenCome(ids, () => {
    if (!isShown()) return
    listParts(summary.find('.included'), ids)
    const isLeft = (_: number, { dataset }: HTMLElement): boolean => !!left && left.excluded.includes(dataset.id!)
    summary.find('.included .summary-item').filter(isLeft).trigger('click')
  })
}

function listParts(place: JQuery, ids: string[]): void {
  const row = (id: string): string => {
    const view = { ...productAt(id), name: productAt(id)?.defaultname, price: 0, side: 'circle' }
    return render('summaryRow', () => template.categories.page.itemSummary.row(), view, products._tpls)
  }
  vimo.layout.outContent(
    place,
    ids
      .filter((id) => productAt(id))
      .map(row)
      .join(''),
  )
  place.find('.summary-item').on('click', ({ currentTarget }) => {
    const isIn = currentTarget.dataset.checked !== 'true'
    currentTarget.dataset.checked = String(isIn)
    $(currentTarget)
      .find('[data-action="remove"]')
      .toggleClass('fa-check-square-o', isIn)
      .toggleClass('fa-square-o', !isIn)
  })
}

declare module '../../../../core/records' {
  interface ProductRecord {
    /** Products that belong to it, which the customer may leave out. */
    itemSummary?: { enabled?: Flag; items?: { id: string }[] }
  }
}
