import { $ } from '../../../../../../core/dom'
import { join } from '../../../../../../core/late'
import { icon, textOf } from '../../../../../../core/markup'
import { isOn } from '../../../../../../core/rules/flags'
import { vimo } from '../../../../../../core/vimo'
import { until } from '../../../../../../core/wait'
import { productAt } from '../../../../status'
import { innerForm } from '../../rows'
import { allergiesOf } from './content'

/** A choice that belongs to the product may have choices of its own: their form stands below it. */
function inclusionChanged(target: JQuery | Element | { target: Element }): void {
  const select = $<HTMLSelectElement>(('target' in target ? target.target : target) as JQuery<HTMLSelectElement>)
  const { mapProduct } = vimo.modules.products.customizeModal
  const container = select.closest('.modal, .customizeModalWrapper[data-id], .productPage')
  const group = select.closest('[data-group]')
  const number = group.attr('data-group')
  const record = productAt(container.attr('data-id'))
  // The choices of an extra or of another choice end there.
  if (group.closest(`${innerForm}, .extraInclusionsArea`).length) return
  if (!isOn(record?.inclusions?.groups[Number(number)]?.customize?.enabled)) return
  const area = group.find(innerForm).first()
  // A choice that is still to come counts already.
  const choice = (): string => select[0]?.value ?? ''
  const id = choice()
  if (area.attr('data-id') === id) return
  area.empty().attr('data-id', id).removeAttr('data-filled')
  if (!vimo.isUUID(id)) return
  if (!productAt(id)) {
    // It comes a little later than the form.
    area.removeAttr('data-id')
    const isLeft = (): boolean => !document.contains(select[0]!) || choice() !== id
    const goOn = (): void => void (isLeft() || inclusionChanged(select))
    return void until(() => isLeft() || productAt(id), { every: 100, limit: 20_000 }, goOn)
  }
  const { cart } = vimo.datas
  const crow = cart.currentClient
  const irow = cart.customers[crow]?.items.length ?? 0
  const base = mapProduct.base(id)
  const full = mapProduct.full(id, crow, irow, base)
  if (!full) return
  // A cart item has one second half: that of the product itself.
  full.halfnhalf = false
  // Another choice takes this place away, and with it what is still to come into it.
  const e = $('<div></div>').appendTo(area)
  vimo.layout.outContent(e, `${icon('spinner', 'fa-spin')} ${textOf('genericTerms.refreshing')}`)
  mapProduct.completed({
    allergies: allergiesOf(full),
    base,
    bin: base.p?.infos?.nutritionfacts ?? false,
    cback: () => void area.attr('data-filled', 'true'),
    crow,
    customizeOnly: true,
    e,
    full,
    id,
    irow,
    path: `inclusions.groups[${number}]`,
    stopShow: true,
  })
}

const members = { inclusionChanged }
join(vimo.modules.products.customizeModal.mapProduct, members)

type Members = typeof members
declare module './mapProduct' {
  interface MapProductMembers extends Members {}
}
