// @vitest-environment node
import { expect, test, vi } from 'vitest'
import type { SessionAnswer } from '../www/_modules/sessions/protocol'
import type { ReceivedMessage } from '../www/core/socket/protocol'
import { isOwnPage } from './port'
import { connect, start } from './testClient'

const names = (got: ReceivedMessage[]): string[] => got.map((one) => `${one.module}/${one.action}`)

// Comparing the whole list makes a missing, additional or misplaced push fail the test.
test('a session starts with its answer and the pushes of the site, in their order', async () => {
  const { got } = await connect(await start())
  expect(names(got)).toEqual([
    'sessions/init',
    'system/getSiteInfos',
    'system/getSiteOptions',
    'system/getBranchs',
    'downtime/getDowntimes',
    'promos/getPromos',
  ])
  // `time` is the server's clock in milliseconds, which here runs with the test's own; 5 seconds
  // leave room for a slow machine.
  expect(got.every((one) => Math.abs(Date.now() - Number(one.time)) < 5000)).toBe(true)
  expect(got[0]).toMatchObject({
    nodename: 'node01',
    datas: { sessionid: expect.any(String), pid: expect.any(String) },
  })
})

test('a message that is no record does no harm, and pages of other sites get no connection', async () => {
  const demo = await start()
  const { socket, send, payload } = await connect(demo)
  // An object whose `toString` is null cannot become text, so building the request's name from it
  // throws. The link has to catch that and go on.
  const nameless = { module: { toString: null }, action: 'init' }
  for (const message of [null, undefined, 'sessions/init', 7, nameless]) socket.emit('user.event', message)
  // An ordinary request over the same connection, whose answer shows that the bad messages before
  // it did not end it.
  send('core/getTime', undefined, 1)
  await payload('core/getTime')

  // Opens a connection by plain HTTP, since this way the test can set the `origin` header and read
  // the status.
  const handshake = async (origin: string): Promise<number> => {
    const address = `${demo.url}/socket.io/?EIO=4&transport=polling`
    return (await fetch(address, { headers: { origin } })).status
  }
  expect(await Promise.all([demo.url, 'http://localhost.example', 'null'].map(handshake))).toEqual([200, 403, 403])
  // The acts are guarded as well: a call from another site gets 404, as if there were no such
  // path.
  const actFrom = async (site: string): Promise<number> =>
    (await fetch(`${demo.url}/host/do/say hello`, { headers: { 'sec-fetch-site': site } })).status
  expect(await Promise.all(['same-origin', 'cross-site'].map(actFrom))).toEqual([200, 404])
  // Of a name that has been made to lead here, the browser says that it is the page's own.
  const hosts = ['localhost:8080', '127.0.0.1', '[::1]:8080', 'shop.example:8080', '']
  // `same-origin` alone is not enough. The host must also be a name of this machine, with or
  // without a port, and an empty host is refused.
  expect(hosts.map((host) => isOwnPage({ host, 'sec-fetch-site': 'same-origin' }))).toEqual([
    true,
    true,
    true,
    false,
    false,
  ])
})

test('a request that comes again is answered again, and done once for each session', async () => {
  const demo = await start()
  const [one, two] = await Promise.all([connect(demo), connect(demo)])
  expect(one.session()).not.toBe(two.session())

  // Keeps the payloads of replies to id 17, which both sessions use on purpose.
  const answers = (got: ReceivedMessage[]): unknown[] =>
    got.flatMap((reply) => (reply.cback === 17 ? [reply.datas] : []))
  one.send('core/getUUID', undefined, 17)
  two.send('core/getUUID', undefined, 17)
  await vi.waitFor(() => expect([answers(one.got).length, answers(two.got).length]).toEqual([1, 1]))
  // Over another connection the session is the same, and so is the request.
  demo.cut()
  // A second session start shows that the client has connected again after the cut; only then is
  // the request repeated.
  await vi.waitFor(() => expect(names(one.got).filter((name) => name === 'sessions/init')).toHaveLength(2))
  one.send('core/getUUID', undefined, 17)
  await vi.waitFor(() => expect(answers(one.got)).toHaveLength(2))
  // A UUID is new each time it is made, so an equal one proves that the first answer was kept and
  // sent again. The next line shows that the same id in another session is a request of its own.
  expect(answers(one.got)[1]).toBe(answers(one.got)[0])
  expect(answers(two.got)[0]).not.toBe(answers(one.got)[0])
})

test('a customer signs in and out in all tabs at once, and gets an answer in the tab that asked', async () => {
  const demo = await start()
  const one = await connect(demo)
  // Passing on the session's id makes this connection a second tab of the same customer.
  const other = await connect(demo, one.session())
  // Lists the first name in each session answer that the other tab gets: none at its start, then
  // "Camille" once the first tab has signed in.
  const people = (): unknown[] =>
    other.got.flatMap(({ action, datas }) => (action === 'init' ? [(datas as SessionAnswer).user?.firstname] : []))
  one.send('signin/signin', { email: 'camille@example.com', password: 'tisonnelle' })
  await vi.waitFor(() => expect(people()).toEqual([undefined, 'Camille']))
  one.send('branchs/searchByAddress', { search: { zipcode: 'H2J 3V2', mode: 'Delivery' } })
  await one.payload('branchs/branchSearchResult')
  // Each tab that hears of it signs out as well, and tells the server.
  for (const tab of [one, other])
    tab.socket.on('user.event.return', ({ action }) => action === 'signout' && tab.send('sessions/signout'))
  one.send('sessions/signout')
  // The condition counts the whole list, to which a request is added before the watchers are
  // called. It holds at the second sign-out, when both tabs have told the server.
  await demo.wait('sessions/signout', () => demo.received.filter(({ name }) => name === 'sessions/signout').length > 1)
  // This round trip gives a search result wrongly sent to the other tab time to arrive; without it
  // the check below could pass too early.
  other.send('core/getUUID', undefined, 1)
  await other.payload('core/getUUID')
  expect(names(other.got)).not.toContain('branchs/branchSearchResult')
  expect(names(one.got)).not.toContain('sessions/signout')
})

test('the server comes back on its port as another process and resumes the sessions', async () => {
  const demo = await start()
  const { got } = await connect(demo)
  // Stays away for 50 ms, during which the client loses its connection and has to find the server
  // again.
  await demo.restart(50)
  const sessions = (): Record<string, unknown>[] =>
    got.flatMap((one) => (one.action === 'init' ? [one.datas as Record<string, unknown>] : []))
  await vi.waitFor(() => expect(sessions()).toHaveLength(2))
  const [first, second] = sessions()
  // The link keeps its sessions over a restart, while the process id ends in a count of restarts:
  // "4242-0" would become "4242-1".
  expect(second?.sessionid).toBe(first?.sessionid)
  expect(second?.pid).not.toBe(first?.pid)
})

test('answers are lost, doubled, replaced and held as a test asks', async () => {
  const demo = await start()
  const { send, got } = await connect(demo)
  // Lists the ids of the answers in the order of their arrival, so that losses, doubles and swaps
  // all show.
  const came = (): unknown[] => got.flatMap((one) => (one.action === 'getTime' ? [one.cback] : []))

  // Disturbances of one name are used up in the order they were set. Request 1 loses its answer,
  // request 2 gets the replaced one twice, and request 3 is treated as usual, which gives 2, 2, 3.
  demo.disturb('core/getTime', { drop: true, times: 1 })
  demo.disturb('core/getTime', { repeat: 2, reply: { time: 5 }, times: 1 })
  for (const cback of [1, 2, 3]) send('core/getTime', undefined, cback)
  await vi.waitFor(() => expect(came()).toEqual([2, 2, 3]))
  expect(got.find((one) => one.cback === 2)?.datas).toEqual({ time: 5 })

  const held = demo.hold('core/getTime')
  for (const cback of [4, 5]) send('core/getTime', undefined, cback)
  // Both answers must be waiting before the release, or there would be no order to reverse.
  await vi.waitFor(() => expect(held.waiting).toBe(2))
  expect(came()).toHaveLength(3)
  held.release('reversed')
  await vi.waitFor(() => expect(came().slice(3)).toEqual([5, 4]))
  // The request came long ago, so `wait` finds it in the list of received ones and resolves at
  // once.
  expect((await demo.wait('core/getTime', ({ request }) => request.cback === 5)).name).toBe('core/getTime')
})

test('what a bad network swallows is lost without a word; what it keeps back arrives later, in its order', async () => {
  const demo = await start()
  const { send, got, socket } = await connect(demo)
  const came = (): unknown[] => got.flatMap((one) => (one.action === 'getTime' ? [one.cback] : []))
  // An endless delay keeps messages back until `pass` lets them go, whereas `swallow` below loses
  // them for good.
  demo.network.slow(Number.POSITIVE_INFINITY)
  for (const cback of [1, 2]) send('core/getTime', undefined, cback)
  // Nothing announces that a message has not arrived, so the test gives it 100 ms in which it
  // could have.
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(demo.received.filter(({ name }) => name === 'core/getTime')).toEqual([])
  demo.network.pass()
  await vi.waitFor(() => expect(came()).toEqual([1, 2]))

  demo.network.swallow()
  send('core/getTime', undefined, 3)
  await new Promise((resolve) => setTimeout(resolve, 100))
  // The client has not noticed the loss and still believes itself connected.
  expect(socket.connected).toBe(true)
  demo.network.pass()
  // The second session start shows that the client has connected anew. Request 4 goes out only
  // after it, and request 3 stays without an answer.
  await vi.waitFor(() => expect(names(got).filter((name) => name === 'sessions/init')).toHaveLength(2))
  send('core/getTime', undefined, 4)
  await vi.waitFor(() => expect(came()).toEqual([1, 2, 4]))
})
