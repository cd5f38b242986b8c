import { expect, test } from 'vitest'
import { readBranchs } from './branchs'

test('branches with numbers for telephones, or in a list, are read as they are meant', () => {
  const branch = { id: 'b', phone: 5145550100, address: { tollfree: 18005550100, phone: '514 555-0100' } }
  const meant = { b: { id: 'b', phone: '5145550100', address: { tollfree: '18005550100', phone: '514 555-0100' } } }
  expect(readBranchs([structuredClone(branch)] as never)).toEqual(meant)
  expect(readBranchs({ b: branch } as never)).toEqual(meant)
  expect(readBranchs(null)).toEqual({})
})
