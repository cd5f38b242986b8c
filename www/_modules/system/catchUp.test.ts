/*
 * Puts a small site together with openSite, lets an outage end or another tab write to storage,
 * and checks what the page does then. Outages go through catchUp, failed pages through
 * showUnavailable; for a second tab, a newer cart or session is put into storage and takeOver, an
 * event or a fresh import makes the page notice. Results are read from spies and from
 * vimo.datas.cart. The catchUp module acts as soon as it is first loaded, so the tests import it
 * themselves, and location, document and its listeners carry over from one test to the next.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import { emptyCart } from '../../core/state'
import { openStore } from '../../core/storage'
import { vimo } from '../../core/vimo'
import { agree, kept, store } from '../cart/storing'
import { heldRecords } from '../sessions/start'
import { showUnavailable } from './screens'

/**
 * The factory of vi.mock runs before the rest of the file, so the spy has to be hoisted to exist
 * by then. It also stays one and the same when the modules are reset, so calls from each fresh
 * copy are counted together.
 */
const startAnew = vi.hoisted(() => vi.fn())
// Only startAnew is replaced: heldRecords has to stay real, as catchUp compares what it returns.
vi.mock('../sessions/start', async (original) => ({ ...(await original<object>()), startAnew }))
vi.mock('../cart/modules/update/clock', () => ({ followClock: () => {} }))
afterEach(() => {
  vi.useRealTimers()
})

// Both rounds pass through the same two waits, first for new records, then for the cart. In the
// first the link is lost before the cart is done, so done() returns early and isBehind stays true;
// the second runs to its end and clears it.
test('an outage in the middle of catching up begins it anew, and nobody orders before it is done', async () => {
  let finish = (): void => {}
  const update = vi.fn((_options: object, then: () => void) => {
    finish = then
  })
  openSite({
    vars: { isBehind: true },
    modules: { cart: { isEmpty: () => false, update }, promos: { _datas: { promos: {} } } },
  })
  // Without a mode renewProducts takes the cart as worked out and never calls update, so finish
  // would do nothing.
  vimo.datas.cart.mode = 'Carryout'
  const { catchUp } = await import('./catchUp')
  vi.useFakeTimers()
  const comeBack = (): void => {
    vimo.socketStatus = 'Connected'
    // The records held now are passed as the former ones. They are compared by identity, so new
    // objects must take their place before the wait ends, even if they are just as empty.
    catchUp(heldRecords())
    // The server sends its records anew.
    Object.assign(vimo.datas, { options: {}, branchs: {} })
    vimo.modules.promos._datas.promos = { demo: {} }
    // The wait looks again every 50 ms, so one such step is enough to notice the new records.
    vi.advanceTimersByTime(50)
  }
  const isBehind = (): unknown => {
    finish()
    vi.advanceTimersByTime(50)
    return vimo.vars.isBehind
  }
  comeBack()
  vimo.socketStatus = 'disconnect'
  expect(isBehind()).toBe(true)
  comeBack()
  expect(isBehind()).toBe(false)
  expect(update).toHaveBeenCalledTimes(2)
})

test('after an outage only the products that the customer looks at are asked for, each once', async () => {
  const ids = ['seen', 'far']
  const load = vi.fn()
  const inView = new Map<Element, () => void>()
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(private readonly tell: (entries: object[]) => void) {}
      /**
       * Keeps for each watched element a function that reports it as visible. Calling that
       * function is how the test scrolls to a product.
       */
      observe = (target: Element): unknown => inView.set(target, () => this.tell([{ isIntersecting: true, target }]))
      unobserve = (target: Element): unknown => inView.delete(target)
    },
  )
  document.body.innerHTML = ids.map((id) => `<p data-productid="${id}"></p>`).join('')
  openSite({
    datas: { products: Object.fromEntries(ids.map((id) => [id, { id }])) },
    modules: { cart: { isEmpty: () => true }, products: { single: { load } } },
  })
  const { catchUp } = await import('./catchUp')
  vi.useFakeTimers()
  // With undefined as every former record, whatever the site holds counts as new.
  catchUp(heldRecords().map(() => undefined))
  // Covers the longest way to the products: up to 10 seconds for the records, then up to 3 seconds
  // of random spread. Even then nothing is loaded, because no element has been reported as
  // visible.
  vi.advanceTimersByTime(20_000)
  expect(load).not.toHaveBeenCalled()
  inView.get(document.querySelector('[data-productid="seen"]')!)!()
  expect(load.mock.calls).toEqual([[['seen']]])
  vi.unstubAllGlobals()
})

// Every new try fails again, as showAgain calls showUnavailable. The waits are 2 seconds, then 4,
// then 8, and 2 again once _lastSocketLoss has changed.
test('a page that could not be had opens by itself once the link is back, each time a little later', async () => {
  await import('./catchUp')
  const showAgain = vi.fn(() => showUnavailable('tryLater'))
  // The message must really stand in the document: tryLater remembers its element and gives up
  // once that is no longer connected.
  const outContent = (html: string): void => void (document.body.innerHTML = html)
  const system = { title: { set: () => {} }, hideAllPages: () => {}, outContent, showAgain }
  openSite({ modules: { system }, scrollTo: () => {} })
  vi.useFakeTimers()
  vimo.socketStatus = 'disconnect'
  showUnavailable('tryLater')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(showAgain).not.toHaveBeenCalled()
  vimo.socketStatus = 'Connected'
  await vi.advanceTimersByTimeAsync(500)
  expect(showAgain).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(3000)
  expect(showAgain).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(1000)
  expect(showAgain).toHaveBeenCalledTimes(2)
  vimo.vars._lastSocketLoss = 1
  // The wait of 8 seconds was set before the loss changed, so it still runs out in full. The try
  // after it sees another loss and starts again at 2 seconds, which makes four calls in all.
  await vi.advanceTimersByTimeAsync(8000 + 2000)
  expect(showAgain).toHaveBeenCalledTimes(4)
  // Its customer has gone on.
  document.body.textContent = ''
  await vi.advanceTimersByTimeAsync(60_000)
  expect(showAgain).toHaveBeenCalledTimes(4)
})

test('a guest whose other tab has gone on to another branch stays who he is, and sees that branch', async () => {
  const showAgain = vi.fn()
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  Object.assign($.fn, { modal: () => {} })
  openSite({
    storage: openStore('guest'),
    modules: {
      branchs: { updateSelectedBranchInfos: () => {}, _fcts: { getCentralMenuBranch: () => 'menu' } },
      cart: { reprice: () => {}, update: () => {} },
      system: { showAgain },
    },
  })
  const { takeOver } = await import('./catchUp')
  // The record here has storedAt 1 and the stored cart 2, with another branch and mode, so each
  // call meets an order that has moved elsewhere.
  const come = (who: object): object => {
    vimo.datas.cart = { ...emptyCart(), branch: 'near', mode: 'Delivery', storedAt: 1, ...who }
    vimo.storage.setItem(
      'vimo.demo.cart',
      JSON.stringify({ ...emptyCart(), branch: 'far', mode: 'Carryout', storedAt: 2 }),
    )
    agree()
    takeOver()
    return vimo.datas.cart
  }
  const guest = { guest: true, guestInfos: { signup: { firstname: 'Zoé' } } }
  expect(come(guest)).toMatchObject({ branch: 'far', mode: 'Carryout', ...guest })
  // A guest gets the page drawn again, since a reload would make him say once more who he is.
  // Without guest in the record, the same change reloads the page.
  expect([showAgain.mock.calls.length, reload.mock.calls.length]).toEqual([1, 0])
  come({})
  expect(reload).toHaveBeenCalledOnce()
  // Whoever has signed out there takes nothing from the guest; what was ordered there isn't ordered here once more.
  const items = [{ id: 'pizza', qty: 1 }]
  // The index gives storedAt 1 and then 2 in storage, both above the -1 of this tab. With isLeft
  // only storedAt is taken over and the pizza stays; without it the empty cart replaces the order.
  for (const [storedAt, isLeft] of [true, false].entries()) {
    vimo.datas.cart = { ...emptyCart(), ...guest, customers: [{ crow: 0, items }], storedAt: -1 }
    vimo.storage.setItem('vimo.demo.cart', JSON.stringify({ ...emptyCart(), isLeft, storedAt: storedAt + 1 }))
    agree()
    takeOver()
    expect(vimo.datas.cart.customers[0]!.items).toEqual(isLeft ? items : [])
  }
  // The other way round, somebody with an account keeps the address that he has chosen.
  vimo.datas.cart = { ...emptyCart(), userAddress: 'home', storedAt: 1 }
  vimo.storage.setItem('vimo.demo.cart', JSON.stringify({ ...emptyCart(), ...guest, duetime: '600', storedAt: 3 }))
  agree()
  takeOver()
  expect(vimo.datas.cart).toMatchObject({ duetime: '600', userAddress: 'home' })
})

test('whoever follows his order goes on seeing it when the next one is begun in another tab', async () => {
  const load = vi.fn()
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  // A method that is already spied on may give back the same spy with its earlier calls, and the
  // counts below start from zero.
  reload.mockClear()
  openSite({
    storage: openStore('next order'),
    modules: {
      branchs: { updateSelectedBranchInfos: () => {}, _fcts: { getCentralMenuBranch: () => 'menu' } },
      cart: { reprice: () => {}, update: (_options: object, then: () => void) => then(), side: { display: () => {} } },
      checkout: { load },
    },
  })
  const { takeOver } = await import('./catchUp')
  const begin = (page: string, branch: string): number[] => {
    document.body.innerHTML = page
    location.hash = '#!/checkout'
    vimo.datas.cart = { ...emptyCart(), branch: 'near', storedAt: 1 }
    const customers = [{ crow: 0, items: [{ id: 'pizza', qty: 1 }] }]
    vimo.storage.setItem('vimo.demo.cart', JSON.stringify({ ...emptyCart(), branch, customers, storedAt: 2 }))
    agree()
    takeOver()
    return [load.mock.calls.length, reload.mock.calls.length]
  }
  const followed = '<div class="orderPage"></div>'
  // The counts add up over the four calls. An orderPage on screen prevents both reactions; without
  // it the same branch loads the checkout, and another one reloads the page before the cart is
  // updated.
  expect([begin(followed, 'near'), begin(followed, 'far'), begin('', 'near'), begin('', 'far')]).toEqual([
    [0, 0],
    [0, 0],
    [1, 0],
    [1, 1],
  ])
  // The address outlives the test, and takeOver and done() both decide by it.
  location.hash = ''
})

test('an order keeps its new address though another tab has not heard of that yet', async () => {
  const renew = vi.fn()
  openSite({
    _socket: { renew },
    datas: { user: { id: 'u', addresses: { home: { id: 'home' } } } },
    storage: openStore('new address'),
    modules: { branchs: { updateSelectedBranchInfos: () => {} }, cart: { reprice: () => {}, update: () => {} } },
  })
  const { takeOver } = await import('./catchUp')
  // The index is also the number of renewals expected: none for home, which the list has, and one
  // for new, which it lacks.
  for (const [times, userAddress] of ['home', 'new'].entries()) {
    vimo.datas.cart = { ...emptyCart(), storedAt: 1 }
    vimo.storage.setItem('vimo.demo.cart', JSON.stringify({ ...emptyCart(), userAddress, storedAt: 2 }))
    agree()
    takeOver()
    expect(vimo.datas.cart.userAddress).toBe(userAddress)
    expect(renew).toHaveBeenCalledTimes(times)
  }
  // As long as the list is on its way, no address passes for one that is gone.
  expect(vimo.datas.user).toEqual({ id: 'u' })
})

test('who changes an unpaid order in one tab can have what the server holds for it in the others too', async () => {
  const update = vi.fn()
  openSite({
    datas: { products: { pizza: { id: 'pizza', stock: { units: 0 } } } },
    storage: openStore('unpaid order'),
    modules: {
      branchs: { updateSelectedBranchInfos: () => {} },
      cart: { reprice: () => {}, update: () => {} },
      products: { stock: { update } },
    },
  })
  const { takeOver } = await import('./catchUp')
  vimo.datas.cart = { ...emptyCart(), storedAt: 1 }
  const changing = { unCompletedOrder: 'unpaid', held: { branch: null, units: { pizza: 2 } } }
  vimo.storage.setItem('vimo.demo.cart', JSON.stringify({ ...emptyCart(), ...changing, storedAt: 2 }))
  agree()
  takeOver()
  expect(update.mock.calls).toEqual([[{ datas: { id: 'pizza', units: 0 } }]])
})

test('what a customer changes of his account in one tab, the others ask for once he looks at them', async () => {
  const renew = vi.fn()
  const user = { id: 'u', type: 'user' }
  openSite({ _socket: { renew }, datas: { user }, storage: openStore('account') })
  await import('./catchUp')
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  // A plain event with a key will do, as the listener reads nothing else. The page is hidden, so
  // the change is only remembered.
  dispatchEvent(Object.assign(new Event('storage'), { key: 'account/vimo.demo.account.changedAt' }))
  expect(renew).not.toHaveBeenCalled()
  hidden.mockRestore()
  // The first look renews the account and clears the mark, so the second asks for nothing.
  for (const _ of ['first', 'second']) document.dispatchEvent(new Event('visibilitychange'))
  expect(renew).toHaveBeenCalledOnce()
})

test('a tab that another one has overtaken while both started joins its session', async () => {
  // Only a fresh copy of the module runs wake() on import. Earlier copies keep their listeners,
  // which does no harm as no event is dispatched from here on.
  vi.resetModules()
  openSite({ storage: openStore('test'), vars: { sessionID: 'own' } })
  vimo.storage.setItem('vimo.demo.sessionid', 'own')
  await import('./catchUp')
  expect(startAnew).not.toHaveBeenCalled()
  vimo.storage.setItem('vimo.demo.sessionid', "the other one's")
  vi.resetModules()
  await import('./catchUp')
  expect(startAnew).toHaveBeenCalledOnce()
})

test('a guest whose order has left goes on hearing of it, whoever comes to another tab; there his cart is empty', async () => {
  vi.resetModules()
  startAnew.mockClear()
  openSite({
    storage: openStore('guest'),
    vars: { sessionID: 'own' },
    datas: { branchs: {}, user: { id: 'g', type: 'guest' } },
  })
  vimo.storage.setItem('vimo.demo.sessionid', "the next one's")
  const ordered = { crow: 0, items: [{ id: 'pizza', qty: 1 }] }
  vimo.storage.setItem('vimo.demo.cart', JSON.stringify({ ...emptyCart(), customers: [ordered] }))
  store(true)
  await import('./catchUp')
  // The stored session is another one, as in the test before, yet this guest's tab does not start
  // anew.
  expect(startAnew).not.toHaveBeenCalled()
  expect(kept()!.customers).toEqual(emptyCart().customers)
})
