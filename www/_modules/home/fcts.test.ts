import { expect, test } from 'vitest'
import type { BranchRecord } from '../../core/records'
import { branchsIn, type Choices, type Destination, destinationOf, lacksOnlyDueTime, placesOf } from './fcts'

const complete: Choices = { branch: 'b', mode: 'Delivery', duetime: 'asap', zone: 'z', isKnown: true }

test.each<[string, Choices, Destination]>([
  ['a stranger', {}, 'start'],
  ['a stranger who has chosen everything', { ...complete, isKnown: false }, 'start'],
  ['whoever has a branch and no mode', { branch: 'b', isGuest: true }, 'selectMode'],
  ['a guest without a branch', { mode: 'Carryout', duetime: 'asap', isGuest: true }, 'selectAddress'],
  ['a guest without a due time', { branch: 'b', mode: 'Carryout', isGuest: true, isKnown: true }, 'selectAddress'],
  ['a guest outside every zone', { ...complete, zone: null, isGuest: true }, 'menu'],
  ['a customer who has chosen everything', complete, 'menu'],
  ['a customer outside every zone', { ...complete, zone: null }, 'selectAddress'],
  ['the customer of a shop, which has no zones', { ...complete, zone: null, isShop: true }, 'menu'],
  ['a customer who picks up', { ...complete, zone: null, mode: 'Carryout' }, 'menu'],
  ['a customer without a due time', { ...complete, zone: null, mode: 'Inhouse', duetime: null }, 'selectAddress'],
  ['a customer without a branch', { ...complete, branch: null }, 'selectAddress'],
  ['a mode that is none', { ...complete, mode: 'Drone' }, 'selectAddress'],
  ['a mode that is none, at a kiosk', { ...complete, mode: 'Drone', isKiosk: true }, 'selectMode'],
])('%s', (_who, choices, destination) => {
  expect(destinationOf(choices)).toBe(destination)
})

test('only a known customer in a zone needs no due time', () => {
  expect(lacksOnlyDueTime({ ...complete, duetime: null })).toBe(true)
  for (const other of [{ zone: null }, { isGuest: true }, { isKnown: false }, { mode: null }, { duetime: '720' }])
    expect(lacksOnlyDueTime({ ...complete, duetime: null, ...other })).toBe(false)
})

const at = (city: string, state = 'QC', more: Partial<BranchRecord> = {}, country = 'CA'): BranchRecord => ({
  id: city,
  address: { city, state, country },
  ...more,
})

test('the places of the branches, each once, its cities in order', () => {
  const branchs = [
    at('Québec'),
    at('Toronto', 'ON'),
    at('Montréal'),
    at('Québec'),
    at('Laval', 'QC', { stealth: true }),
    at('Paris', 'IDF', {}, 'FR'),
    { id: 'nowhere' },
    null,
  ]
  const places = placesOf(branchs, { CA: { nom: 'Canada' } }, { CA: { QC: { state: 'Quebec', locales: {} } } })
  expect(places).toEqual([
    {
      iso: 'CA',
      name: 'Canada',
      states: [
        { iso: 'QC', name: 'Quebec', lang: 'vimo.datas.states.CA.QC.locales.%LANG%', cities: ['Montréal', 'Québec'] },
        { iso: 'ON', name: 'ON', cities: ['Toronto'] },
      ],
    },
  ])
  const known = branchs.filter((branch) => branch !== null)
  expect(branchsIn(known, 'QC', 'Québec')).toHaveLength(2)
  expect(branchsIn(known, 'QC', 'Laval')).toEqual([])
  expect(branchsIn(known)).toEqual([])
})
