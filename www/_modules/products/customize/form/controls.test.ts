import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import type { CartItem } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { openMenu, product } from '../../fixture'
import '../../../../core/functions/objects'
import '../../../../core/functions/time'
import { add } from './controls'
import './form'

test('whoever changes a line among the products of its category keeps the free product that he has chosen for it', async () => {
  openMenu()
  const pizza = product(1)
  vimo.datas.products[pizza.id] = pizza
  const line: CartItem = { id: pizza.id, qty: 1, freeWithSelection: 'cola' }
  vimo.datas.cart.customers = [{ crow: 0, items: [line] }]
  vi.spyOn(vimo.modules.cart, 'update').mockReturnValue()
  document.body.innerHTML = `<div class="customizeModalWrapper" data-id="${pizza.id}"><input name="product.qty" value="2">
    <button class="addFromModal" data-action="update" data-productid="${pizza.id}"></button></div>`
  const button = $('button').data('line', line)
  add(button, $('.customizeModalWrapper'))
  await vi.waitFor(() =>
    expect(vimo.datas.cart.customers[0]!.items).toMatchObject([{ id: pizza.id, qty: 2, freeWithSelection: 'cola' }]),
  )
})
