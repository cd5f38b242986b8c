import { connect, createServer, type Server, type Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'

/** The way between the page and the server, to try out what a bad one does to a customer. */
export interface Network {
  /** Swallows everything from now on and closes nothing, so that neither end hears of it: a phone in a lift. */
  swallow: () => void
  /** Takes so many milliseconds for everything, in either direction. `Infinity` keeps it until it may pass. */
  slow: (milliseconds: number) => void
  /**
   * Lets everything pass again. What was slow arrives at once; what was swallowed is lost, and its connections break,
   * by which the page notices.
   */
  pass: () => void
}

interface Relay extends Network {
  server: Server
  /** Breaks every connection. */
  cut: () => void
}

/** Relays connections to the port of this machine that `target` names. */
export function openRelay(target: () => number): Relay {
  const connections = new Set<Socket>()
  let isSwallowing = false
  let delay = 0
  /** Ends the delays of what is on its way. */
  let hurry = new AbortController()

  /** Carries what comes in at one end out at the other, in its order. */
  const carry = (from: Socket, to: Socket): void => {
    let last = Promise.resolve()
    const send = (step: () => void): void => {
      if (isSwallowing) return
      const travel = delay ? later(delay, hurry.signal) : undefined
      last = last.then(() => travel).then(step)
    }
    from.on('data', (data) => send(() => to.writable && to.write(data)))
    from.on('end', () => send(() => to.end()))
    from.on('error', () => send(() => to.destroy()))
  }

  const server = createServer({ allowHalfOpen: true, noDelay: true }, (page) => {
    const own = connect({ port: target(), host: '127.0.0.1', allowHalfOpen: true, noDelay: true })
    for (const end of [page, own]) {
      connections.add(end)
      end.once('close', () => connections.delete(end))
    }
    carry(page, own)
    carry(own, page)
  })
  const cut = (): void => {
    for (const connection of connections) connection.destroy()
  }
  return {
    server,
    cut,
    swallow() {
      isSwallowing = true
    },
    slow(milliseconds) {
      delay = milliseconds
    },
    pass() {
      if (isSwallowing) cut()
      isSwallowing = false
      delay = 0
      hurry.abort()
      hurry = new AbortController()
    },
  }
}

/** Settles after so many milliseconds, or as soon as the signal says so. */
const later = (milliseconds: number, signal: AbortSignal): Promise<void> =>
  pause(Math.min(milliseconds, 2 ** 31 - 1), undefined, { signal, ref: false }).catch(() => {})
