// @vitest-environment node
import { io, type Socket } from 'socket.io-client'
import { afterEach, expect, test, vi } from 'vitest'
import type { Reply } from './link'
import { type Demo, startDemo } from './server'

const demos: Demo[] = []
const clients: Socket[] = []
afterEach(async () => {
  for (const client of clients.splice(0)) client.disconnect()
  await Promise.all(demos.splice(0).map((demo) => demo.stop()))
})

async function start(): Promise<Demo> {
  const demo = await startDemo()
  demos.push(demo)
  return demo
}

/** A client that keeps what it gets and opens its session at every connection. */
function connect(demo: Demo, sessionid: string | null = null): { socket: Socket; got: Reply[]; session: () => string } {
  const socket = io(`${demo.url}/web`, { reconnectionDelay: 20, forceNew: true })
  const got: Reply[] = []
  const session = (): string => (got.find((one) => one.action === 'init')!.datas as { sessionid: string }).sessionid
  socket.on('user.event.return', (reply: Reply) => got.push(reply))
  socket.on('connect', () => {
    const id = got.some((one) => one.action === 'init') ? session() : sessionid
    socket.emit('user.event', { module: 'sessions', action: 'init', datas: { sessionid: id, siteID: 'demo' } })
  })
  clients.push(socket)
  return { socket, got, session }
}

const names = (got: Reply[]): string[] => got.map((one) => `${one.module}/${one.action}`)

test('a session starts with its answer and the pushes of the site, in their order', async () => {
  const { got } = connect(await start())
  await vi.waitFor(() => expect(got.length).toBeGreaterThan(5))
  expect(names(got).slice(0, 6)).toEqual([
    'sessions/init',
    'system/getSiteInfos',
    'system/getSiteOptions',
    'system/getBranchs',
    'downtime/getDowntimes',
    'promos/getPromos',
  ])
  expect(got.every((one) => Math.abs(Date.now() - (one.time ?? 0)) < 5000)).toBe(true)
  expect(got[0]).toMatchObject({
    nodename: 'node01',
    datas: { sessionid: expect.any(String), pid: expect.any(String) },
  })
})

test('a request that comes again is answered again, and done once for each session', async () => {
  const demo = await start()
  const [one, two] = [connect(demo), connect(demo)]
  await vi.waitFor(() => expect([one, two].every(({ got }) => got.length > 5)).toBe(true))
  expect(one.session()).not.toBe(two.session())

  const ask = { module: 'core', action: 'getUUID', cback: 17 }
  const answers = (got: Reply[]): unknown[] => got.filter((reply) => reply.cback === 17).map((reply) => reply.datas)
  one.socket.emit('user.event', { ...ask })
  two.socket.emit('user.event', { ...ask })
  await vi.waitFor(() => expect([answers(one.got).length, answers(two.got).length]).toEqual([1, 1]))
  // Over another connection the session is the same, and so is the request.
  demo.cut()
  await vi.waitFor(() => expect(names(one.got).filter((name) => name === 'sessions/init')).toHaveLength(2))
  one.socket.emit('user.event', { ...ask })
  await vi.waitFor(() => expect(answers(one.got)).toHaveLength(2))
  expect(answers(one.got)[1]).toBe(answers(one.got)[0])
  expect(answers(two.got)[0]).not.toBe(answers(one.got)[0])
})

test('the server comes back on its port as another process and resumes the sessions', async () => {
  const demo = await start()
  const { got, session } = connect(demo)
  await vi.waitFor(() => expect(got.length).toBeGreaterThan(5))
  const before = session()
  await demo.restart(50)
  await vi.waitFor(() => expect(got.filter((one) => one.action === 'init')).toHaveLength(2))
  const [first, second] = got.filter((one) => one.action === 'init').map((one) => one.datas as Record<string, unknown>)
  expect(second?.sessionid).toBe(before)
  expect(second?.pid).not.toBe(first?.pid)
})

test('answers are delayed, lost, doubled, held and replaced as a test asks', async () => {
  const demo = await start()
  const { socket, got } = connect(demo)
  await vi.waitFor(() => expect(got.length).toBeGreaterThan(5))
  const ask = (cback: number): void => void socket.emit('user.event', { module: 'core', action: 'getTime', cback })
  const came = (): unknown[] => got.flatMap((one) => (one.action === 'getTime' ? [one.cback] : []))

  demo.disturb('core/getTime', { drop: true, times: 1 })
  demo.disturb('core/getTime', { repeat: 2, reply: { time: 5 }, times: 1 })
  for (const cback of [1, 2, 3]) ask(cback)
  await vi.waitFor(() => expect(came()).toEqual([2, 2, 3]))
  expect(got.find((one) => one.cback === 2)?.datas).toEqual({ time: 5 })

  const held = demo.hold('core/getTime')
  for (const cback of [4, 5]) ask(cback)
  await vi.waitFor(() => expect(held.waiting).toBe(2))
  expect(came()).toHaveLength(3)
  held.release('reversed')
  await vi.waitFor(() => expect(came().slice(3)).toEqual([5, 4]))
  expect((await demo.wait('core/getTime', (received) => received.request.cback === 5)).name).toBe('core/getTime')
})
