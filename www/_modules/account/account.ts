import type { CustomerRecord } from '../../core/records'
import { vimo } from '../../core/vimo'
import type { AddressRecord, Phone } from './records'

/** The customer's account. The screens of the account join with the account's own pages. */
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
  prepaid?: { bindBalance(): void }
}

declare module '../../core/vimo' {
  interface Modules {
    account: AccountModule
  }
}

vimo.modules.account = {} as AccountModule
