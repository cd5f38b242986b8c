/*
 * Plays the server for the search for meals: the first call finds none and sends a question for
 * each category with products, which the loop then answers. Marked products lead to a category,
 * while a menu without marks has the cart repriced instead.
 */
import { expect, test, vi } from 'vitest'
import type { ProductRecord } from '../../core/records'
import { vimo } from '../../core/vimo'
import { asked, category, drinks, elsewhere, here, openMenu, product, soups } from '../products/fixture'
import { meals } from './meals'

test.each<[string, string, ProductRecord['isMeal'], string[], boolean]>([
  ['a menu that marks its meals leads to them', here, '1', ['top'], false],
  ['on a menu that marks none, whatever was ordered is one', elsewhere, undefined, [], true],
])('after a reload the page looks for meals: %s', async (_, branch, isMeal, found, hasMeal) => {
  openMenu()
  const { datas, modules } = vimo
  // What stands above others has no products of its own.
  const menu = { [drinks]: category(drinks), top: category('top'), [soups]: category(soups, { parent: 'top' }) }
  Object.assign(datas, { categories: { [branch]: menu } })
  Object.assign(datas.cart, { branch, customers: [{ crow: 0, items: [{ id: product(1).id, qty: 1 }] }] })
  datas.products[product(1).id] = product(1)
  const reprice = vi.spyOn(modules.cart, 'reprice').mockImplementation(() => {})
  // This call also starts the search, so it has to come before the questions are looked at.
  expect(meals()).toEqual([])
  expect(asked.map((question) => question.datas.divisionid)).toEqual([drinks, soups])
  for (const { answer, datas } of asked) {
    const item = product(datas.divisionid === soups ? 2 : 1, { divisionid: datas.divisionid, clientid: branch })
    if (datas.divisionid === soups && isMeal) item.isMeal = isMeal
    answer({ result: 'success', items: { [item.id]: item }, start: 0, count: 1, totalAvailable: 1 })
  }
  // The search goes on only after all answers are in, hence the wait. The soup's category gives
  // way to its parent, "top"; `+hasMeal` is the expected number of repricings, 0 or 1.
  await vi.waitFor(() => expect([meals().map(({ id }) => id), reprice.mock.calls.length]).toEqual([found, +hasMeal]))
  const { steps } = await import('../cart/modules/update/refresh')
  // Repricing is only a stub here, so the step that judges the cart is run by hand.
  steps.hasmeal()
  expect(datas.cart.hasMeal).toBe(hasMeal)
})
