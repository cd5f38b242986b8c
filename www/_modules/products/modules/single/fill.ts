import { isLate } from '../../../../core/late'
import type { ProductRecord } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { takeOut } from '../../availability'
import { keep } from '../../store'
import { products } from '../../view'
import { follow, inForms, showing, withdraw } from './inForms'
import { judgeForms, renewForms } from './openForms'

export const waiting = '[data-rendered="false"]'

export const parse = (elements: JQuery): void => {
  for (const element of elements.toArray()) vimo.functions.language.parseLocales(element)
}

/** Says where a product is waited for that it hasn't come. It may still do so. */
export const miss = (id: string): void => inForms.miss?.(showing(id).filter(waiting))

interface Surroundings {
  /** Where the customer puts a product together. */
  container?: JQuery
  /** The client has had the product for some time: what shows it is right. */
  isKnown?: boolean
}

/** Brings everything on the page that waits for a product up to date. */
export function fillPage(item: ProductRecord, { container, isKnown }: Surroundings): void {
  const { id } = item
  const { customizeModal } = products
  const record = vimo.datas.products[id] === item ? item : keep(item)
  const elements = showing(id)
  const isAvailable = products._fcts.isAvailable(id)
  if (!isKnown) {
    products.update.list(id)
    if (!isLate(products.wrapped)) products.wrapped.renew(id)
    // A suggestion shows what its product costs by now, and stays away while that can't be had.
    elements.filter('.upseller').attr('data-rendered', 'false')
  }
  if (!products.checkAvailability(id, true) || !isAvailable) {
    withdraw(id, elements)
    judgeForms(id)
    takeOut(elements.filter('option'))
    elements.filter('.productBuilderItem').remove()
    return
  }
  const { upsellers } = customizeModal.mapProduct
  // Tiles come with the form.
  if (!isLate(upsellers.render)) upsellers.render(id)

  const view = products._format(id)
  if (!view) return
  const marked = elements.filter('[data-id]')
  if (marked.length) {
    marked.filter('.FullCartProducts .ItemContainer').find('.product_edit .productEditLink').removeClass('disabled')
    products.loadImages(marked)
    const rows = marked.filter('tr').filter((_, row) => !!row.closest('.ExtraGroupItems'))
    if (rows.length && container) customizeModal.banner?.promos(id, container)
    for (const row of rows.toArray()) inForms.fillRow?.(row, record, view)
  }

  inForms.fillChoices?.(elements, { record, view })
  follow(id)
  parse(elements.filter('[data-promo-item]'))
  if (!isKnown) renewForms(marked.filter('#customizeProductModal, .customizeModalWrapper, .productPage'), view)
}
