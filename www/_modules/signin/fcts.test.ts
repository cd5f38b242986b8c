/*
 * Checks which saved address `matchingAddress` picks for a postal code.
 */
import { expect, test } from 'vitest'
import { matchingAddress } from './fcts'

/**
 * Spaces and hyphens don't count, but case does: `H2T 3B2` fits only the deleted address, never
 * `work`.
 */
const addresses = {
  home: { zipcode: 'H2J 3V2' },
  former: { zipcode: 'H2T3B2', deleted: '1' },
  work: { zipcode: 'h2t-3b2' },
  twin: { zipcode: 'G1R 2J6' },
  other: { zipcode: 'G1R-2J6' },
  abroad: {},
}
test.each([
  ['h2t 3b2', 'work'],
  ['H2J-3V2', 'home'],
  ['H2T 3B2', undefined],
  // He has to say himself which one he means.
  ['G1R 2J6', undefined],
  ['', undefined],
  [undefined, undefined],
])('the address of a customer who has searched for %s is %s', (zipcode, expected) => {
  expect(matchingAddress(addresses, zipcode)).toBe(expected)
})
