import { setContext } from '../../core/context'
import { forVisitor } from '../../core/customer'
import { join } from '../../core/late'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { tellServer } from '../branchs/selection'
import { isSearched } from '../cart/modules/selectAddress/fcts'
import { matchingAddress } from './fcts'
import type { SigninAnswer } from './protocol'

/** Milliseconds for which the way on waits for the customer's addresses. */
const patience = 4000

/** Carries what the customer has searched for on the start screen into his order. */
function addressMatch(_message: { datas: SigninAnswer }, then: () => void = () => {}): void {
  const { cart } = vimo.datas
  const { searchOptions: search } = cart
  if (!search) return then()
  // A mode or a due time that was chosen since the search stays.
  cart.mode ||= search.mode ?? null
  cart.duetime ||= search.duetime ?? null
  if (search.mode !== 'Delivery') {
    if (!search.mode) vimo.log('D', ['Signed in and not keeping search options', search])
    else if (!cart.branch && search.branch?.id) setContext({ branch: search.branch.id })
    return then()
  }
  const take = forVisitor(() => {
    // He may have chosen one himself meanwhile.
    const { addresses } = vimo.datas.user ?? {}
    const found = matchingAddress(addresses, search.address?.zipcode) ?? null
    const own = cart.userAddress ? undefined : addresses?.[found ?? '']
    // Several branches may deliver there: he keeps the one that he has chosen from those that were found.
    const keepsBranch = isSearched(cart, own)
    if (keepsBranch) own!.branch = { uid: cart.branch!, zone: search.zoneid! }
    setContext({ userAddress: cart.userAddress || found })
    if (keepsBranch) tellServer(search.zoneid)
    if (cart.userAddress) {
      vimo.modules.cart.side.selectedAddress()
      // By now the order may have been worked out without its delivery.
      vimo.modules.cart.reprice()
    }
    then()
  })
  until(() => vimo.datas.user?.addresses, { every: 100, limit: patience }, take, take)
}

join(vimo.modules.signin, { addressMatch })

declare module '../../core/vimo' {
  interface SigninModules {
    addressMatch: typeof addressMatch
  }
}
