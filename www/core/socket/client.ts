import { Manager, type ManagerOptions, type Socket } from 'socket.io-client'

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
/** Events that this connection has brought before anybody listened. */
const missed: [event: string, ...datas: unknown[]][] = []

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
 * get through to it. The session starts as ever, on `connectTo`.
 */
const { cfg, callPhantom } = globalThis as { cfg?: { mobile: boolean }; callPhantom?: unknown }
if (cfg && !cfg.mobile && !callPhantom) {
  early = new Manager(location.origin, { ...options, reconnection: false })
  const socket = early.socket('/web')
  socket.on('connect', () => missed.push(['connect']))
  socket.onAny((...message: [string]) => missed.push(message))
  // A way that is lost before anybody has taken it over isn't looked for again by itself.
  for (const end of ['error', 'close'] as const)
    early.on(end, () => {
      early = undefined
    })
}

/** Connects to a namespace of the server. */
export function connectTo(server: string, namespace: string): Socket {
  // The browser has shown the cookie of a session that this start has ended.
  if (early && shown !== sessionCookie()) {
    early.engine.close()
    early = undefined
  }
  const manager = early?.reconnection(true) ?? new Manager(server, options)
  early = undefined
  const socket = manager.socket(`/${namespace}`).offAny()
  socket.off('connect')
  // Whoever connects listens by then.
  if (socket.connected)
    queueMicrotask(() => {
      for (const [event, ...datas] of missed) for (const hear of socket.listeners(event)) hear(...datas)
    })
  return socket
}
