import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { Server } from 'socket.io'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Demo, startDemo } from '../../demo/server'
import { comes, openSite } from './fixture'
import './time/serverClock'
import { getLocale } from './functions/language/texts'
import './logs'
import { join, later } from './late'
import type { EventMessage } from './protocol'
import { request } from './request'
import './socket'
import './socket/hooks'
import './socket/orders'
import texts from './socket/locales.json'
import { vimo } from './vimo'

/** The link runs against a real server: time is the clock's own, and jumps where a test says so. */
let demo: Demo
const jump = (milliseconds: number): Promise<unknown> => vi.advanceTimersByTimeAsync(milliseconds)
const connected = (): Promise<void> => comes(() => expect(vimo.socketStatus).toBe('Connected'))
/** The server lives by the real time: its answer takes a moment of that. */
const answered = (): Promise<void> => comes(() => expect(Object.keys(vimo._socket.callBacks._persists)).toEqual([]))
const routed = vi.fn()

/** The link itself, not a silent one. */
const { _emit } = vimo

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], shouldAdvanceTime: true })
  document.body.innerHTML = ''
  demo = await startDemo()
  openSite({
    _emit,
    cfg: { version: '3', about: { version: { versionName: '4' } } },
    serverurl: demo.url,
    vars: { namespace: 'web', sessionID: 'kept', _lastSocketLoss: null },
    modules: { branchs: { routeEvent: routed } },
  })
  vimo._socket.connect()
  await connected()
})
afterEach(async () => {
  vimo.socket?.disconnect()
  vimo._socket.callBacks.stopResending()
  for (const pending of Object.values(vimo._socket.callBacks._persists)) pending.drop()
  await demo.stop()
  vi.useRealTimers()
  vi.clearAllMocks()
})

const settle = (): Promise<unknown> => new Promise((resolve) => setImmediate(resolve)).then(() => jump(50))

test('every reply reaches the callback of its request, until a minute after the last one', async () => {
  const held = demo.hold('core/getTime')
  const got: string[] = []
  for (const name of ['one', 'two']) request('core/getTime', undefined, () => got.push(name))
  await comes(() => expect(held.waiting).toBe(2))
  held.release('reversed')
  await comes(() => expect(got).toEqual(['two', 'one']))

  const { cback } = demo.received[0]!.request
  const late = (): boolean => vimo._socket.callBacks.route({ module: 'core', action: 'getTime', cback })
  vi.advanceTimersByTime(50_000)
  expect(late()).toBe(true)
  vi.advanceTimersByTime(50_000)
  expect(late()).toBe(true)
  expect(got).toEqual(['two', 'one', 'one', 'one'])
  vi.advanceTimersByTime(61_000)
  expect(late()).toBe(false)
})

test('who answers for a sub-module finds the callback’s id where the callback was, and may answer there', async () => {
  const reply = vi.fn()
  vimo._emit({ module: 'cart', action: 'event', datas: { module: 'catering', action: 'ask', cback: reply } })
  await comes(() => expect(demo.received).toHaveLength(1))
  const { module, action, datas } = demo.received[0]!.request
  const answer = { ...(datas as { cback: number }), datas: 'yes' }
  expect(vimo._socket.callBacks.route({ module, action, datas: answer })).toBe(true)
  expect(reply).toHaveBeenCalledWith('yes', undefined)
})

test('what no callback waits for goes to its module, whatever another message did', async () => {
  routed.mockImplementationOnce(() => {
    throw new Error('broken')
  })
  demo.push('branchs/branchStatusChange', { id: 'a' })
  demo.push('nobody/knows' as never, {} as never)
  demo.push('branchs/branchStatusChange', { id: 'b' })
  await comes(() => expect(routed).toHaveBeenCalledTimes(2))
  expect(routed.mock.lastCall![0]).toMatchObject({ action: 'branchStatusChange', datas: { id: 'b' } })
  expect(vimo.log).toHaveBeenCalledWith('E', 'broken on modules.branchs.routeEvent')

  // An id that a module gave itself, even one that names something every record has.
  vimo._emit({ module: 'branchs', action: 'ask', cback: 'constructor' })
  demo.disturb('branchs/ask' as never, { reply: {} })
  await comes(() => expect(routed.mock.lastCall![0]).toMatchObject({ cback: 'constructor' }))
})

test('after an outage only unanswered requests go out again, in their order, half a second apart', async () => {
  const reply = vi.fn()
  const broken = vi.fn(() => {
    throw new Error('broken')
  })
  request('core/getTime', undefined, broken)
  await comes(() => expect(broken).toHaveBeenCalled())
  demo.disturb('core/getUUID', { drop: true, times: 3 })
  request('core/getUUID', undefined, reply)
  request('core/getUUID', undefined, reply, 'once')
  const inner = (): EventMessage => ({
    module: 'core',
    action: 'event',
    datas: { module: 'core', action: 'inner', cback: reply },
  })
  vimo._emit(inner())
  // What charges or creates something may be marked around the record that holds the callback.
  vimo._emit({ ...inner(), cbackNoRetry: true })
  request('core/getUUID', undefined, reply)
  await comes(() => expect(demo.received).toHaveLength(6))

  demo.cut()
  await comes(() => expect(vimo.socketStatus).toBe('disconnect'))
  expect(vimo.vars._lastSocketLoss).toBeGreaterThan(0)
  vimo.vars.sessionID = 'new'
  demo.received.length = 0
  await connected()
  await jump(4500)
  expect(demo.received).toEqual([])
  await jump(600)
  await comes(() => expect(demo.received.map((one) => one.request.sessionid)).toEqual(['new']))
  await jump(2000)
  await comes(() => expect(reply).toHaveBeenCalledTimes(2))
  expect(demo.received.map((one) => one.name)).toEqual(['core/getUUID', 'core/core/inner', 'core/getUUID'])
  expect(broken).toHaveBeenCalledTimes(1)
})

test('what charges or creates something is refused without a link, and never sent later', async () => {
  const reply = vi.fn()
  const ask = (): boolean => request('core/getUUID', undefined, reply, 'once')
  const opened = vimo.socket
  vimo.socket = null
  expect(ask()).toBe(false)
  vimo.socket = opened

  const restarted = demo.restart(300)
  await comes(() => expect(vimo.socketStatus).toBe('disconnect'))
  expect([ask(), ask()]).toEqual([false, false])
  // So is what a sub-module asks, though its mark lies deeper.
  const inner = { module: 'core', action: 'inner', cbackNoRetry: true }
  expect(vimo._emit({ module: 'core', action: 'event', datas: inner })).toBe(false)
  request('core/getTime', undefined)
  await restarted
  await jump(3000)
  await connected()
  expect(ask()).toBe(true)
  await comes(() => expect(reply).toHaveBeenCalledTimes(1))
  await jump(10_000)
  expect(demo.received.map(({ name }) => name)).toEqual(['core/getTime', 'core/getUUID'])
})

test('the link comes back when the server has been away, and an attempt that fails is no new loss', async () => {
  const restarted = demo.restart(300)
  await comes(() => expect(vimo.socketStatus).toBe('disconnect'))
  const loss = vimo.vars._lastSocketLoss
  await jump(1500)
  await comes(() => expect(vimo.socketStatus).toBe('connect_failed'))
  expect(vimo.vars._lastSocketLoss).toBe(loss)
  await restarted
  await jump(3000)
  await connected()
})

test.each([
  ['slept', 'resume'],
  ['has changed its network', 'online'],
])('a device that %s finds out at once that the server has hung up', async (_, event) => {
  const session = vi.spyOn(vimo.system.socket, 'connected').mockClear()
  // Timers stand still while a device sleeps, its clock doesn't.
  const woken = Date.now() + 60_000
  vi.setSystemTime(woken)
  document.dispatchEvent(new Event(event))
  await comes(() => expect(vimo.socketStatus).toBe('disconnect'))
  expect(Date.now() - woken).toBeLessThan(2000)
  await connected()
  expect(session).toHaveBeenCalledTimes(1)
  await comes(() => expect(demo.received.map(({ name }) => name)).toEqual(['core/getTime']))
})

test.each([
  ['is lost', () => demo.cut()],
  ['is renewed', () => vimo._socket.renew()],
])(
  'a device whose link %s, and whose network goes just then, begins another attempt when it wakes up',
  async (_, end) => {
    demo.network.slow(Number.POSITIVE_INFINITY)
    end()
    await comes(() => expect(vimo.socket!.connected).toBe(false))
    await jump(2000)
    // What is on its way by then never arrives.
    await pause(200)
    demo.network.slow(0)
    const woken = Date.now()
    document.dispatchEvent(new Event('resume'))
    await comes(() => expect(vimo.socket!.connected).toBe(true))
    expect(Date.now() - woken).toBeLessThan(2000)
  },
)

test('a link that dies without closing is noticed within 20 s; one on which nobody has anything to say stays', async () => {
  const lost = vi.fn()
  vimo.socket!.on('disconnect', lost)
  for (let second = 0; second < 40; second += 2) {
    await jump(2000)
    await answered()
  }
  expect(lost).not.toHaveBeenCalled()
  demo.network.swallow()
  await jump(20_000)
  expect(lost).toHaveBeenCalledOnce()
  demo.network.pass()
  await jump(10_000)
  await connected()
})

test('the link comes back from a server that refuses it or closes it', async () => {
  const http = createServer()
  const server = new Server(http)
  let full = true
  const came = vi.fn()
  server.of('/web').use((_socket, next) => next(full ? new Error('full') : undefined))
  server.of('/web').on('connection', came)
  await new Promise<void>((resolve) => http.listen(0, resolve))
  vimo.socket!.disconnect()
  vimo.serverurl = `http://localhost:${(http.address() as AddressInfo).port}`
  vimo._socket.connect()
  await comes(() => expect(vimo.socketStatus).toBe('connect_failed'))
  full = false
  await jump(5000)
  await connected()
  server.of('/web').disconnectSockets()
  await comes(() => expect(vimo.socketStatus).toBe('disconnect'))
  await jump(5000)
  await connected()
  expect(came).toHaveBeenCalledTimes(2)
  await server.close()
})

test('the control channel hears the process that serves the session, and spares an order that is being sent', async () => {
  const heard = vi.spyOn(vimo.system.socket, 'systemevent')
  const closed = vi.fn()
  vimo.socket!.on('disconnect', closed)
  demo.control('restart')
  await settle()
  expect(heard).not.toHaveBeenCalled()

  vimo.vars.svrPID = 12
  vimo.datas.sendingOrder = true
  demo.control('restart', undefined, { pid: '12' })
  await comes(() => expect(heard).toHaveBeenCalledTimes(1))
  await jump(10_000)
  expect(closed).not.toHaveBeenCalled()
  vimo.datas.sendingOrder = false
  await jump(1000)
  expect(closed).toHaveBeenCalledTimes(1)
  await jump(700)
  await connected()

  vimo.datas.sendingOrder = true
  demo.control('disconnect', undefined, { pid: 12, force: true })
  await comes(() => expect(closed).toHaveBeenCalledTimes(2))
})

test('the control channel shows toasts and messages, and bans an address', async () => {
  const [toast, show, reload] = [vi.fn(), vi.fn(), vi.spyOn(location, 'reload').mockImplementation(() => {})]
  const told = vi.fn()
  vi.stubGlobal('alert', told)
  Object.assign(vimo, { toastr: toast })
  Object.assign(vimo.layout, { messages: { process: show } })
  vimo.functions.language = { getLocale } as typeof vimo.functions.language
  vi.stubGlobal('locales', texts)
  vimo.cfg.supportPhone = '1 800 555-0100'
  const unnamed = { pid: null }
  demo.control('toastr', { type: 'info', message: 'Hello' }, unnamed)
  demo.control('toastr', { type: 'error', message: 'No oven', title: 'Sorry' }, unnamed)
  demo.control('messages', { m: { info: 'Soon' } }, unnamed)
  demo.control('ipBanned', undefined, unnamed)
  await comes(() => expect(reload).toHaveBeenCalledTimes(1))
  expect(toast.mock.calls).toEqual([
    ['info', 'Hello'],
    ['error', 'Sorry', 'No oven'],
  ])
  expect(vimo.datas.messages).toEqual({ m: { info: 'Soon' } })
  expect(show).toHaveBeenCalledWith(true)
  expect(told).toHaveBeenCalledWith('Too many attempts. Please call 1 800 555-0100 to unblock your IP address.')
  // French, at a site that names no support.
  Object.assign(vimo.cfg, { language: 'fr_CA', supportPhone: undefined })
  vimo.datas.siteInfos = { phone: '514 555-0199' } as typeof vimo.datas.siteInfos
  demo.control('ipBanned', undefined, unnamed)
  await comes(() => expect(told).toHaveBeenLastCalledWith(expect.stringMatching(/^Trop .* 514 555-0199\.$/)))
  vi.unstubAllGlobals()
})

test('a message of the server waits for what shows it, and troubles nobody meanwhile', async () => {
  const show = vi.fn()
  const load = vi.fn().mockRejectedValueOnce(new Error('no network')).mockRejectedValueOnce(new Error('no network'))
  later(vimo.layout as object, { messages: load })
  load.mockImplementation(async () => join(vimo.layout, { messages: { process: show } }))
  demo.control('messages', { m: { info: 'Soon' } }, { pid: null })
  await comes(() => expect(load).toHaveBeenCalled())
  await jump(10_000)
  await comes(() => expect(show).toHaveBeenCalledWith(true))
  expect(vimo.toastr).not.toHaveBeenCalled()
})

test('ids are numbers that never come twice, even where the clock stands still', () => {
  const ids = Array.from({ length: 1000 }, () => vimo.microtime())
  expect(new Set(ids).size).toBe(1000)
  expect(ids.every(Number.isSafeInteger)).toBe(true)
  expect(String(ids[0])).toMatch(String(Math.floor(vimo.microtime(true))).slice(0, 9))
})

test('a host whose ids repeat still gets every reply', async () => {
  vi.spyOn(vimo, 'microtime').mockReturnValue(7)
  const got: string[] = []
  for (const name of ['one', 'two']) request('core/getUUID', undefined, () => got.push(name))
  await comes(() => expect(got).toEqual(['one', 'two']))
  vi.mocked(vimo.microtime).mockRestore()
})

test('the notice of a connection leaves after five seconds, that of a loss stays', async () => {
  document.body.innerHTML = `<div id="systemMessages">
    <p class="socketOnline" style="display: none"></p><p class="socketOffline" style="display: none"></p></div>`
  const shown = (): string[] =>
    [...document.querySelectorAll('p')].filter((one) => one.style.display !== 'none').map((one) => one.className)
  vimo._socket.isOnline()
  await jump(4900)
  expect(shown()).toEqual(['socketOnline'])
  vimo._socket.isOffline()
  await jump(6000)
  expect(shown()).toEqual(['socketOffline'])
  await answered()
  vimo._socket.isOnline()
  await jump(5100)
  await comes(() => expect(shown()).toEqual([]))
})
