// @vitest-environment node
import { expect, test } from 'vitest'
import { openMerchant } from '.'
import { pictureOf } from './pictures'

test('a test that turns one flag off leaves all others as they are', () => {
  const { options } = openMerchant()
  // Counts flags in the serialized text, so an object that two options share is counted twice.
  // Turning it off would then lower the count by two, and the comparison with before - 1 would
  // fail.
  const on = (): number => JSON.stringify(options).match(/"enabled":"1"/g)!.length
  const before = on()
  options.modes!.Delivery!.enabled = '0'
  expect(on()).toBe(before - 1)
})

test('whatever the records refer to exists', () => {
  const { accounts, branches, categories, options, products, promotions } = openMerchant()
  const zones = Object.values(branches).flatMap((branch) => Object.keys(branch.configs?.zones ?? {}))
  const own = Object.values(accounts).flatMap((account) =>
    [account.addresses, account.cards, account.loyaltyCards, account.orders].flatMap(Object.keys),
  )
  const known = new Set([
    ...[accounts, branches, products, promotions].flatMap(Object.keys),
    ...categories.map(({ id }) => id),
    ...Object.values(accounts).flatMap(({ favorites }) => favorites.map(({ id }) => id)),
    ...zones,
    ...own,
  ])
  const records = JSON.stringify({ accounts, branches, categories, options, products, promotions })
  const ids = new Set(records.match(/[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/g))
  // Keeps the next check from passing on an empty set, should the pattern stop matching.
  expect(ids.size).toBeGreaterThan(150)
  expect([...ids].filter((id) => !known.has(id) && !pictureOf(id))).toEqual([])
  // Drawing happens on demand, so this call is what brings out an emoji without an image file.
  for (const product of Object.values(products)) if (product.imageid) pictureOf(product.imageid)!.svg()
})
