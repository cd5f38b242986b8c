import { join, later } from '../../../../core/late'
import { type AddressPage, vimo } from '../../../../core/vimo'
import { init } from './dialog'
import { _form } from './form'
import { google_api } from './places'
import { editAddressAnswer } from './saving'
import { formView } from './view'

const own = {
  /** The dialog of an address, and what it saves. */
  add: { init, editAddressAnswer },
  _form,
  /** What the templates of the form take: `template.account.addresses.parts.form()`. */
  formView,
  google_api,
}

type AddressBook = typeof own & AddressPage

/** The customer's delivery addresses. */
const addresses: AddressBook = later(own, {}, () => import('./page'))

join(vimo.modules.account, { addresses })

declare module '../../../../core/vimo' {
  interface AccountModules {
    addresses: AddressBook
  }
}
