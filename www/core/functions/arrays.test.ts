import { expect, test } from 'vitest'
import { pathExists } from './arrays'
import { arrays } from './outside'

test.each([
  [{ a: { b: null } }, 'a.b', null],
  [{ a: { b: null } }, 'a.b.c', false],
  [{ a: { b: null } }, '.a', { b: null }],
  [{ a: { b: null } }, 'a.', false],
  [{ a: 0 }, 'a', 0],
  [{ a: '' }, 'a', ''],
  [{ a: undefined }, 'a', false],
  [{ a: 'text' }, 'a.length', false],
  [{ a: ['x', 'y'] }, 'a.1', 'y'],
  [{ a: ['x', 'y'] }, 'a.length', false],
  [{ a: {} }, 'a.constructor', false],
  [{ 5: 'five' }, 5, 'five'],
  [{ a: 1 }, '', false],
  [null, 'a', false],
])('reads %j at "%s"', (start, path, value) => {
  expect(pathExists(start, path)).toEqual(value)
})

test('the average stops at the first element that is no number', () => {
  expect(arrays.average([1, '2.5', 'x', 100])).toBe(1.75)
  expect(arrays.average(['', 3])).toBe(0)
})

test('a shuffled list keeps its elements', () => {
  const list = Array.from({ length: 50 }, (_, number) => number)
  const shuffled = arrays.shuffle([...list])
  expect(shuffled).not.toEqual(list)
  expect(shuffled.sort((one, other) => one - other)).toEqual(list)
})

test('a CSV file quotes the fields that need it', async () => {
  let file: Blob | undefined
  URL.createObjectURL = (blob: Blob) => {
    file = blob
    return 'blob:file'
  }
  arrays.exportToCsv('orders.csv', [
    ['id', null, 12.5],
    ['say "hi"', 'a,b', 'two\nlines'],
  ])
  expect(await file?.text()).toBe('id,,12.5\n"say ""hi""","a,b","two\nlines"\n')
})
