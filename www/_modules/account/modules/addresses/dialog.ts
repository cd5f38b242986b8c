import { delivery } from '../../../../core/context'
import { onCustomerLeaves } from '../../../../core/customer'
import { beginAt, dialog } from '../../../../core/page/dialog'
import { isServed } from '../../../../core/rules/delivery'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { hasZones } from '../../../branchs/zones'
import type { AddressRecord } from '../../protocol'
import { outcomeOf } from './fcts'
import { _form, type FormOptions } from './form'
import { formView, hasPlaces } from './view'

/** Milliseconds for which the customer reads which branch is the nearest. */
const readingTime = 3000

let saved: AddressRecord | undefined
// The order of whoever comes next doesn't go there. This is settled before the dialog closes.
onCustomerLeaves(() => {
  saved = undefined
})

const addressDialog = dialog({
  isReady: hasPlaces,
  markup(address?: AddressRecord, _options?: Partial<FormOptions>) {
    return render('addAddressModal', () => template.account.addresses.addAddress(), formView(address))
  },
  bind(element, address, options = {}) {
    saved = undefined
    const cback = (record: AddressRecord): void => {
      if (options.cback) return options.cback(record)
      saved = record
      if (outcomeOf(record, hasZones()) === 'served') setTimeout(() => element.modal('hide'), readingTime)
    }
    const form = element.find('#addAddressForm')
    _form({ ...options, id: address?.id, thisAddress: address, form, cback, noFocus: true })
    if (!address) beginAt(element, '#addAddressForm input[type="text"]')
  },
  closed(address) {
    if (!saved) return
    if (location.hash.startsWith('#!/cart/selectAddress')) vimo.modules.cart.selectAddress.list.redraw()
    takeAddress(saved, !address?.id)
    saved = undefined
  },
})

/** The order goes to an address that was made in the middle of it, and follows the one that it goes to already. */
function takeAddress({ id = '', branch, ...record }: AddressRecord, isNew: boolean): void {
  const { cart } = vimo.datas
  // A pick-up order stays at the branch that was chosen for it.
  if (cart.mode && cart.mode !== 'Delivery') return
  const isWanted = isNew && outcomeOf(record, hasZones()) === 'served'
  // Another zone of the same branch changes the fee and nothing else.
  const isOutOfReach = id === cart.userAddress && !isServed(delivery())
  if (isWanted || isOutOfReach) vimo.modules.cart.selectAddress.goThere({ id, branch })
}

/** Opens the dialog for one of the customer's addresses, or for a new one. Whoever passes a callback goes on by himself. */
export function init(id?: string | null | false, _container?: unknown, options: Partial<FormOptions> = {}): void {
  addressDialog(id ? vimo.datas.user?.addresses?.[id] : undefined, options)
}
