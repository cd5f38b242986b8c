/*
 * Plays the page that frames the shop: `iframeApi` is replaced by a function that returns a host,
 * whose `msg` mostly collects the texts sent to it, and `tell` speaks for that host through the
 * other end of the channel. After `start`, the tests check who may hear, what is passed on and in
 * which order, and where incoming messages go. Others check that failures of the host or its
 * scroll script hold nothing up. Stubbed globals are taken back after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from './fixture'
import { isFramedByStranger, parentFrame, startMsgApi } from './parentFrame'
import { vimo } from './vimo'

const heard: string[] = []
const host = { msg: (text: string) => void heard.push(text) }
const start = async (ready?: (main: unknown) => void): Promise<void> => {
  startMsgApi(ready)
  // The channel's code is loaded by a dynamic import, so it isn't there yet when `startMsgApi`
  // returns.
  await vi.dynamicImportSettled()
}
/**
 * Goes through JSON text, as the host would send it. Before the channel is open there is no
 * `_child`, and the message is dropped without an error.
 */
const tell = (message: unknown): void => vimo.msgApi._child?.msg(JSON.stringify(message))

beforeEach(() => {
  heard.length = 0
  // `vimo` is shared by the tests, and a history left over would be told to the next host as its
  // page.
  delete vimo._pagesHistory
  openSite({
    cfg: { settings: { parentOrigins: ['https://good.com', 'https://slash.com/', '*'] } },
    datas: { options: { mode: 'restaurant' }, user: null },
  })
  vimo.log = vi.fn()
  vi.spyOn(console, 'log').mockImplementation(() => {})
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

function frameIn(origin: string): void {
  // Any object other than the window itself makes the shop look framed.
  vi.stubGlobal('parent', {})
  vi.stubGlobal('location', { ancestorOrigins: [origin] })
}

test.each([
  ['https://good.com', true],
  ['https://slash.com', true],
  ['https://good.com.evil.com', false],
  ['https://shop.good.com', false],
  ['http://good.com', false],
  ['https://good.com:8443', false],
  ['*', false],
])('a page of %s hears the client: %s', async (origin, hears) => {
  frameIn(origin)
  const library = vi.fn(async () => host)
  vi.stubGlobal('iframeApi', library)
  await start()
  vimo.msgApi.send({ module: 'session', action: 'set', datas: { user: { email: 'a@b.ca' } } })
  // For an origin that isn't listed, the library isn't even called, so no channel exists that
  // could carry the address.
  expect(library).toHaveBeenCalledTimes(hears ? 1 : 0)
  expect(heard.length > 0).toBe(hears)
})

test('a page that the deployment doesn’t list gets no shop in its frame, where it lists any', () => {
  const isStrange = (origin: string): boolean => {
    frameIn(origin)
    return isFramedByStranger()
  }
  expect(['https://good.com', 'https://evil.com'].map(isStrange)).toEqual([false, true])
  // The browser doesn't tell who it is.
  vi.stubGlobal('location', {})
  expect(isFramedByStranger()).toBe(false)
  // An empty list shuts nobody out.
  vimo.cfg.settings!.parentOrigins = []
  expect(isStrange('https://evil.com')).toBe(false)
})

test('a host hears whose session it is and which page shows, whether they begin before or after the channel', async () => {
  vi.stubGlobal('iframeApi', async () => host)
  const page = { hash: '/cart' }
  // No user yet, a visitor without an id, and a customer. The first yields nothing beyond the
  // opening message, the second `user: null`, the third a name and an address, without `id` and
  // `phone`.
  for (const user of [null, {}, { id: 'a', firstname: 'Ann', email: 'a@b.ca', phone: '418' }]) {
    heard.length = 0
    vimo.datas.user = user
    vimo._pagesHistory = user ? ([{ data: '/home' }, { data: page.hash }] as never) : undefined
    await start()
    await vi.waitFor(() => expect(heard.length).toBeGreaterThan(0))
    // The first text is the channel's own opening message. The page told is the last entry of the
    // history, "/cart", not "/home".
    expect(heard.slice(1).map((text) => JSON.parse(text).datas)).toEqual(
      user ? [user.id ? { user: { firstname: 'Ann', email: 'a@b.ca' }, isGuest: false } : { user: null }, page] : [],
    )
  }
})

test('the channel begins with its own message, loses earlier ones and passes on nothing but the message', async () => {
  vi.stubGlobal('iframeApi', async () => host)
  const ready = vi.fn()
  // Not awaited, so that the next message is sent while the channel is still loading and gets
  // lost.
  void start(ready)
  vimo.msgApi.send({ module: 'cart', action: 'empty' })
  await vi.waitFor(() => expect(heard).toEqual(['{"module":"system","action":"init"}']))
  expect(ready).toHaveBeenCalledExactlyOnceWith(host)
  vimo.msgApi.send({ module: 'cart', action: 'mode', datas: { mode: 'Carryout' }, sessionid: 'secret' } as never)
  // Compared as text, so that an additional member such as `sessionid` would show.
  expect(heard[1]).toBe('{"module":"cart","action":"mode","datas":{"mode":"Carryout"}}')
})

test.each([
  () => {
    throw new Error('broken host')
  },
  () => Promise.reject(new Error('broken host')),
])('a host that fails holds up nobody', async (msg) => {
  const complain = vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.stubGlobal('iframeApi', async () => ({ msg }))
  await start()
  // The opening message fails first. The second complaint shows that sending goes on after it and
  // throws nothing at the caller.
  await vi.waitFor(() => expect(complain).toHaveBeenCalledTimes(1))
  vimo.msgApi.send({ module: 'cart', action: 'empty' })
  await vi.waitFor(() => expect(complain).toHaveBeenCalledTimes(2))
})

test('a host is heard also where the file for it has got lost on the way', async () => {
  vi.useFakeTimers()
  const openChannel = vi.fn(async () => {})
  let tries = 0
  vi.doMock('./frameChannel', () => {
    // The first three loads fail and the fourth succeeds. The count must then stay at 4, though
    // the loop below runs on for ten seconds.
    if (++tries < 4) throw new Error('no network')
    return { openChannel }
  })
  vi.stubGlobal('iframeApi', async () => host)
  await start()
  for (let second = 0; second < 10; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    // Advancing the fake clock starts the next try, but the import settles outside that clock.
    await vi.dynamicImportSettled()
  }
  expect([tries, openChannel.mock.calls.length]).toEqual([4, 1])
  vi.doUnmock('./frameChannel')
  vi.useRealTimers()
})

test('what the host says before the options have come waits for them, in its order', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('iframeApi', async () => host)
  const heard = vi.fn()
  // Options without a `mode` count as not yet there, so "a" and "b" are held back.
  Object.assign(vimo, { datas: { options: {} }, modules: { some: { routeMsg: heard } } })
  await start()
  for (const action of ['a', 'b']) tell({ module: 'some', action })
  expect(heard).not.toHaveBeenCalled()
  Object.assign(vimo.datas.options, { mode: 'restaurant' })
  // Long enough for the waiting messages to be passed on, so that "c" can't overtake them.
  vi.advanceTimersByTime(20)
  tell({ module: 'some', action: 'c' })
  expect(heard.mock.calls.map(([{ action }]) => action)).toEqual(['a', 'b', 'c'])
  vi.useRealTimers()
})

test('a message of the host goes to the member that it names, one for the kiosk to nobody else', async () => {
  const [root, module, kiosk] = [vi.fn(), vi.fn(), vi.fn()]
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('iframeApi', async () => host)
  vi.stubGlobal('_kiosk', { msgApi: { routeEvent: kiosk } })
  // `someRoot` stands both on `vimo` itself and among its modules: the one on `vimo` has to win.
  Object.assign(vimo, {
    someRoot: { routeMsg: root },
    modules: { someRoot: { routeMsg: module }, some: { routeMsg: module } },
  })
  await start()
  tell({ module: 'someRoot', action: 'a' })
  expect([root, module, kiosk].map((one) => one.mock.calls.length)).toEqual([1, 0, 0])
  tell({ module: 'some', action: 'a' })
  tell({ module: 'some', action: 'a', _kiosk: true })
  expect([root, module, kiosk].map((one) => one.mock.calls.length)).toEqual([1, 1, 1])
  // Each object inherits a `constructor`, which mustn't pass for a module. `null` and "text" are
  // valid JSON but no messages. With the text that isn't JSON, that makes five warnings.
  for (const message of [{ module: 'constructor' }, { module: 'nobody' }, null, 'text']) tell(message)
  vimo.msgApi._child?.msg('no JSON')
  expect(warn).toHaveBeenCalledTimes(5)
  expect(vimo.log).not.toHaveBeenCalled()
})

test('the host page scrolls where its script allows it, and holds nothing up where that fails', async () => {
  // Without `parentIFrame` nothing happens, not even an entry in the log.
  parentFrame.scroll(10)
  const scrollTo = vi.fn()
  vi.stubGlobal('parentIFrame', { scrollTo })
  parentFrame.scroll(20)
  expect(scrollTo.mock.calls).toEqual([[0, 20]])
  // Other releases of it have no such member.
  vi.stubGlobal('parentIFrame', {})
  expect(() => parentFrame.scroll(30)).not.toThrow()
  vi.stubGlobal('parentIFrame', { scrollTo: () => Promise.reject(new Error('later')) })
  parentFrame.scroll(40)
  // One warning for the missing member and one for the rejected promise, which comes later and
  // therefore has to be waited for.
  await vi.waitFor(() => expect(vi.mocked(vimo.log).mock.calls.map(([level]) => level)).toEqual(['W', 'W']))
})
