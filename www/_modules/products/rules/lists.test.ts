import { expect, test } from 'vitest'
import { withLists } from './lists'

const on = { enabled: '1' } as const

test('a record whose lists come as records with keys of their own reads like any other', () => {
  const groups = [{ type: 'single', items: ['a', { id: 'b' }] }] as never
  const proper = {
    id: 'p',
    images: ['x', 'y'],
    extras: { ...on, groups },
    halfnhalf: { ...on, items: [] },
    price: { Carryout: '5' },
  }
  const careless = {
    ...proper,
    images: { 0: 'x', 1: 'y' },
    extras: { ...on, groups: { g1: { type: 'single', items: { 0: 'a', 2: { id: 'b' } } } } },
    halfnhalf: { ...on, items: '' },
  }
  expect(withLists(careless)).toEqual(proper)
})
