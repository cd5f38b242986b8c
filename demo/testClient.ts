import { io, type Socket } from 'socket.io-client'
import { afterEach, vi } from 'vitest'
import type { ReceivedMessage } from '../www/core/socket/protocol'
import { type Demo, startDemo } from './server'

const demos: Demo[] = []
const clients: Socket[] = []
afterEach(async () => {
  for (const client of clients.splice(0)) client.disconnect()
  await Promise.all(demos.splice(0).map((demo) => demo.stop()))
})

/** A demo server for one test. */
export async function start(): Promise<Demo> {
  const demo = await startDemo()
  demos.push(demo)
  return demo
}

export interface TestClient {
  socket: Socket
  /** Every message that came. */
  got: ReceivedMessage[]
  session: () => string
  send: (name: string, datas?: unknown, cback?: number) => void
  /** The payload of the first message of this name, as soon as it has come. */
  payload: <Datas>(name: string) => Promise<Datas>
}

/** A client that keeps what it gets and opens its session, or the one named, at every connection. */
export async function connect(demo: Demo, resumed: string | null = null): Promise<TestClient> {
  const socket = io(`${demo.url}/web`, { reconnectionDelay: 20, forceNew: true })
  const got: ReceivedMessage[] = []
  const find = (name: string): ReceivedMessage | undefined => got.find((one) => `${one.module}/${one.action}` === name)
  const client: TestClient = {
    socket,
    got,
    session: () => (find('sessions/init')!.datas as { sessionid: string }).sessionid,
    send(name, datas, cback) {
      const [module, action] = name.split('/')
      socket.emit('user.event', { module, action, datas, ...(cback && { cback }) })
    },
    payload: (name) =>
      vi.waitFor(() => {
        const found = find(name)
        if (!found) throw new Error(`No ${name} yet`)
        return found.datas as never
      }),
  }
  socket.on('user.event.return', (message: ReceivedMessage) => got.push(message))
  socket.on('connect', () => {
    const sessionid = find('sessions/init') ? client.session() : resumed
    client.send('sessions/init', { sessionid, siteID: 'demo' })
  })
  clients.push(socket)
  await client.payload('promos/getPromos')
  return client
}
