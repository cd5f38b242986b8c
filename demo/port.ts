import type { IncomingHttpHeaders, Server } from 'node:http'
import { type AddressInfo, isIP, type Server as NetServer } from 'node:net'
import { type Network, openRelay } from './network'

/** An HTTP server that can lose its connections, go away and come back on the same port, behind a network of its own. */
export interface Port {
  server: Server
  readonly number: number
  /** The name of the machine that others reach the server under. */
  readonly host: string
  network: Network
  open: () => Promise<void>
  cut: () => void
  close: () => Promise<void>
}

const loopback = '127.0.0.1'
/** Who can reach the server: this machine only, unless the environment names an address that others see. */
const listened = process.env.HOST || loopback
const ownNames = ['localhost', loopback, '[::1]']

/** Any name can be made to lead to this machine, and a page of that name would pass for one of this server. */
function isOwnName(host: string): boolean {
  const name = URL.canParse(`http://${host}`) ? new URL(`http://${host}`).hostname : ''
  return (
    ownNames.includes(name) || (listened !== loopback && (name === listened || isIP(name.replace(/[[\]]/g, '')) > 0))
  )
}

/**
 * Tells whether a connection comes from a page of this server, or from no browser at all. Any site that is open in the same
 * browser could speak to it otherwise.
 */
export function isOwnPage({ origin, host = '', 'sec-fetch-site': site }: IncomingHttpHeaders): boolean {
  if (!isOwnName(host)) return false
  // A picture or a link names no origin.
  if (!origin) return site !== 'cross-site'
  if (!URL.canParse(origin)) return false
  const page = new URL(origin)
  return ownNames.includes(page.hostname) || (listened !== loopback && page.host === host)
}

const portOfAddress = (server: NetServer): number => (server.address() as AddressInfo).port

export function portOf(server: Server, wanted = 0): Port {
  const relay = openRelay(() => portOfAddress(server))
  let number = wanted
  return {
    server,
    host: [loopback, '0.0.0.0', '::', '::1'].includes(listened) ? 'localhost' : listened,
    get number() {
      return number
    },
    network: relay,
    async open() {
      await listening(server, 0, loopback)
      await listening(relay.server, number, listened)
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

function listening(server: NetServer, port: number, host: string): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, () => {
      server.off('error', reject)
      resolve()
    })
  })
}
