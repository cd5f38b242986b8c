import { $ } from '../../../../core/dom'
import { icon, textOf } from '../../../../core/markup'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { productAt } from '../../status'
import { heldProduct } from '../../store'
import { products } from '../../view'
import { whenCome } from '../../waiting'
import { allergiesOf } from './content'
import { innerForm } from './rows'

/** A choice that belongs to the product may have choices of its own: their form stands below it. */
export function inclusionChanged(target: JQuery | Element | { target: Element }): void {
  const select = $<HTMLSelectElement>(('target' in target ? target.target : target) as JQuery<HTMLSelectElement>)
  const container = select.closest('.modal, .customizeModalWrapper[data-id], .productPage')
  const group = select.closest('[data-group]')
  const number = group.attr('data-group')
  const record = productAt(container.attr('data-id'))
  // Choices inside an extra or another choice have no form of their own.
  if (group.closest(`${innerForm}, .extraInclusionsArea`).length) return
  if (!isOn(record?.inclusions?.groups[Number(number)]?.customize?.enabled)) return
  const area = group.find(innerForm).first()
  // A choice that is still to come counts already.
  const id = select[0]?.value ?? ''
  if (area.attr('data-id') === id) return
  area.empty().attr('data-id', id).removeAttr('data-filled data-filling')
  if (!vimo.isUUID(id)) return
  // Another choice takes this place away, and with it what is still to come into it.
  const e = $('<div></div>').appendTo(area.attr('data-filling', 'true'))
  vimo.layout.outContent(e, `${icon('spinner', 'fa-spin')} ${textOf('genericTerms.refreshing')}`)
  const settle = (): void => {
    if (!e[0]?.isConnected) return
    area.removeAttr('data-filling')
    products.customizeModal.blockAdd.init({ e: area })
  }
  whenCome([id], () => {
    if (!e[0]?.isConnected) return
    const isFilled = fill(e, id, `inclusions.groups[${number}]`, () => {
      area.attr('data-filled', 'true')
      settle()
    })
    if (isFilled) return
    area.removeAttr('data-id')
    settle()
    e.remove()
  })
}

/** Puts the form of a choice into its place. False when there is no such product. */
function fill(e: JQuery, id: string, path: string, cback: () => void): boolean {
  const { mapProduct } = products.customizeModal
  const { cart } = vimo.datas
  const crow = cart.currentClient
  const irow = cart.customers[crow]?.items.length ?? 0
  const base = mapProduct.base(id)
  const full = heldProduct(id) && mapProduct.full(id, crow, irow, base)
  if (!full) return false
  // A cart item has one second half: that of the product itself.
  full.halfnhalf = false
  mapProduct.completed({
    allergies: allergiesOf(full),
    base,
    bin: base.p?.infos?.nutritionfacts ?? false,
    cback,
    crow,
    customizeOnly: true,
    e,
    full,
    id,
    irow,
    path,
    stopShow: true,
  })
  return true
}
