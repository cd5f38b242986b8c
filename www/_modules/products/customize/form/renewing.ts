import type { ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { placeOf } from '../../../cart/rules/lines'
import { choiceId } from '../../fcts'
import { inForms } from '../../modules/single/inForms'
import type { ProductChoice } from '../../protocol'
import { productAt } from '../../status'
import { products } from '../../view'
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

/** Draws a form anew that offers something else than its product does by now. What is chosen stays, as far as it can. */
function redraw(form: JQuery): boolean {
  const id = form.attr('data-id') ?? ''
  const [product, offers] = [productAt(id), form.data('offers')]
  if (!product || !offers || offers === offersOf(product) || form.is('[data-restoring]')) return false
  if (form.is('.productPage')) {
    // One that nobody sees is drawn anew when it is opened.
    if (form[0]!.getClientRects().length) products.productPage.load(id)
    return true
  }
  const choices = products.addToCart.build.preview(id, form)
  if (form.is('#customizeProductModal')) {
    const [crow, irow] = placeOf(vimo.datas.cart.customers, editedLine(form.find('.editFromModal')))
    if (form.find('.editFromModal').length && crow >= 0) changeCust(crow, irow, choices)
    else products.customizeModal.mapProduct.show({ id }, () => setTimeout(checkBindFields.init, 0, choices))
    return true
  }
  const chooser = form.closest('.categoryWrapper').find('.chooser')
  form.data('choices', choices).removeAttr('data-id')
  chooser.find('select').trigger('change')
  chooser.find('button.active').trigger('click')
  return true
}

Object.assign(inForms, { redraw })
