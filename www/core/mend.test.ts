/*
 * Checks that `mend` and `byId` together turn the server's loose records into clean ones, stored
 * by id.
 */
import { expect, test } from 'vitest'
import { mend } from './mend'
import { byId } from './merge'

test('what the server sends is read as it is meant, and what is no record takes no other with it', () => {
  const branch = { phone: 5145550100, tollfree: null, address: { tollfree: 18005550100, stnumber: 4210, lat: 45.5 } }
  const meant = { phone: '5145550100', address: { tollfree: '18005550100', stnumber: '4210', lat: 45.5 } }
  // In a list with records `null` becomes `{}`, so positions hold; `byId` then drops it, and the
  // last branch too, as neither has an id.
  expect(byId(mend([{ id: 7, ...branch }, null, { ...branch }] as never))).toEqual({ 7: { id: '7', ...meant } })
  expect(byId(mend({ b: branch, c: null, d: 'n/a' } as never))).toEqual({ b: { id: 'b', ...meant } })
  expect(byId(mend(null))).toEqual({})

  const locales = { en_CA: { name: 1664, description: null } }
  // `Carryout` is not among the text names, so 8 stays a number. The strict comparison proves that
  // `description` is gone, not just undefined.
  expect(mend({ locales, price: { Carryout: 8 }, days: [null, 1], items: [{ id: 7 }, null] })).toStrictEqual({
    locales: { en_CA: { name: '1664' } },
    price: { Carryout: 8 },
    days: ['', 1],
    items: [{ id: '7' }, {}],
  })
  // As deep as somebody needs it: the hours of a thousand branches are read when they are looked at.
  expect(mend({ modes: { Carryout: { hours: null } } }, 1)).toEqual({ modes: { Carryout: { hours: null } } })
})
