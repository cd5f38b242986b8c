import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'

vi.mock('../../../../core/start', () => ({}))
vi.mock('../../../system/ahead', () => ({ fetchFirstScreen() {} }))
await import('../../../../core/main')
const { openMenu, product } = await import('../../fixture')
await import('./favorites')

test('favourites of which nothing is left stay out of the cart', async () => {
  openMenu()
  const units = [0, 1, 2]
  const records = units.map((units, row) => product(row, { stock: { units, action: 'notify' } }))
  vimo.datas.products = Object.fromEntries(records.map((record) => [record.id, record]))
  const favoriteProducts = records.map(({ id }) => ({
    id: `my ${id}`,
    productid: id,
    active: 1,
    data: { data: { id } },
  }))
  vimo.datas.user = { id: 'ana', type: 'user', favoriteProducts } as never
  const { items } = vimo.datas.cart.customers[0]!
  items.push({ id: records[1]!.id, qty: 1 })
  location.hash = '#!/account/favoriteProducts'
  vimo.modules.products.favoriteProducts.load()
  const buttons = (): JQuery => $('.favoriteProducts .btn-success')
  await vi.waitFor(() => expect(buttons().length).toBe(3))
  buttons().trigger('click')
  await vi.waitFor(() => expect(items.map(({ id }) => id)).toEqual(records.slice(1).map(({ id }) => id)))
  expect(buttons().first().hasClass('disabled')).toBe(true)
})
