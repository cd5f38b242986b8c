/*
 * Offers the same product twice, changing only the cart's mode in between, and checks the price on
 * its tile. As the suggestion stays the same, the second drawing depends on `offerComplements`
 * noticing the changed order.
 */
import { expect, test } from 'vitest'
import { comes } from '../../../../core/fixture'
import { vimo } from '../../../../core/vimo'
import { asked, openMenu, product } from '../../../products/fixture'
import '../../../products/customize/form/form'
import { offerComplements } from './complements'

test('a suggestion costs what it costs in the way in which the order goes by now', async () => {
  openMenu()
  vimo.modules.cart.setCartComposition = { _init() {} } as never
  document.body.innerHTML = `<div id="fullCart"><div class="smartComplements"><div class="vimoPanelBody"></div></div></div>`
  const soup = product(1, { price: { Carryout: '7', Delivery: '9' } })
  const { enabled } = soup
  // Delivery gets the availability of Carryout, so that the two rounds differ in price alone.
  vimo.datas.products[soup.id] = { ...soup, enabled: { ...enabled, Delivery: enabled?.Carryout } as never }
  for (const [mode, price] of [
    ['Carryout', '$7.00'],
    ['Delivery', '$9.00'],
  ] as const) {
    vimo.datas.cart.mode = mode
    // Emptied so that `asked[0]` is this round's request.
    asked.length = 0
    await offerComplements()
    asked[0]!.answer({ suggestion: [soup.id] })
    await comes(() => expect(document.querySelector('.upseller .ProductPrice')?.textContent).toBe(price))
  }
})
