import type { Context, Session } from '../link'
import type { Merchant } from '../merchant'
import type { Account } from '../merchant/customers'

/** The account of whoever asks; nothing while nobody is signed in. */
export const ownAccount = ({ accounts }: Merchant, { customer = '' }: Session): Account | undefined =>
  accounts[customer]

/** Makes answers that are about the customer's own account. Requests of somebody who isn't signed in have no answer. */
export const mineOf =
  (merchant: Merchant) =>
  <Datas, Reply>(answer: (account: Account, datas: Datas, context: Context) => Reply) =>
  (datas: Datas, context: Context): Reply | undefined => {
    const account = ownAccount(merchant, context.session)
    return account && answer(account, datas, context)
  }
