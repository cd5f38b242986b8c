import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import { asked, category, drinks, here, openMenu, product } from '../../fixture'
import '../../../categories/page'
import '../../../../core/functions/objects'
import '../../../../core/functions/time'
import './wrapped'

const { products } = vimo.modules
const on = { enabled: '1' } as const
const [small, large, huge] = [product(1), product(2), product(3)]

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  vimo.datas.categories[here] = { [drinks]: category(drinks, { options: { groupProducts: on } } as never) }
  vimo.datas.cart.category = drinks
  document.querySelector('.colwrapper')!.innerHTML =
    `<div id="productsPage" data-catid="${drinks}"><div class="ProductsList"><ul></ul></div></div>`
})
afterEach(() => void vi.useRealTimers())

const list = (): HTMLSelectElement => document.querySelector('.chooser select')!
const offered = (): string[] => [...list().options].flatMap(({ disabled, value }) => (disabled ? [] : value))
const change = async (number: number, enabled: '0' | '1'): Promise<void> => {
  const { id, enabled: status } = product(number)
  products.single.load(id, false, true)
  asked.at(-1)!.answer({ item: product(number, { enabled: { ...status, enabled } }) })
  await vi.advanceTimersByTimeAsync(200)
}

test('a size that the merchant turns off can be chosen again once he turns it on, and nothing else is chosen meanwhile', async () => {
  products._get(drinks, 0)
  const items = Object.fromEntries([small, large, huge].map((one) => [one.id, one]))
  items[huge.id] = product(3, { enabled: { enabled: '0' } })
  asked[0]!.answer({ result: 'success', items, start: 0, count: 3, totalAvailable: 3, divisionid: drinks })
  await vi.advanceTimersByTimeAsync(200)
  $(list()).val(large.id).trigger('change')
  await vi.advanceTimersByTimeAsync(2000)
  await change(2, '0')
  expect([offered(), list().value]).toEqual([[small.id], large.id])
  await change(2, '1')
  await change(3, '1')
  expect([offered(), list().value]).toEqual([[small.id, large.id, huge.id], large.id])
})
