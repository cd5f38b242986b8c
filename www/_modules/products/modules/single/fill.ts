import { $ } from '../../../../core/dom'
import { isLate } from '../../../../core/late'
import type { ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { toFixed } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { customisation } from '../../marks'
import { keep } from '../../store'
import { fillRow, markChoices, receiveRow } from './rows'

/** The attributes in which elements carry the id of the product that they show. */
const carriers = ['data-id', 'data-value', 'value', 'data-promo-item']
/**
 * Everything on the page that shows a product. A form may wait for hundreds of them, and the browser finds what has one
 * attribute many times as fast as what has one of several.
 */
const showing = (id: string): JQuery =>
  carriers.reduce((found, name) => found.add(`[${name}="${CSS.escape(id)}"]`), $<HTMLElement>([]))
const waiting = '[data-rendered="false"]'

const parse = (elements: JQuery): void => {
  for (const element of elements.toArray()) vimo.functions.language.parseLocales(element)
}

/** The size behind a name, as the locale engine takes it. */
function sizeText({ infos }: ProductRecord): string {
  if (!infos?.size) return ''
  return ` ({*locale:products.sizes.${infos.size}${isOn(infos.sizeFeminine) ? '.feminin' : ''}*}) `
}

/** Takes a product that can't be had out of what there is to choose. The cart's own rows stay to be seen. */
export function fail(id: string, elements: JQuery = showing(id)): void {
  for (const row of elements.filter('tr').toArray()) {
    if (!row.closest(customisation)) continue
    row.dataset.rendered = 'failed'
    receiveRow(row, false)
  }
}

/** Takes a product that is known to be none, or not to be had, out of what belongs to other ones. */
export function withdraw(id: string, elements: JQuery = showing(id)): void {
  const options = elements.filter('.inclusionSelection option, .halfnhalfSelection option')
  if (!options.length) return
  options.remove()
  for (const button of elements.filter('a.inclusionShowAsButtons').toArray()) {
    const group = $(button).closest('.InclusionGroupItems')
    const isChosen = button.classList.contains('active')
    $(button.closest('.selectButton') ?? button).remove()
    // With buttons there is always a choice.
    if (isChosen) group.find('.inclusionShowAsButtons').first().trigger('click')
  }
  vimo.modules.products.customizeModal.blockAdd?.init()
}

interface Surroundings {
  /** The other product that is on display, and where its parts are chosen. */
  main?: ProductRecord
  container?: JQuery
  /** The client has had the product for some time: what shows it is right. */
  isKnown?: boolean
}

/** Brings everything on the page that waits for a product up to date. */
export function fillPage(item: ProductRecord, { main, container, isKnown }: Surroundings): void {
  const { id } = item
  const { products } = vimo.modules
  const { customizeModal } = products
  const record = vimo.datas.products[id] === item ? item : keep(item)
  const elements = showing(id)
  const isAvailable = products._fcts.isAvailable(id)
  if (!isKnown) products.update.list(id)
  if (!products.checkAvailability(id, true) || !isAvailable) {
    fail(id, elements)
    withdraw(id, elements)
    elements.filter('option, .productBuilderItem').remove()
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
    for (const row of rows.toArray()) fillRow(row, record, view)
  }

  const size = sizeText(record)
  const units = products.stock.enabled() ? (view.outOfStock ? 0 : (record.stock?.units ?? null)) : null
  const choice = { id, size, units, isOut: view.outOfStock }
  const choices = elements.filter(waiting)
  fillButtons(choices.filter('a.inclusionShowAsButtons'), choice)
  fillOptions(choices.filter('.inclusionSelection option'), choice)
  if (main) fillHalves(choices.filter('.halfnhalfSelection option'), { record, main, size })
  parse(elements.filter('[data-promo-item]'))
}

interface Choice {
  id: string
  size: string
  /** What is left of it; null where nobody counts. */
  units: number | null
  isOut: boolean
}

/** Inclusions that show as buttons. */
function fillButtons(buttons: JQuery, { size, units, isOut }: Choice): void {
  if (!buttons.length) return
  buttons.removeAttr('disabled').attr({ 'data-rendered': 'true', 'vimo-inStock': units })
  buttons.find('.btnLabel').attr('vimo-lang-append', size ? ` ${size}` : null)
  markChoices(buttons, units, isOut)
  for (const button of buttons.toArray())
    if (!$(button).closest('.InclusionGroupItems').find(`.inclusionShowAsButtons${waiting}`).length) complete(button)
  vimo.modules.products.customizeModal.blockAdd?.init()
  // Another group may offer the same product.
  buttons.filter('.active').trigger('click')
}

/** Inclusions that show as a list. */
function fillOptions(options: JQuery, { id, size, units, isOut }: Choice): void {
  if (!options.length) return
  options.empty().attr({
    'data-rendered': 'true',
    'vimo-lang': `vimo.datas.products.${id}.locales.%LANG%.name`,
    'vimo-lang-append': size ? ` ${size}` : null,
  })
  markChoices(options, units, isOut)
  for (const option of options.toArray())
    if (!$(option).closest('.inclusionSelection').find(`option${waiting}`).length) complete(option)
  vimo.modules.products.customizeModal.blockAdd?.init()
}

const complete = (choice: HTMLElement): void =>
  void $(choice).closest('.extraInclusionsArea').attr('data-rendered', 'true')

interface Halves {
  record: ProductRecord
  main: ProductRecord
  size: string
}

/** Products whose half can be had beside a half of the one on display: the dearer one decides on the price. */
function fillHalves(options: JQuery, { record, main, size }: Halves): void {
  const { id } = record
  if (!options.length) return
  const priceOf = (one: string): number => Number(vimo.modules.products.getProductPrice(one)) || 0
  const more = priceOf(id) - priceOf(main.id)
  const price = more > 0 ? `(+${toFixed(more, 2)}$)` : ''
  parse(
    options.attr({
      'data-rendered': 'true',
      'vimo-lang': `vimo.datas.products.${id}.locales.%LANG%.name`,
      'vimo-lang-append': `${size}${price}` || null,
    }),
  )
}
