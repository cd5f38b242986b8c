/*
 * Opens single orders and presses buttons in lists, with the site's real modules on a made-up
 * site. The modules are loaded first, then each test writes an empty pane, opens a site with its
 * own data and sets the address before it calls a page. Pages may be drawn later than the call, so
 * the tests wait for their elements.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import { template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { readOrder } from '../../../checkout/rules/order'

vi.mock('../../../../core/start', () => ({}))
vi.mock('../../../system/ahead', () => ({ fetchFirstScreen() {} }))
// Loaded by await rather than by static imports, which would run before this line and so before
// the core.
await import('../../../../core/main')
await import('./orders')
await import('../addresses/addresses')
await import('../addresses/page')
const { openOrder } = await import('./order')

test.each<[string, string | undefined, string, string?]>([
  ['at the time that the clocks of its branch show', '2027-01-02T23:30:00Z', 'January 2, 2027 3:30 PM'],
  // Nobody's own clocks show the same as those of the Marquesas.
  [
    'at a time that is said to be that of its branch',
    '2027-01-02T23:30:00Z',
    'branchs.hours.zone',
    'Pacific/Marquesas',
  ],
  ['at once where nothing is known of it', undefined, 'system.fields.timeSelection.asap'],
])('an order was due %s, and no place is made up for its branch', async (_when, duedatetime, due, zone) => {
  document.body.innerHTML = '<div id="Pane-Content"><div class="colwrapper"></div></div>'
  const order = {
    id: 'o',
    branchid: 'b',
    mode: 'Delivery',
    orderdate: '2027-01-02T20:00:00Z',
    duedatetime,
    address_infos: { street: 'rue Fabre' },
  }
  // Without a zone of its own a case falls back on Vancouver, eight hours behind UTC in January:
  // 23:30Z becomes 3:30 PM.
  openSite({
    blockUI() {},
    unblockUI() {},
    datas: {
      user: { id: 'u' },
      branchs: { b: { id: 'b', name: 'Gastown', timezone: zone ?? 'America/Vancouver' } },
      userOrders: { o: readOrder(order) },
    },
  })
  location.hash = '#!/account/order/o'
  openOrder('o')
  await vi.waitFor(() => expect($('.orderDetailsPage')).toHaveLength(1))
  expect($('.howOrdered').html()).toContain(due)
  // It has one number.
  expect($('[vimo-lang="account.orders.history.th.orderID"]')).toHaveLength(1)
  // The first quote is the customer's address, the second the branch. This branch has no address,
  // and rue Fabre must not turn up under its name.
  expect(
    $('blockquote')
      .get()
      .map(({ textContent }) => textContent.trim()),
  ).toEqual(['rue Fabre', 'Gastown'])
})

test('the buttons of a merchant’s own lists do the same as those of the client', async () => {
  const row = (button: string): string =>
    `<p class="addressItemRow" data-id="{{id}}"><button class="${button}"></button></p>`
  // Only the class of the button and the id on its row are left of the real markup, so the
  // handlers may rely on nothing else.
  vi.spyOn(template.account.orderHistory, 'show').mockReturnValue(`{{#orders}}${row('viewOrder')}{{/orders}}`)
  vi.spyOn(template.account.addresses, 'listItem').mockReturnValue(row('deleteUserAddress'))
  document.body.innerHTML = '<div id="Pane-Content"><div class="colwrapper"></div></div>'
  openSite({
    _emit: ({ cback }: { cback?: (answer: object) => void }) => cback?.({ orders: [{ id: 'o' }] }),
    vars: { _lastSocketLoss: null, modes: [] },
    datas: { user: { id: 'u', addresses: { home: { id: 'home' } } }, branchs: { b: { id: 'b' } } },
  })
  // The click comes after the check, so a failed try presses nothing and the button is pressed
  // once.
  const press = (button: string): Promise<void> =>
    vi.waitFor(() => {
      expect($(button)).toHaveLength(1)
      $(button).trigger('click')
    })
  location.hash = '#!/account/orderHistory'
  vimo.modules.account.orders.list.init()
  await press('.viewOrder')
  expect(location.hash).toBe('#!/account/order/o')
  location.hash = '#!/account/addresses'
  vimo.modules.account.addresses.list()
  await press('.deleteUserAddress')
  // A deleted address keeps its record and is only marked.
  expect(vimo.datas.user!.addresses!.home!.deleted).toBe(true)
})
