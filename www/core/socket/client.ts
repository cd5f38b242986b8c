import { Manager, type ManagerOptions, type Socket } from 'socket.io-client'
import type { host as Ahead } from '../ahead'

const options: Partial<ManagerOptions> = {
  // Without a first round of polling the options arrive two round trips earlier; polling stays for where a socket is refused.
  transports: ['websocket', 'polling'],
  tryAllTransports: true,
  /** For the first attempt; those that follow get more. */
  timeout: 5000,
  reconnectionDelay: 1000,
  reconnectionDelayMax: 10_000,
}

/** The way to the server that was opened ahead of need. */
let early: Manager | undefined
/** What came over the connection that was opened ahead of need before anybody listened, and when. */
const missed: { event: string; message?: { time?: number | string }; came: number }[] = []

function sessionCookie(): string | undefined {
  try {
    return /sessionID=[^;]+/.exec(document.cookie)?.[0]
  } catch {
    return undefined
  }
}
const shown = sessionCookie()

/**
 * A web site's server is that of the page, so a browser that has this file before the system script uses the time to
 * get through to it. Over this way the head of the page opens the session.
 */
const host = globalThis as typeof Ahead & { cfg?: { mobile: boolean }; callPhantom?: unknown }
if (host.cfg && !host.cfg.mobile && !host.callPhantom) {
  early = new Manager(location.origin, { ...options, reconnection: false })
  const socket = early.socket('/web')
  const miss = (event: string, message?: { time?: number | string }): void =>
    void missed.push({ event, message, came: Date.now() })
  socket.on('connect', () => miss('connect'))
  socket.onAny(miss)
  host.sendAhead = (event, message) => {
    if (!early) return
    host.saidAhead = message.datas
    socket.emit(event, message)
  }
  // A way that is lost before anybody has taken it over isn't looked for again by itself.
  for (const end of ['error', 'close'] as const) early.on(end, forget)
}

function forget(): void {
  early = undefined
  delete host.saidAhead
}

/** Connects to a namespace of the server. */
export function connectTo(server: string, namespace: string): Socket {
  // The browser has shown the cookie of a session that this start has ended.
  if (early && shown !== sessionCookie()) {
    early.engine.close()
    forget()
  }
  const manager = early?.reconnection(true) ?? new Manager(server, options)
  early = undefined
  const socket = manager.socket(`/${namespace}`).offAny()
  socket.off('connect')
  // In a moment of its own: the caller hangs its listeners on the socket first.
  if (socket.connected)
    queueMicrotask(() => {
      for (const { event, message, came } of missed) {
        // The server's clock has gone on since.
        if (message?.time) message.time = new Date(message.time).getTime() + Date.now() - came
        for (const hear of socket.listeners(event)) hear(message)
      }
    })
  return socket
}
