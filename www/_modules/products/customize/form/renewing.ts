import { $ } from '../../../../core/dom'
import type { ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { placeOf } from '../../../cart/rules/lines'
import { choiceId } from '../../fcts'
import { inForms } from '../../modules/single/inForms'
import type { ProductChoice } from '../../protocol'
import { productAt } from '../../status'
import { products } from '../../view'
import { addToCart } from '../adding/chosen'
import { editedLine } from './editedLine'
import { changeCust, checkBindFields } from './restoring'

// The merchant may change what there is to choose for a product while somebody chooses.

const idsIn = (items: (ProductChoice | null)[] = []): string[] => items.map(choiceId)

/** What a form offers, as a text that differs once there is something else to choose, or as many of it. */
export function offersOf({ extras, inclusions, halfnhalf }: ProductRecord): string {
  const groups = isOn(extras?.enabled) ? (extras?.groups ?? []) : []
  return JSON.stringify([
    Number(extras?.maxExtras) || 0,
    groups.map((group) => [
      group?.type,
      ...[group?.maxGroupQty, group?.maxUnitQty].map((most) => Number(most) || 0),
      ...[group?.allowHalves, group?.allowQty].map((flag) => isOn(flag)),
      idsIn(group?.items),
    ]),
    isOn(inclusions?.enabled) && inclusions?.groups?.map((group) => idsIn(group?.items)),
    isOn(halfnhalf?.enabled) && idsIn(halfnhalf?.items),
  ])
}

/** A form offers something else than its product does by now. */
function redraw(form: JQuery): boolean {
  const [product, offers] = [productAt(form.attr('data-id')), form.data('offers')]
  if (!product || !offers || offers === offersOf(product) || form.is('[data-restoring]')) return false
  drawAnew(form)
  return true
}

/** What is chosen in the form stays, as far as it can. */
function drawAnew(form: JQuery): void {
  const id = form.attr('data-id') ?? ''
  if (form.is('.productPage')) {
    // One that nobody sees is drawn anew when it is opened.
    form.attr('data-outdated', 'true')
    if (form[0]!.getClientRects().length) products.productPage.load(id)
    return
  }
  const choices = addToCart.build.preview(id, form)
  if (form.is('#customizeProductModal')) {
    const [crow, irow] = placeOf(vimo.datas.cart.customers, editedLine(form.find('.editFromModal')))
    if (form.find('.editFromModal').length && crow >= 0) changeCust(crow, irow, choices)
    else products.customizeModal.mapProduct.show({ id }, () => setTimeout(checkBindFields.init, 0, choices))
    return
  }
  const chooser = form.closest('.categoryWrapper').find('.chooser')
  form.data('choices', choices).removeAttr('data-id')
  chooser.find('select').trigger('change')
  chooser.find('button.active').trigger('click')
}

/** Products that have been taken out of forms, because they couldn't be had. */
const withdrawn = new Set<string>()
export const noteWithdrawn = (id: string): void => void withdrawn.add(id)

/** A product that can be had again is back in the forms that go without it. */
export function bringBack(id: string): void {
  if (!withdrawn.delete(id)) return
  const lacks = (_: number, form: HTMLElement): boolean =>
    String($(form).data('offers')).includes(id) && !form.querySelector(`tr[data-id="${id}"], option[value="${id}"]`)
  for (const form of $('#customizeProductModal, .productPage, .customizeModalWrapper').filter(lacks).toArray())
    drawAnew($(form))
}

Object.assign(inForms, { redraw })
