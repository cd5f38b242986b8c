import '../../../../styles/profile.scss'
import { join } from '../../../../core/late'
import { account } from '../../account'
import { changeEmail, changePass } from './credentials'
import { editAccount, init } from './edit'

/** The dialogs in which the customer changes what belongs to his account. */
const options = { init, editAccount, changeEmail, changePass }

join(account, { options })

declare module '../../../../core/vimo' {
  interface AccountModules {
    options: typeof options
  }
}
