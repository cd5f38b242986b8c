import { expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { vimo } from '../../core/vimo'
import type { CustomizeFlags } from '../products/fcts'
import { openMenu, product } from '../products/fixture'
import { showLastOrdered } from './lastOrdered'

test('a product is ordered again once, at the price of today; a box with as many flavours as it had', () => {
  vi.useFakeTimers()
  openMenu()
  const { options } = vimo.datas
  vimo.datas.options = {}
  const [pizza, box] = [product(1).id, product(2).id]
  const customizable = { partyCombo: 1 } as CustomizeFlags
  const loadImages = vi.spyOn(vimo.modules.products, 'loadImages')
  showLastOrdered([
    { id: pizza, qty: 3, total: '24.00', quotedprice: 8, quotedqty: 3 },
    { id: box, qty: 6, total: 15, customizable, customized: true, extras: [[{ id: pizza, qty: 6 }]] },
  ])
  // They may come before the merchant's templates.
  document.body.innerHTML = '<div id="customContentWrapper"><table class="lastOrderedProducts"></table></div>'
  vimo.datas.options = options
  vi.advanceTimersByTime(100)
  const amounts = $('.lastOrderedProducts .amount').toArray()
  expect(amounts.map((amount) => amount.getAttribute('vimo-lang-price'))).toEqual(['8', '15'])
  expect(loadImages).toHaveBeenCalledOnce()
  const file = vi.fn()
  vimo.modules.products.addToCart = { isListed: file } as never
  // Those that put away the notice of what can't be had are among them.
  $('.lastOrderedProducts button').trigger('click')
  expect(file).toHaveBeenCalledTimes(2)
  const [[first], [second]] = file.mock.calls as [[object], [object]]
  expect(first).toMatchObject({ id: pizza, qty: 1 })
  expect(first).not.toHaveProperty('quotedprice')
  expect(second).toMatchObject({ id: box, qty: 6 })
  vi.useRealTimers()
})
