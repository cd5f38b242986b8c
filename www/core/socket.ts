import type { Socket } from 'socket.io-client'
import { changed } from './changed'
import './time/microtime'
import { afterContent } from './firstScreen'
import { mask } from './mask'
import { mend } from './mend'
import { network, networkDown, networkUp } from './mobile/network'
import type { EventMessage } from './protocol'
import { receiver } from './receiver'
import { callBacks, isNowOrNever } from './socket/callbacks'
import { onControl } from './socket/control'
import { notices } from './socket/notices'
import { type ControlEvent, events, type ReceivedMessage, type SentMessage } from './socket/protocol'
import { reloadLater, reloadWorked } from './socket/reload'
import { watchSilence } from './socket/silence'
import { isKiosk } from './state'
import { vimo } from './vimo'

type SocketStatus = 'Disconnected' | 'Connecting' | 'Connected' | 'error' | 'connect_failed' | 'closed' | 'disconnect'

type Subscriber = (datas: unknown) => void

/** Milliseconds after a connection at which unanswered requests go out again: the session has been opened by then. */
const resendDelay = 5000

/** Milliseconds that a later attempt to connect may take. */
const patience = 20_000
/** Milliseconds before the next attempt after a refusal. */
const refusedPause = 5000

/** The customer and the log have been told that the link is down. */
let lossTold = false
/** The connection ends because another one takes its place. */
let isRenewing = false

const eventNames = (): { request: string; reply: string } =>
  vimo.vars.app ? { request: 'app.event', reply: 'app.event.return' } : events

type Notices = typeof notices
interface Link extends Notices {
  network: typeof network
  networkDown: typeof networkDown
  networkUp: typeof networkUp
  callBacks: typeof callBacks
  /**
   * Sends a request; false while the link has not been opened, in which case it tries again by itself. One marked
   * `cbackNoRetry` is sent now or never: false tells that there is no link, and that the server won't hear of it.
   */
  emit(message: EventMessage): boolean
  /** Stamps the message with the session, site, version and device, and hands it to the connection. */
  _emitSend(message: EventMessage, sessionid?: string | null): void
  connect(): void
  /** Goes on over a new connection. What is still under way on the present one reaches nobody. */
  renew(): void
  _connected(): void
  /** The common end of every loss of the connection. */
  disconnected(type: SocketStatus, info?: unknown): void
  bindEvents: { _bound: boolean; _init(socket: Socket): void }
  /** Lets code listen to the messages of a module. */
  subscribtions: {
    _subscribed: Record<string, Subscriber[]>
    subscribe(path: string, subscriber: Subscriber): void
    unsubscribe(path: string, subscriber: Subscriber): void
    /** Tells whether anybody has ever subscribed to the path. */
    _call(path: string, datas: unknown): boolean
  }
}

const _socket: Link = {
  ...notices,
  network,
  networkDown,
  networkUp,
  callBacks,

  emit(message) {
    if (!message.module) console.error('NO MODULE SET ON socket.emit', mask(message))
    const isOnce = isNowOrNever(message)
    const { socket } = vimo
    if (!socket) {
      if (isOnce) return false
      vimo.log('I', `Socket event delayed ${message.module} ${message.action}`)
      setTimeout(() => _socket.emit(message), 100)
      return false
    }
    callBacks.set(message, message)
    const kept = socket.sendBuffer.length
    _socket._emitSend(message)
    // Without a connection the socket keeps what it is given for the next one.
    if (!isOnce || socket.sendBuffer.length <= kept) return true
    socket.sendBuffer.length = kept
    callBacks.drop(message)
    return false
  },

  _emitSend(message, sessionid = vimo.vars.sessionID) {
    const { cfg, vars } = vimo
    const device = cfg.mobile && vars.device ? vars.device : undefined
    const stamps: Omit<SentMessage, keyof EventMessage> = {
      sessionid: sessionid || undefined,
      siteID: cfg.site?.id,
      version: cfg.mobile ? cfg.about.version.versionName : cfg.version,
      mobile: cfg.mobile,
      device: device?.uuid ? { uuid: device.uuid, serial: device.serial, fullid: cfg.uuid } : undefined,
      appType: vars.app,
      kiosk: isKiosk() ? { id: cfg.uuid } : undefined,
    }
    Object.assign(message, stamps)
    const { request } = eventNames()
    if (vimo.env === 'dev') vimo.log('I', [request, `${message.module}.${message.action}`, message])
    vimo.socket?.emit(request, message)
  },

  connect() {
    network.init()
    import('./socket/client').then(open, () => {
      vimo.log('C', 'The script of the server connection is missing, the page reloads.')
      notices.isOffline()
      reloadLater()
    })
  },

  renew() {
    const { socket } = vimo
    if (!socket) return
    socket.sendBuffer = []
    if (!socket.connected) return
    isRenewing = true
    socket.disconnect()
    isRenewing = false
    socket.connect()
  },

  _connected() {
    lossTold = false
    notices.isOnline()
    vimo.socketStatus = 'Connected'
    vimo.log('L', 'Socket connection successful.')
    callBacks.resendLater(resendDelay)
    changed()
  },

  disconnected(type, info) {
    lossTold = true
    callBacks.stopResending()
    notices.isOffline()
    vimo.socketStatus = type
    vimo.log('L', `Socket ${type} ${vimo.serverurl} ${info instanceof Error ? info.message : (info ?? '')}`.trim())
    vimo.vars._lastSocketLoss = Date.now()
    vimo.vars.isBehind = true
    vimo.log('W', 'Socket disconnected.')
    changed()
    vimo.system.socket.disconnected(type, info)
  },

  bindEvents: {
    _bound: false,

    _init(socket) {
      socket.on(eventNames().reply, receive)
      socket.on(events.control, (event: ControlEvent) => caught(events.control, () => onControl(event)))
      socket.on('disconnect', (reason: string) => {
        if (isRenewing) return
        caught('disconnect', () => _socket.disconnected('disconnect', reason))
        if (reason === 'io server disconnect') connectAgain(socket)
      })
      _socket.bindEvents._bound = true
    },
  },

  subscribtions: {
    _subscribed: {},

    subscribe(path, subscriber) {
      ;(_socket.subscribtions._subscribed[path] ??= []).push(subscriber)
    },

    unsubscribe(path, subscriber) {
      const { _subscribed } = _socket.subscribtions
      const present = _subscribed[path]
      if (present) _subscribed[path] = present.filter((one) => one !== subscriber)
    },

    _call(path, datas) {
      const subscribers = _socket.subscribtions._subscribed[path]
      for (const subscriber of subscribers ?? [])
        try {
          subscriber(datas)
        } catch {}
      return Boolean(subscribers)
    },
  },
}

function open({ connectTo }: typeof import('./socket/client')): void {
  afterContent(reloadWorked)
  if (!vimo.serverurl) return vimo.log('C', 'socket.connect, no value for serverurl.')
  const socket = connectTo(vimo.serverurl, vimo.vars.namespace)
  vimo.socket = socket
  const connecting = (): void => {
    vimo.socketStatus = 'Connecting'
    // A phone that goes over to another network loses the link, but is never offline.
    caught('connecting', () => network.check())
  }
  connecting()
  socket.io?.on('reconnect_attempt', connecting)
  // The session starts even if the display of the connection fails.
  socket.on('connect', () => {
    watchSilence(socket)
    caught('connect', () => _socket._connected())
    caught('connect', () => vimo.system.socket.connected())
  })
  for (const event of ['error', 'connect_failed', 'closed'] as const)
    socket.on(event, (info: unknown) => caught(event, () => _socket.disconnected(event, info)))
  socket.on('connect_error', (error: Error) => {
    caught('connect_error', () => attemptFailed(socket, error))
    if (socket.active === false) connectAgain(socket)
  })
  _socket.bindEvents._init(socket)
}

/** The client comes back by itself, but for a server that has closed the connection or refused it. */
function connectAgain(socket: Socket): void {
  setTimeout(() => socket.connect(), refusedPause)
}

/** An attempt that fails is told like a loss, but once for an outage: in a long one it would fill the log. */
function attemptFailed(socket: Socket, error: Error): void {
  if (lossTold) vimo.socketStatus = 'connect_failed'
  else _socket.disconnected('connect_failed', error)
  // Some networks accept a web socket and let nothing through: from now on it has to prove itself first.
  socket.io.opts.transports = ['polling', 'websocket']
  socket.io.timeout(patience)
}

function caught(event: string, handle: () => void): void {
  try {
    handle()
  } catch (error) {
    vimo.log('C', `socket.on:${event} got error:${(error as Error).message}`)
  }
}

function attempt(handle: () => void, where: string): void {
  try {
    handle()
  } catch (error) {
    vimo.log('E', `${(error as Error).message} ${where}`)
  }
}

/** A reply or a push: to its callback, else to the module that it names. */
function receive(reply: ReceivedMessage): void {
  attempt(() => {
    const { module, action } = reply
    if (!module) vimo.log('E', ['NO MODULE SET ON socket.user.event.return', reply])
    if (vimo.env === 'dev') vimo.log('I', [eventNames().reply, `${module}.${action}`, reply])
    if (action === 'init' && reply.nodename) {
      vimo.vars.nodename = String(reply.nodename)
      vimo.log('I', vimo.vars.nodename)
    }
    vimo.system.adrift.check(reply.time)
    // These two take a field away by `null`: their handlers mend the record after the change.
    if (action !== 'userUpdate' && action !== 'adminUpdate') mend(reply.datas, 3)
    if (callBacks.route(reply)) return
    attempt(() => vimo.system.socket.event(reply), `on system.socket.event with action:${action}`)
    const own = receiver(vimo.modules, module, 'routeEvent')
    const root = own ? undefined : receiver(vimo, module, 'routeEvent')
    if (own) attempt(() => own(reply), `on modules.${module}.routeEvent`)
    else if (root) attempt(() => root(reply), `on ${module}.routeEvent`)
    else vimo.log('W', [`Nobody takes ${module}.${action}`, reply])
  }, `on module:${reply?.module}, action:${reply?.action}`)
}

/** The one way to send a request to the server. False as `_socket.emit` says; a host's own way may say nothing. */
function _emit(message: EventMessage): boolean | undefined {
  return _socket.emit(message)
}

/** Moves the customer to another node of the server. */
function changeNode(name = 'node01'): void {
  vimo.functions.cookies.write('HAPSRVNAME', name)
  location.reload()
}

Object.assign(vimo, { _socket, _emit, changeNode })

declare module './vimo' {
  interface Root {
    _socket: typeof _socket
    _emit: typeof _emit
    changeNode: typeof changeNode
    /** null until the link has been opened. */
    socket: Socket | null
    socketStatus: SocketStatus
  }
  interface Vars {
    /** Socket.IO namespace that the link connects to. */
    namespace: string
    /** Device time in milliseconds of the last loss of the connection. */
    _lastSocketLoss: number | null
    /** The link has been away, and nobody has looked yet what has changed since. */
    isBehind?: boolean
    /** The server node that serves the session. */
    nodename?: string
  }
  interface Datas {
    /** Orders that an app client is working on. */
    processingorders?: unknown[]
  }
}
