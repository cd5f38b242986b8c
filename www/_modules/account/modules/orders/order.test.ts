import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import { readOrder } from '../../../checkout/rules/order'

vi.mock('../../../../core/start', () => ({}))
vi.mock('../../../system/ahead', () => ({ fetchFirstScreen() {} }))
await import('../../../../core/main')
await import('./orders')
const { openOrder } = await import('./order')

test.each([
  ['at the time that the clocks of its branch show', '2027-01-02T23:30:00Z', 'January 2, 2027 3:30 PM'],
  ['at once where nothing is known of it', undefined, 'system.fields.timeSelection.asap'],
])('an order was due %s, and no place is made up for its branch', async (_when, duedatetime, due) => {
  document.body.innerHTML = '<div id="Pane-Content"><div class="colwrapper"></div></div>'
  const order = {
    id: 'o',
    branchid: 'b',
    mode: 'Delivery',
    orderdate: '2027-01-02T20:00:00Z',
    duedatetime,
    address_infos: { street: 'rue Fabre' },
  }
  openSite({
    blockUI() {},
    unblockUI() {},
    datas: {
      user: { id: 'u' },
      branchs: { b: { id: 'b', name: 'Gastown', timezone: 'America/Vancouver' } },
      userOrders: { o: readOrder(order) },
    },
  })
  location.hash = '#!/account/order/o'
  openOrder('o')
  await vi.waitFor(() => expect($('.orderDetailsPage')).toHaveLength(1))
  expect($('.howOrdered').html()).toContain(due)
  expect(
    $('blockquote')
      .get()
      .map(({ textContent }) => textContent.trim()),
  ).toEqual(['rue Fabre', 'Gastown'])
})
