/*
 * Registers two handlers for the moment a customer leaves: one clears his records, orders and
 * stored branch search, the other his prepaid balance in options, module and page.
 */
import { onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import { storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'

/** Records of the data store that only the signed-in customer may see. */
const records = ['userFavs', 'facebook', 'olddefaultaddr', 'savedefaultaddr', '_guestFields']

onCustomerLeaves(() => {
  const datas = vimo.datas as unknown as Record<string, unknown>
  // These keys vanish altogether, while the orders below become empty objects.
  for (const name of records) delete datas[name]
  Object.assign(datas, { userOrders: {}, lastOrderedProducts: {}, pageAfterSignin: null })
  $('#customContentWrapper .lastOrderedProducts').empty()
  vimo.storage.removeItem(storeKey('branchSearchData'))
})

onCustomerLeaves(() => {
  const { prepay } = vimo.datas.options as { prepay?: { userBalance?: unknown } }
  // Only the balance goes; the other prepay options stay.
  if (prepay) delete prepay.userBalance
  if (vimo.modules.account.prepaid) Object.assign(vimo.modules.account.prepaid, { myBalance: null })
  $('.userPrePaidBalance .currentBalance').removeAttr('vimo-lang-price').empty()
})
