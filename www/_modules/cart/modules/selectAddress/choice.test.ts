/*
 * Plays through what happens when a customer picks an address or a branch, from select and goThere
 * to take and pageCheck, against a site whose data openSite fills in for each test. select either
 * hands its choice straight to take or starts a search. In the latter case the test plays the
 * server by passing the found branches to selectBranchResult, so select has to come first. Results
 * are read from the cart, the page hash, the emitted messages or the arguments of spied methods.
 * Much of this runs in promises that select and goThere don't return, hence the waitFor calls.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import '../../../../core/functions/language'
import '../../../../core/layout'
import '../../../../core/templates/builders'
import '../../../../core/time/serverClock'
import '../../../../core/ui/portlets'
import '../../../../core/ui/widgets'
import { vimo } from '../../../../core/vimo'
import '../../../account/account'
import '../../../home/home'
import '../../cart'
import { chosenService } from '../../rules/carriers'
import './choice'

/**
 * Mocks for the page cover, spread into the sites of those tests in which select may go on to a
 * search.
 */
const cover = { blockUI: vi.fn(), unblockUI: vi.fn() }

// The customer agrees to whatever he is asked.
vi.mock('../../../../core/page/dialog', async (original) => ({
  ...(await original<object>()),
  // With a yes to each question, settleState and settleDueTime let take go on for an offline
  // branch or another due time. The rest of the dialog module stays as it is.
  question: async () => true,
}))

// The rate was asked for H2J3V2. The zip code of home, h2j 3v2, is the same but for case and
// space, so the rate stays and the way leads to the complements. Work has H2T 3B2: pageCheck drops
// the rate, and the cart page has to ask for another.
test('whoever sends his parcel elsewhere goes to the cart, where its new price is asked for', () => {
  const shipping = { selection: { price: 12 }, selectedFor: { to: 'H2J3V2' } }
  openSite({
    cfg: { site: { mode: 'retail' } },
    datas: {
      cart: { mode: 'Delivery', branch: 'b', subtotal: 20, userAddress: 'home', customers: [], shipping },
      user: { id: '1', addresses: { home: { zipcode: 'h2j 3v2' }, work: { zipcode: 'H2T 3B2' } } },
    } as never,
  })
  // The chosen service is looked up at the time of the call, so this shows whether pageCheck has
  // dropped the old rate before it asks for the reasons.
  vimo.functions.btnsCheck = (() => (chosenService(vimo.datas.cart) ? [] : ['shipping_method_not_selected'])) as never
  // Home has to come first: both rounds share one cart, and the rate that work drops would be
  // missing for home.
  for (const [userAddress, page] of Object.entries({ home: '#!/complements', work: '#!/cart' })) {
    Object.assign(vimo.datas.cart, { userAddress })
    vimo.modules.cart.selectAddress.pageCheck()
    expect(location.hash).toBe(page)
  }
})

// The cart holds the counter, whose delivery is switched off. A retail site has no zones, so
// select takes the sender from senderTo and calls take at once, without searching, though the
// branch differs from that of the cart.
test('a parcel is sent by an outlet that sends any', () => {
  const outlet = (id: string, enabled: string): object => ({ id, configs: { modes: { Delivery: { enabled } } } })
  openSite({
    cfg: { site: { mode: 'retail' } },
    datas: {
      branchs: { counter: outlet('counter', 'false'), store: outlet('store', 'true') },
      cart: { mode: 'Delivery', branch: 'counter', customers: [] },
      user: { id: '1', type: 'user', addresses: { home: { geo_branchID: 'store' } } },
    } as never,
  })
  // select calls take through vimo.modules, which is why a spy put there catches it.
  const take = vi.spyOn(vimo.modules.cart.selectAddress, 'take').mockImplementation(async () => {})
  vimo.modules.cart.selectAddress.select('home')
  expect(take).toHaveBeenCalledWith({ branch: 'store', zone: undefined, address: 'home' })
  take.mockRestore()
})

// Branch b is already that of the cart, so goOnWith never gets to branchSelect. The zone has to
// change together with the address, from near to far, or the customer would pay the fee of his
// former zone.
test('the fee is that of the zone found for the address, also where the branch stays', async () => {
  const found = { geo_branchID: 'b', lastgeocoderesult: 'SUCCESS' }
  openSite({
    vars: { modes: ['Delivery'] },
    datas: {
      branchs: { b: { id: 'b' } },
      cart: { mode: 'Delivery', branch: 'b', zoneid: 'near', userAddress: 'home', duetime: 'asap', customers: [] },
      user: { id: '1', addresses: { home: { branch: { uid: 'b', zone: 'near' } }, work: found } },
    } as never,
  })
  const { cart } = vimo.modules
  // When the branch stays, goOnWith ends by updating the cart and redrawing its side panel.
  // Neither matters here, so both are mocked.
  vi.spyOn(cart, 'update').mockImplementation(() => {})
  Object.assign(cart, { side: { selectedAddress: vi.fn(), selectedBranch: vi.fn() } })
  await cart.selectAddress.take({ branch: 'b', zone: 'far', address: 'work' })
  expect(vimo.datas.cart).toMatchObject({ userAddress: 'work', zoneid: 'far' })
})

// isSearched decides: the street number 4210 has to occur in the searched text, and h2j2j5 has to
// equal H2J 2J5 once both are normalised. Then goThere takes the chosen branch with zone z.
// Otherwise it falls back on the nearest one, which the address names.
test('whoever has chosen among the branches that deliver to him keeps his choice, whichever is the nearest', async () => {
  const saved = { id: 'home', stnumber: '4210', zipcode: 'h2j2j5', branch: { uid: 'nearest', zone: 'n' } }
  const chosen = { id: 'chosen' }
  openSite({
    vars: { modes: ['Delivery'] },
    datas: {
      branchs: { chosen, nearest: { id: 'nearest' } },
      cart: { mode: 'Delivery', branch: 'chosen', duetime: 'asap', customers: [] },
      user: { id: '1', type: 'user' },
    } as never,
  })
  const { datas, modules } = vimo
  const { cart } = modules
  vi.spyOn(cart, 'update').mockImplementation(() => {})
  const select = vi.spyOn(cart.selectAddress, 'select')
  Object.assign(cart, { side: { selectedAddress: vi.fn(), selectedBranch: vi.fn() } })
  // Each round starts with a fresh copy of the address, as the first one keeps the chosen branch
  // with it. The record passed to goThere still names the nearest.
  const goThere = (full: string): void => {
    datas.user!.addresses = { home: structuredClone(saved) }
    datas.cart.searchOptions = { address: { full, zipcode: 'H2J 2J5' }, branch: chosen, zoneid: 'z' }
    cart.selectAddress.goThere(saved)
  }
  goThere('4210 Mont-Royal')
  await vi.waitFor(() => expect(datas.cart).toMatchObject({ branch: 'chosen', zoneid: 'z', userAddress: 'home' }))
  const data = { branch: 'chosen', zoneid: 'z', address: 'home' }
  // The branch of the cart stays, so no change of branch tells the server about the address:
  // tellServer has to.
  expect(vimo._emit).toHaveBeenCalledWith({ module: 'account', action: 'saveBranchToAddress', data })
  // Up to here the spy let calls through. For 99 Rachel, which lacks the number 4210, only the
  // arguments count.
  select.mockImplementation(() => {})
  goThere('99 Rachel')
  expect(select).toHaveBeenLastCalledWith('home', 'nearest', 'n')
  vi.restoreAllMocks()
})

// take changes nothing before settleMenu calls back. As that is mocked, the order can be looked at
// on both sides of the customer's decision.
test('an order that was to be fetched is brought to the address that its customer chooses, and stays as it is if he keeps his menu', async () => {
  const order = { mode: 'Carryout', branch: 'b', duetime: '720' }
  openSite({
    ...cover,
    vars: { modes: ['Delivery', 'Carryout'] },
    datas: {
      branchs: { b: { id: 'b' }, near: { id: 'near' } },
      cart: { ...order, customers: [] },
      user: { id: '1', type: 'user', addresses: { home: { branch: { uid: 'near', zone: 'z' } } } },
    } as never,
  })
  const { branchs, cart } = vimo.modules
  const settleMenu = vi.spyOn(branchs, 'settleMenu').mockImplementation(() => {})
  const branchSelect = vi.spyOn(branchs, 'branchSelect').mockImplementation(() => {})
  // The order belongs to b, not to near, so this starts a search, which the next line answers.
  cart.selectAddress.select('home', 'near', 'z')
  cart.selectAddress.selectBranchResult({ datas: { items: [{ id: 'near', status: 'in_zone', zoneid: 'z' }] } })
  await vi.waitFor(() => expect(settleMenu).toHaveBeenCalled())
  expect(vimo.datas.cart).toMatchObject(order)
  // Runs the callback that take has handed over, as if the customer had agreed to the other menu.
  // Only now does the mode become Delivery, and 720, for which near states no hours, gives way to
  // asap.
  settleMenu.mock.lastCall![1]()
  expect(vimo.datas.cart).toMatchObject({ mode: 'Delivery', duetime: 'asap', userAddress: 'home' })
  expect(branchSelect).toHaveBeenCalledWith('near', 'z', undefined)

  // Where a catering goes stands in its quotation.
  Object.assign(vimo.datas.cart, { mode: 'Catering' })
  cart.selectAddress.select('home', 'near', 'z')
  expect(location.hash).toBe('#!/cart')
  vi.restoreAllMocks()
})

/**
 * One window for each of the seven days. fill puts the same object in all seven places, so
 * changing one day would change them all.
 */
const always = Array(7).fill({ status: 'open', rows: [{ enabled: '1', start: 0, end: 0 }] })
/**
 * An offline restaurant differs in its online flag alone. Its only zone is z, so an address that
 * names another zone isn't served by it.
 */
const restaurant = (id: string, isOpen = true): object => ({
  ...{ id, online: isOpen, enabled: 1 },
  configs: { zones: { z: {} }, modes: { Delivery: { enabled: 'true', hours: always } } },
})
// The columns are the case, the branch of the order, restaurants that replace the usual ones, the
// branches that the search finds, and the one expected. In the first row the order has no branch
// and the kept one takes orders, so take is called without a search. In the others the order
// belongs to another branch or the kept one is offline, so the search decides.
test.each<[string, string | null, object, string[], string]>([
  ['the one that is kept with it', null, {}, [], 'kept'],
  ['that of the order, where it delivers there too', 'linked', {}, ['kept', 'linked'], 'linked'],
  ['the one that is kept with it, where that of the order delivers elsewhere', 'linked', {}, ['kept'], 'kept'],
  [
    'the other one, where the kept one is offline',
    null,
    { kept: restaurant('kept', false) },
    ['kept', 'linked'],
    'linked',
  ],
  [
    'the other one, where that of the order is offline',
    'linked',
    { linked: restaurant('linked', false) },
    ['kept', 'linked'],
    'kept',
  ],
])('an order to an address is made by %s', async (_who, branch, changed, found, expected) => {
  openSite({
    ...cover,
    datas: {
      branchs: { kept: restaurant('kept'), linked: restaurant('linked'), ...changed },
      cart: { mode: 'Delivery', branch, duetime: 'asap', customers: [] },
      user: { id: '1', type: 'user', addresses: { home: { id: 'home', branch: { uid: 'kept', zone: 'z' } } } },
    } as never,
  })
  const { selectAddress } = vimo.modules.cart
  const take = vi.spyOn(selectAddress, 'take').mockImplementation(async () => {})
  selectAddress.select('home', 'kept', 'z')
  const items = found.map((id) => ({ id, status: 'in_zone', zoneid: 'z' }))
  selectAddress.selectBranchResult({ datas: { items } })
  await vi.waitFor(() => expect(take).toHaveBeenCalledWith({ branch: expected, zone: 'z', address: 'home' }))
  take.mockRestore()
})

// The address names zone removed, which linked no longer has. The last two columns are the zone in
// the cart and the branch kept with the address afterwards. If only kept is found, the address
// gets that branch, but the cart, still with linked, is left without a zone.
test.each<[string, string[], string | null, string | undefined]>([
  ['it stays where its branch delivers there from another zone', ['linked', 'kept'], 'z', 'linked'],
  ['another branch is known where that doesn’t', ['kept'], null, 'kept'],
  ['nobody is known where nobody does', [], null, undefined],
])('an order into a zone that its merchant has removed: %s', async (_what, found, zoneid, server) => {
  const home = { id: 'home', lastgeocoderesult: 'SUCCESS', branch: { uid: 'linked', zone: 'removed' } }
  openSite({
    datas: {
      branchs: { kept: restaurant('kept'), linked: restaurant('linked') },
      cart: { mode: 'Delivery', branch: 'linked', userAddress: 'home', duetime: 'asap', customers: [] },
      user: { id: '1', type: 'user', addresses: { home } },
    } as never,
  })
  const { cart } = vimo.modules
  vi.spyOn(cart, 'update').mockImplementation(() => {})
  // The promise is awaited only after selectBranchResult has brought the answer. findServer writes
  // its result into this very record, which is read again below.
  const isFound = cart.selectAddress.findServer(home)
  const items = found.map((id) => ({ id, status: 'in_zone', zoneid: 'z' }))
  cart.selectAddress.selectBranchResult({ datas: { items } })
  expect(await isFound).toBe(true)
  expect([vimo.datas.cart.zoneid ?? null, home.branch?.uid]).toEqual([zoneid, server])
  vi.restoreAllMocks()
})

// The branch closed is not among those of the site, so delivers refuses it and select searches,
// whatever zone was passed along.
test('an address whose branch is no more is searched anew', () => {
  $.fn.modal = vi.fn() as never
  Object.assign(globalThis, { locales: {} })
  openSite({
    forms: { bindFields: { all() {} } },
    datas: {
      branchs: { b: { id: 'b' } },
      user: { id: '1', type: 'user', addresses: { home: { branch: { uid: 'closed' } } } },
    } as never,
  })
  vimo.modules.cart.selectAddress.select('home', 'closed', 'near')
  const search = { id: 'home', mode: 'Delivery' }
  expect(vimo._emit).toHaveBeenCalledWith(expect.objectContaining({ action: 'searchByAddress', datas: { search } }))
})
