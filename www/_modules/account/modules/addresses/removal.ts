import { setContext } from '../../../../core/context'
import { $ } from '../../../../core/dom'
import { escapeMarkup, icon, textOf } from '../../../../core/markup'
import { dialog } from '../../../../core/page/dialog'
import { request } from '../../../../core/request'
import { isOn } from '../../../../core/rules/flags'
import { render, template } from '../../../../core/templates'
import { slideUp } from '../../../../core/ui/motion'
import { vimo } from '../../../../core/vimo'
import { account } from '../../account'
import { tellOtherTabs } from '../../charging'
import type { AddressRecord } from '../../protocol'
import { type Addresses, markDefault, nextDefaults } from './fcts'

const own = (): Addresses => vimo.datas.user?.addresses ?? {}
const rowsOf = (id: string): JQuery => $('.addressItemRow, .addressRow').filter((_, row) => row.dataset.id === id)

/** Removes an address; one that the order or the account depends on after a question. */
export function remove(id: string): void {
  const { removal } = account.addresses
  const address = own()[id]
  if (!address) return
  if (isOn(address.isDefault) || id === vimo.datas.cart.userAddress) removal.openDialog(id)
  else removal.simple(id)
}

/** Tells the server that an address is removed. It keeps it for a while. */
export function removeAction(id: string): void {
  request('account/removeAddress', id)
  tellOtherTabs()
}

function mark(address: AddressRecord, isRemoved: boolean): void {
  address.deleted = isRemoved
  const { activeElement } = document
  const rows = rowsOf(address.id!).toggleClass('isRemoved', isRemoved)
  // Where the branch takes no orders, its address can't be chosen anyway.
  rows.not('.alert-danger').find('.addressItem_address').prop('disabled', isRemoved)
  rows.find('.deleteAddress').prop('hidden', !isRemoved)
  rows.find('.restoredAddr').prop('hidden', isRemoved).css('display', '')
  // The pressed button is hidden now: the one that undoes it takes the focus.
  const next = rows
    .filter((_, row) => row.contains(activeElement))
    .find(isRemoved ? '.deleteAddress .btn' : '.addressItem_address, .btn:not(.deleteAddress *)')
  next[0]?.focus({ preventScroll: true })
}

interface Questions {
  id: string
  defaultCheck: boolean
  currentCheck: boolean
  offered: AddressRecord[]
}

const openQuestion = dialog({
  markup: (questions: Questions) =>
    render('validateDeleteAddr', () => template.account.addresses.validateDeleteAddr(), questions),
  bind(element, { id, defaultCheck, currentCheck, offered }) {
    let next: AddressRecord | undefined
    const confirm = element.find('.addressesVerification')
    const check = (): void => {
      const isSure = !currentCheck || element.find('#deleteCurrent').is(':checked')
      confirm.prop('disabled', !isSure || (defaultCheck && !next))
    }
    check()
    element.on('click', '[data-addressid]', ({ currentTarget }) => {
      next = offered.find((one) => one.id === currentTarget.dataset.addressid)
      element.find('#dropdownDefaultAddress').html(`${escapeMarkup(next?.alias ?? '')} ${icon('caret-down')}`)
      check()
    })
    element.on('change', '#deleteCurrent', check)
    confirm.on('click', () => {
      element.modal('hide')
      removeChosen(id, next?.id, currentCheck)
    })
  },
})

function removeChosen(id: string, next: string | undefined, isCurrent: boolean): void {
  const { user } = vimo.datas
  const address = own()[id]
  if (!address || !user?.id) return
  if (next) markDefault(own(), next)
  mark(address, true)
  account.addresses.removeAction(id)
  if (next) request('account/defaultAddress', { id: next, user: user.id })
  vimo.log('I', `Address ${id} has been removed${next ? `; ${next} is the default now` : ''}`)
  if (!isCurrent) return account.addresses.list.redraw()
  setContext({ userAddress: null })
  const { cart } = vimo.modules
  // The delivery there had its own price.
  cart.update()
  cart.side.selectedAddress()
  cart.side.selectedBranch()
  location.hash = '#!/cart/selectAddress'
}

export const removal = {
  /** Asks what takes the address's place. */
  openDialog(id: string): void {
    const address = own()[id]
    openQuestion({
      id,
      defaultCheck: isOn(address?.isDefault),
      currentCheck: id === vimo.datas.cart.userAddress,
      offered: nextDefaults(own()),
    })
  },

  /** Removes an address that nothing depends on. */
  simple(id: string): void {
    const address = own()[id]
    if (!address) return
    mark(address, true)
    account.addresses.removeAction(id)
    vimo.log('I', `Address ${id} has been removed`)
  },
}

/** Milliseconds for which a row says that its address is back. */
const restoredPause = 3500

/** Brings a removed address back, as long as the server has it. */
export function undoRemove(id: string): void {
  const address = own()[id]
  if (!address) return
  mark(address, false)
  request('account/undoRemove', id)
  tellOtherTabs()
  vimo.log('I', `Address ${id} is back`)
  const notices = rowsOf(id).find('.restoredAddr')
  setTimeout(() => void slideUp(notices), restoredPause)
}

/** The server has thrown an address away. */
export function succRemove(): void {
  vimo.toastr('success', textOf('account.toastr.delAddr.success'))
}

/** Throws an address away for good. */
export function permanentRemove(id: string): void {
  rowsOf(id).filter('.addressItemRow').remove()
  request('account/deleteAddress', id)
  vimo.log('I', `Address ${id} has been removed for good`)
}
