// @vitest-environment node
import { expect, test } from 'vitest'
import { flattenObject, pathToObject } from './objects'
import { sortObject } from './outside'

test('a value is stored with the records missing on the way, but never through a text', () => {
  expect(pathToObject({}, 'a.b.c', 5)).toEqual({ a: { b: { c: 5 } } })
  expect(pathToObject({ a: null }, 'a.b', 5)).toEqual({ a: { b: 5 } })
  expect(pathToObject({ a: '' }, 'a.b', 5)).toEqual({ a: { b: 5 } })
  expect(pathToObject({ a: 'text' }, 'a.b', 5)).toEqual({ a: 'text' })
  expect(pathToObject({ a: ['x'] }, 'a.0', 'y')).toEqual({ a: ['y'] })
})

test.each(['__proto__.admin', 'a.constructor.prototype.admin', 'a.__proto__'])(
  'no path reaches into every record: %s',
  (path) => {
    expect(pathToObject({ a: {} }, path, { admin: true })).toEqual({ a: {} })
    expect(({} as { admin?: unknown }).admin).toBeUndefined()
  },
)

test('a nested record becomes flat; empty ones leave no key', () => {
  expect(flattenObject({ a: { b: 1, c: [true] }, d: {}, e: null })).toEqual({ 'a.b': 1, 'a.c.0': true, e: null })
  expect(flattenObject({ a: { b: { c: 1 } } }, '/')).toEqual({ 'a/b/c': 1 })
})

test('a record is sorted deeply and loses its empty entries', () => {
  const record = { b: [{ z: 1, a: 2 }], C: 0, a: null, d: {}, 10: 'ten', 9: 'nine', e: { g: '', f: false } }
  expect(sortObject(record, true)).toBe('{"9":"nine","10":"ten","b":[{"a":2,"z":1}],"C":0,"e":{"f":false,"g":""}}')
})
