import { expect, test } from 'vitest'
import { abroad } from './abroad'
import { openSite } from './fixture'

test.each([
  ['where the branch is', { state: 'QC', country: 'CA' }, ''],
  ['nobody has said where', { state: 'QC' }, ''],
  ['another country', { state: 'NY', country: 'US' }, 'NY, United States'],
  ['one without states', { country: 'FR' }, 'FR'],
])('an address says its country where that isn’t the branch’s: %s', (_where, address, expected) => {
  const branchs = { b: { id: 'b', address: { country: 'CA' } } }
  openSite({ datas: { branchs, cart: { branch: 'b' }, countries: { US: { name: 'United States' } } } as never })
  expect(abroad(address)).toBe(expected)
})
