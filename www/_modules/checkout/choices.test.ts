/*
 * Checks what choicesOf tells of an order that was sent, when the server's answer and the cart
 * kept by this page each know a part of it. Each case opens a site with one saved address, takes
 * an order through the journey from confirming to the answer, and compares place, due time and tip
 * as one line. What the answer says wins, and the cart fills the gaps only for the order with the
 * same id.
 */
import { expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import '../../core/functions/time'
import type { Cart } from '../../core/records'
import '../../core/time/serverClock'
import { choicesOf } from './choices'
import { travel } from './modules/journey/journey'
import type { Trace } from './modules/submission/fcts'
import type { OrderRecord, OrderSubmission } from './protocol'
import { readOrder } from './rules/order'

// Due times in the cart are minutes of the day: 1380 is 23 × 60, so 23:00 is expected. A tip of
// '2.50' comes out as the number 2.5.
test.each<[string, Partial<Cart>, object, string]>([
  [
    'what the page has sent',
    { duetime: 1380, tip: '2.50', userAddress: 'home' },
    { mode: 'Delivery' },
    '4455 rue Fabre | 23:00 | 2.5',
  ],
  [
    'what the server says of it first',
    { duetime: 1380, tip: '2.50', userAddress: 'home' },
    {
      mode: 'Delivery',
      duedate: 'asap',
      amounts: { tip: '0.00' },
      address_infos: { stnumber: '1', street: 'rue Rachel' },
    },
    '1 rue Rachel | asap | 0',
  ],
  ['no address for an order that is fetched', { userAddress: 'home' }, { mode: 'Carryout' }, 'Plateau | asap | 0'],
  ['where a catering is brought to', { userAddress: 'home' }, { mode: 'Catering' }, '4455 rue Fabre | asap | 0'],
  [
    'when a catering is due, not the time that was chosen before',
    { duetime: 1380, catering: { duedate: '2027-01-06 12:30' } },
    { mode: 'Catering', orderdate: '2027-01-02T17:00:00Z', duedatetime: '2027-01-06 12:30' },
    'Plateau | 12:30 | 0',
  ],
  ['the branch of a catering that is fetched', { userAddress: 'takeout' }, { mode: 'Catering' }, 'Plateau | asap | 0'],
])('a sent order tells %s', (_what, cart, answer, expected) => {
  const addresses = { home: { stnumber: '4455', street: 'rue Fabre' } }
  openSite({
    cfg: { site: { id: 'demo', mode: 'restaurant' } },
    datas: { user: { id: 'c', type: 'user', addresses } },
    layout: { outContent: vi.fn() },
    storage: { getItem: () => null, setItem: vi.fn(), removeItem: vi.fn() },
  })
  // The cases share the id 'o', so an order still followed from the one before would pass for this
  // one.
  travel({ type: 'forget' })
  const request = { form: {}, cart: { customers: [], ...cart } } as unknown as OrderSubmission
  const order = readOrder({ id: 'o', payment_media: 'cash', ...answer })
  travel({ type: 'confirm', order: request })
  travel({ type: 'send', trace: { sent: '', known: [] } as unknown as Trace, request })
  travel({ type: 'take', order })
  // Only "asap" or the clock time is picked out of the text, so its other words may change freely.
  const told = (one: OrderRecord): string => {
    const { place, tip, when } = choicesOf(one, { id: 'b', name: 'Plateau' })
    return [place, /asap|\d\d:\d\d/.exec(when)?.[0], tip].join(' | ')
  }
  expect(told(order)).toBe(expected)
  // It says nothing of another order.
  expect(told(readOrder({ id: 'older', mode: 'Delivery', payment_media: 'cash' }))).toBe('Plateau | asap | 0')
})
