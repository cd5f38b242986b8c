import type { Server } from 'node:http'
import type { AddressInfo, Socket } from 'node:net'

/** An HTTP server that can lose its connections, go away and come back on the same port. */
export interface Port {
  server: Server
  readonly number: number
  open: () => Promise<void>
  cut: () => void
  close: () => Promise<void>
}

export function portOf(server: Server, wanted = 0): Port {
  const connections = new Set<Socket>()
  let number = wanted
  server.on('connection', (connection) => {
    connections.add(connection)
    connection.once('close', () => connections.delete(connection))
  })
  const cut = (): void => {
    for (const connection of connections) connection.destroy()
  }
  return {
    server,
    get number() {
      return number
    },
    async open() {
      await new Promise<void>((resolve, reject) => {
        server.once('error', reject)
        server.listen(number, () => {
          server.off('error', reject)
          resolve()
        })
      })
      number = (server.address() as AddressInfo).port
    },
    cut,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve())
        cut()
      }),
  }
}
