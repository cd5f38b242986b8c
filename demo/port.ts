import type { Server } from 'node:http'
import type { AddressInfo, Server as NetServer } from 'node:net'
import { type Network, openRelay } from './network'

/** An HTTP server that can lose its connections, go away and come back on the same port, behind a network of its own. */
export interface Port {
  server: Server
  readonly number: number
  network: Network
  open: () => Promise<void>
  cut: () => void
  close: () => Promise<void>
}

const portOfAddress = (server: NetServer): number => (server.address() as AddressInfo).port

export function portOf(server: Server, wanted = 0): Port {
  const relay = openRelay(() => portOfAddress(server))
  let number = wanted
  return {
    server,
    get number() {
      return number
    },
    network: relay,
    async open() {
      await listening(server, 0, '127.0.0.1')
      await listening(relay.server, number)
      number = portOfAddress(relay.server)
    },
    cut: relay.cut,
    async close() {
      const closed = [relay.server, server].map((one) => new Promise((resolve) => one.close(resolve)))
      relay.cut()
      await Promise.all(closed)
    },
  }
}

function listening(server: NetServer, port: number, host?: string): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, () => {
      server.off('error', reject)
      resolve()
    })
  })
}
