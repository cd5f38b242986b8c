/*
 * Keeps two displays in step with the rows of extras: the entries of a written summary and a stack
 * of pictures. Each `_event` starts from an element inside a row, finds what already stands for
 * that extra, and hands it to `follow`, which reads the state from the attributes of the row and
 * decides between adding, updating and removing. The row has to be marked before, since nothing
 * else tells whether the extra is chosen, doubled or on one half.
 */
import { $ } from '../../../../core/dom'
import { isOn } from '../../../../core/rules/flags'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import type { Side } from '../../../cart/protocol'
import { products } from '../../view'
import '../../../categories/summaryTemplate'
import { currentMenu } from '../../../categories/view'
import { productAt } from '../../status'
import { categoryAt } from '../../view'
import { isChosen, partPriceOf, sideOf } from './rows'

// Where a merchant's page has a place for it: a list of the extras that are chosen, and their pictures, one over the other.

/** An entry of the list, or a picture; an extra that is doubled has two. */
interface Shown {
  id: string
  half: Side
  /** Index of the group of extras. */
  group: string
  /**
   * Missing on the first of the two, so that one is there for a plain extra as well as for a
   * doubled one.
   */
  modifier?: 'double'
}

/**
 * What `follow` needs to know of a display. The elements have to be narrowed down to one extra
 * beforehand, as `follow` tells them apart by their modifier only.
 */
interface Keeper {
  elements: JQuery
  add(shown: Shown): void
  update(element: JQuery, shown: Shown): void
  remove(element: JQuery): void
}

/** Brings what stands for an extra in line with its row. */
function follow(row: JQuery, { elements, add, update, remove }: Keeper): void {
  const isDouble = row.attr('data-selected-modifier') === 'double'
  const shown = { id: row.attr('data-id') ?? '', half: sideOf(row), group: row.attr('data-group') ?? '' }
  // The plain one and the doubled one are settled separately. A chosen extra that gets doubled has
  // its first element updated and a second one added; once it is single again, only the second is
  // removed.
  for (const modifier of ['', 'double'] as const) {
    const element = elements.filter((_, { dataset }) => (dataset.modifier ?? '') === modifier)
    if (!isChosen(row[0]!) || (modifier && !isDouble)) remove(element)
    else if (element.length) update(element, shown)
    else add({ ...shown, ...(modifier && { modifier }) })
  }
}

const isOf =
  (id: string | undefined) =>
  (_: number, { dataset }: HTMLElement): boolean =>
    dataset.id === id

interface Entry extends Shown {
  /** Index of the inclusion for which the extra is chosen. */
  inclusion?: string
  mandatory?: boolean
  /** Icon. */
  side?: string
}

export const summary = {
  /** The icons of the sides. */
  _halves: { first: 'adjust fa-rotate-180', both: 'circle', second: 'adjust' } satisfies Record<Side, string>,

  extras: {
    _event(element: JQuery): void {
      // Pages without a place for the summary stop here, before anything is looked up.
      if (!$('#itemSummary').length) return
      const row = element.closest('tr')
      const { _halves, extras } = products.customizeModal.summary
      // Undefined for an extra of the product itself, which `sectionOf` then takes to the base
      // item.
      const inclusion = row.closest('.itemInclusionsGroup').attr('data-group')
      const mandatory = row.closest('.ExtraGroupItems').attr('data-type') === 'mandatory'
      const entryOf = (shown: Shown): Entry => ({ ...shown, inclusion, mandatory, side: _halves[shown.half] })
      follow(row, {
        elements: sectionOf(inclusion)
          .find('.summary-item')
          .filter(isOf(row.attr('data-id')))
          .filter((_, { dataset }) => dataset.extraGroup === row.attr('data-group')),
        // The entry is later found again by its data-id, data-extra-group and data-modifier, so
        // the template of a row has to write them.
        add: (shown) => extras.add(row, entryOf(shown)),
        update: (entry, shown) => extras.update(entry, entryOf(shown)),
        remove: extras.remove,
      })
    },

    add(row: JQuery, vars: Entry): void {
      const product = productAt(vars.id)
      const price = products.customizeModal.summary.extras.price(vars.id, vars.half)
      const view = { ...vars, name: product?.defaultname, price }
      const html = render('summaryRow', () => template.categories.page.itemSummary.row(), view, products._tpls)
      const entry = $(html.trim())
      const section = sectionOf(vars.inclusion)
      // The list may be the section itself or lie somewhere within it.
      const list = section.filter('.customized').add(section.find('.customized')).first()
      // Entries stay in the order of their groups: with groups 0 and 2 in the list, one of group 1
      // goes before that of 2, and another of group 0 right after the first.
      const later = list.children().filter((_, { dataset }) => Number(dataset.extraGroup) > Number(vars.group))
      if (later.length) entry.insertBefore(later[0]!)
      else entry.appendTo(list)
      vimo.functions.language.parseLocales(entry)
      // The cross of an entry clicks the control in the row instead of removing the entry, so the
      // form stays the one place where a choice is made or taken back.
      const control = vars.modifier ? '.moonboys [data-modifier="double"]' : '.selectExtra'
      entry.find('[data-action="remove"]').on('click', () => row.find(control).trigger('click'))
    },

    update(entry: JQuery, { id, half, side }: Entry): void {
      const { extras } = products.customizeModal.summary
      // The whole class is written anew, so no icon of the former side is left: "first" gives "fa
      // fa-adjust fa-rotate-180 side".
      entry.attr('data-selected-half', half).find('.side').attr('class', `fa fa-${side} side`)
      entry.find('.summaryPrice').attr('vimo-lang-price', extras.price(id, half))
      vimo.functions.language.parseLocales(entry)
    },

    remove(entry: JQuery): void {
      // Unlike a picture, the entry is gone for good, and choosing the extra again renders a new
      // one.
      entry.remove()
    },

    /** The price of an extra on a part of the product. */
    price: (id: string, half: Side): number => partPriceOf(id, half, productAt(id)?.half),
  },
}

/** The extras of the product itself, or those of one of its inclusions. */
const sectionOf = (inclusion: string | undefined): JQuery =>
  $(inclusion === undefined ? '#itemSummary .baseItem' : `#itemSummary [data-group="${inclusion}"]`)

export const imageStack = {
  _event(element: JQuery): void {
    const row = element.closest('tr')
    const wrapper = row.closest('.categoryWrapper')
    const area = wrapper.find('.categoryWrapperImage .categoryBannerImgStack')
    const imgId = productAt(row.attr('data-id'))?.imageid
    if (!area.length || !imgId) return
    // The product being put together decides by its category whether pictures are stacked, not the
    // extra whose picture it is.
    const product = productAt(row.closest('.customizeModalWrapper').attr('data-id'))
    const category = categoryAt(currentMenu(), product?.divisionid)
    if (!isOn(category?.options?.imageStack?.enabled)) return
    const { imageStack: own } = products.customizeModal
    follow(row, {
      elements: area.find('.ProductImage').filter(isOf(row.attr('data-id'))),
      add: (shown) => own.add(area, { ...shown, imgId }),
      update: own.update,
      remove: own.remove,
    })
  },

  add(area: JQuery, { id, half, group, imgId, modifier }: Shown & { imgId: string }): void {
    const layer = $('<div class="ProductImage" data-image-loaded="false"></div>')
      .attr({ 'data-id': id, 'data-group': group, ...(modifier && { 'data-modifier': modifier }) })
      .append('<div class="ProductImageSpinnerhelper"></div><div class="ProductImageSpinner"></div>')
      .append(
        $('<div class="ProductImageElement"></div>')
          .attr('data-img-id', imgId)
          .width(area.width() ?? ''),
      )
      .appendTo(area)
    // The layer gets its half before its picture is loaded.
    products.customizeModal.imageStack.update(layer, { half })
    products.loadImages(layer)
  },

  update(layer: JQuery, { half }: Pick<Shown, 'half'>): void {
    // Shows a layer again that `remove` has hidden, and drops the former half before the new one
    // is set.
    layer.removeClass('first-half second-half').show()
    if (half !== 'both') layer.addClass(`${half}-half`)
  },

  /** The picture stays: the extra may be chosen again. */
  remove(layer: JQuery): void {
    // A hidden layer is still among the elements that `follow` gets, so the next choice updates
    // it: it keeps its place in the stack and isn't loaded again.
    layer.hide()
  },
}
