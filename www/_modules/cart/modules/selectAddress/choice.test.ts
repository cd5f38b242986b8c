import { expect, test } from 'vitest'
import { openSite } from '../../../../core/fixture'
import { vimo } from '../../../../core/vimo'
import '../../../account/account'
import '../../../home/home'
import '../../cart'
import { chosenService } from '../../rules/carriers'
import './choice'

test('whoever sends his parcel elsewhere goes to the cart, where its new price is asked for', () => {
  const shipping = { selection: { price: 12 }, selectedFor: { to: 'H2J3V2' } }
  openSite({
    cfg: { site: { mode: 'retail' } },
    datas: {
      cart: { mode: 'Delivery', branch: 'b', subtotal: 20, userAddress: 'home', customers: [], shipping },
      user: { id: '1', addresses: { home: { zipcode: 'h2j 3v2' }, work: { zipcode: 'H2T 3B2' } } },
    } as never,
  })
  vimo.functions.btnsCheck = (() => (chosenService(vimo.datas.cart) ? [] : ['shipping_method_not_selected'])) as never
  for (const [userAddress, page] of Object.entries({ home: '#!/complements', work: '#!/cart' })) {
    Object.assign(vimo.datas.cart, { userAddress })
    vimo.modules.cart.selectAddress.pageCheck()
    expect(location.hash).toBe(page)
  }
})
