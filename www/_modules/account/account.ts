import { changed } from '../../core/changed'
import { $ } from '../../core/dom'
import type { CustomerRecord } from '../../core/records'
import { vimo } from '../../core/vimo'
import { canSeeMenu, choosePhone } from './fcts'
import type { AddressRecord, Phone } from './protocol'

/** The customer's account. Its pages and dialogs join with the account's own screens. */
export interface AccountModule {
  /** Whether the customer may see the menu; if not, he is on the way to his account page. */
  canSeeMenu(): boolean
  /** The number at which the customer can be reached, or an empty text. */
  getUserPhone(user?: CustomerRecord | null, address?: AddressRecord): Phone | ''
  /** Warns a signed-in customer without a telephone number, and hands the number to the callback. */
  checkPhone(options?: { cback?: (phone: Phone | '') => void }): Phone | ''
  /** The dialog of names, telephone and country. */
  options?: { init(options?: { pleaseConfirm?: boolean }): void }
  /** The notices about the customer's e-mail address. */
  validateEmailAddress?: { display(user?: CustomerRecord): void }
  /** Shows a page of the account. */
  load?(parts: string[]): void
  prepaid?: { bindBalance(): void }
}

const warning = /* html */ `
<div class="message message-warning message-clickable staticMsg noValidPhoneFound">
  <i class="fa fa-warning" aria-hidden="true"></i> <a href="#!/account" vimo-lang="account.toastr.noPhone.warning"></a>
</div>`

vimo.modules.account = {
  canSeeMenu() {
    const { branchs, cart, options, user } = vimo.datas
    const rules = vimo.modules.branchs._fcts
    const allowed = canSeeMenu(user, options, () => {
      const available = rules.userAvailableBranchs(user)
      if (available.length === 1 && branchs[available[0]!]) {
        Object.assign(cart, { branch: available[0], duetime: 'asap' })
        changed()
      }
      return { available, canView: rules.userCanView(cart.branch) }
    })
    if (allowed) return true
    vimo.log('User is not allowed to view menu, redirect to account page')
    location.hash = '#!/account'
    return false
  },

  getUserPhone(user = vimo.datas.user, address) {
    const { guest, guestInfos } = vimo.datas.cart
    const guestPhone = guest && guestInfos?.signup?.phone
    return guestPhone ? { type: 'home', number: guestPhone } : choosePhone(user ?? {}, address)
  },

  checkPhone({ cback } = {}) {
    const { cart, user } = vimo.datas
    const phone = vimo.modules.account.getUserPhone()
    const shown = $('.noValidPhoneFound')
    const isCustomer = user?.id && user.type && user.type !== 'guest' && !cart.guest
    if (!isCustomer || (phone !== '' && phone.number)) shown.remove()
    else if (!shown.length) {
      vimo.log('D', `No telephone number for customer ${user.id}`)
      vimo.layout.outContent('#systemMessages .dynamicSystemMessages', warning.trim(), 1)
    }
    cback?.(phone)
    return phone
  },
}

declare module '../../core/vimo' {
  interface Modules {
    account: AccountModule
  }
}
