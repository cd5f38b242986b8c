import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import { Server, type Socket } from 'socket.io'
import type { DatasOf, FromServer, Requests } from '../www/core/protocol'
import {
  type ControlEvent,
  type ControlEvents,
  events,
  messageNamed,
  type ReceivedMessage,
  type SentMessage,
} from '../www/core/socket/protocol'
import type { Network } from './network'
import { isOwnPage, type Port } from './port'

type PushName = keyof FromServer
type RequestName = keyof Requests
/** A request is answered by its reply or by a message of its own name. */
type AnswerFor<Name extends RequestName> = Requests[Name] extends { reply: infer Reply }
  ? Reply
  : Name extends PushName
    ? FromServer[Name]
    : undefined

/** Answers one kind of request. Nothing returned: no answer. */
type Answer<Name extends RequestName> = (
  datas: DatasOf<Name>,
  context: Context,
) => AnswerFor<Name> | undefined | Promise<AnswerFor<Name> | undefined>
export type Answers = { [Name in RequestName]?: Answer<Name> }

/** A request as it arrives. */
type Request = SentMessage & {
  /** The module that an answer of several takers is for. */
  refModule?: string
  /** The payload of the one message that has it here. */
  data?: unknown
}

/** A request in the list of what the server received. */
interface Received<Datas = unknown> {
  /** "module/action", or "module/submodule/action". */
  name: string
  datas: Datas
  session: string
  /** The cookies that the connection was opened with. */
  cookies: string
  /** The whole message. */
  request: Request
}

/** What the server remembers of one client from connection to connection. */
export interface Session {
  id: string
  /** Id of the customer or guest who orders here. */
  customer?: string
}

/** Sends a message, with further fields beside its payload. */
type Send = <Name extends PushName>(name: Name, datas: FromServer[Name], more?: Record<string, unknown>) => void

export interface Context {
  session: Session
  request: Request
  /** Sends a message to every connection of the session: a customer may have several tabs open. */
  push: Send
  /** Sends a message to the connection that asked, or to those that have come in its place. */
  tell: Send
  /** Sends a message to the session's other connections. */
  tellOthers: Send
  /** Sends a message to every device on which the customer is signed in. */
  reach: Send
  /** Sends a message to every client. */
  announce: <Name extends PushName>(name: Name, datas: FromServer[Name]) => void
  /** Sends an answer before the last one, which tells how far the request is. */
  progress: (reply: object) => void
  /** Does something once the answer has left. */
  afterwards: (then: () => void) => void
}

/** How the answers to one kind of request are treated. */
interface Disturbance {
  /** Milliseconds before the answer leaves. */
  delay?: number
  /** The request is done, but its answer gets lost. */
  drop?: boolean
  /** How many times the answer is sent. */
  repeat?: number
  /** Takes the place of the server's own answer; the request is not done. */
  reply?: unknown
  /** What becomes of the server's own answer on the way. */
  change?: (reply: never) => unknown
  /** The number of requests that this concerns; all of them without it. */
  times?: number
}

/** Answers that wait until they are let go. */
interface Held {
  readonly waiting: number
  /** Sends the waiting answers, the last one first when `reversed`, and holds no more. */
  release: (order?: 'reversed') => void
}

/** The server's end of the link, with what a test needs to watch and steer it. */
export interface Link {
  /**
   * Every request since the start, oldest first. What a client asks once more over the same connection, as it does 5 seconds after
   * the start for what has no answer yet, is the same request.
   */
  received: Received[]
  /** The first request of this name that passes the test, at once when it has come already. */
  wait: <Name extends RequestName>(
    name: Name,
    test?: (received: Received<DatasOf<Name>>) => boolean,
  ) => Promise<Received<DatasOf<Name>>>
  /** Sends a message to all clients, or to those of one session. */
  push: <Name extends PushName>(name: Name, datas: FromServer[Name], session?: string) => void
  /** Sends a control event; it bears the id of the server's process unless `pid` is given. */
  control: <Action extends keyof ControlEvents>(
    action: Action,
    datas?: ControlEvents[Action],
    more?: Pick<ControlEvent, 'force' | 'pid'>,
  ) => void
  /** What becomes of everything that the server sends, by the name of the message: `sparse` is one of these. */
  treat?: (name: string, datas: unknown) => unknown
  /** Treats the answers to requests of this name differently, until the returned function is called. */
  disturb: (name: RequestName, how: Disturbance) => () => void
  /** Keeps the answers to requests of this name back. */
  hold: (name: RequestName) => Held
  /** Milliseconds by which the server's clock is ahead of this machine's. */
  clock: number
  now: () => number
  /** Cuts every connection, as a lost network does. The clients may come back at once. */
  cut: () => void
  /** Swallows or slows down what page and server send each other. */
  network: Network
  /** Stops, stays away for some milliseconds and starts again on the same port as another process. */
  restart: (away?: number) => Promise<void>
}

/** The name of a request with the payload that its handler gets, and the id under which its answer is awaited. */
function opened(request: Request): { name: RequestName; datas: unknown; cback?: number | string; inner?: Request } {
  const { module, action, data, datas = data, cback } = request
  const inner = datas as Request | undefined
  return action === 'event' && inner?.module
    ? {
        name: `${module}/${inner.module}/${inner.action}` as RequestName,
        datas: inner.datas,
        cback: cback ?? inner.cback,
        inner,
      }
    : { name: `${module}/${action}` as RequestName, datas, cback }
}

/** The message that carries an answer. */
function closed(
  { inner, cback: awaited }: ReturnType<typeof opened>,
  request: Request,
  reply: unknown,
): ReceivedMessage {
  const { module, action, cback } = request
  if (cback !== undefined) return { module, action, datas: reply, cback }
  // What no callback of the link awaits finds its sub-module the way the request came.
  return inner
    ? { module, action, datas: { module: inner.module, action: inner.action, datas: reply, cback: awaited } }
    : { module, action, datas: reply }
}

export function openLink(port: Port, answers: Answers): Link {
  const io = new Server(port.server, {
    serveClient: false,
    perMessageDeflate: { threshold: 1024 },
    allowRequest: ({ headers }, decide) => decide(null, isOwnPage(headers)),
  })
  const web = io.of('/web')
  const sessions = new Map<string, Session>()
  const given = new WeakMap<Session, Map<string, Promise<unknown>>>()
  const disturbances = new Set<{ name: RequestName; how: Disturbance; left: number }>()
  const holds = new Map<RequestName, (() => void)[]>()
  const watchers = new Set<(received: Received) => void>()
  let runs = 0
  const pid = (): string => `${process.pid}-${runs}`

  const link: Link = {
    received: [],
    wait: (name, test) =>
      new Promise((resolve, reject) => {
        const look = (received: Received): boolean => {
          const found = received.name === name && (test?.(received as never) ?? true)
          if (found) {
            clearTimeout(limit)
            watchers.delete(look)
            resolve(received as never)
          }
          return found
        }
        const limit = setTimeout(() => {
          watchers.delete(look)
          const came = [...new Set(link.received.map((received) => received.name))].join(', ')
          reject(new Error(`No request ${name} that passes in a minute. Received: ${came || 'nothing'}`))
        }, 60_000)
        if (!link.received.some(look)) watchers.add(look)
      }),
    push(name, datas, session) {
      for (const socket of web.sockets.values())
        if (!session || (socket.data.session as Session | undefined)?.id === session)
          send(socket, messageNamed(name, { datas }))
    },
    control: (action, datas, more) => void web.emit(events.control, { pid: pid(), action, datas, ...more }),
    disturb(name, how) {
      const entry = { name, how, left: how.times ?? Number.POSITIVE_INFINITY }
      disturbances.add(entry)
      return () => void disturbances.delete(entry)
    },
    hold(name) {
      const waiting: (() => void)[] = []
      holds.set(name, waiting)
      return {
        get waiting() {
          return waiting.length
        },
        release(order) {
          if (holds.get(name) === waiting) holds.delete(name)
          const answers = waiting.splice(0)
          for (const leave of order === 'reversed' ? answers.reverse() : answers) leave()
        },
      }
    },
    clock: 0,
    now: () => Date.now() + link.clock,
    cut: port.cut,
    network: port.network,
    async restart(away = 0) {
      await port.close()
      runs++
      await pause(away)
      await port.open()
    },
  }

  const send = (socket: Socket, message: ReceivedMessage): void => {
    socket.emit(events.reply, { ...treated(message), time: link.now() })
  }
  const treated = (message: ReceivedMessage): ReceivedMessage => {
    const { treat } = link
    if (!treat) return message
    const { name, datas, inner } = opened(message as Request)
    const own = treat(name, datas)
    return { ...message, datas: inner ? { ...inner, datas: own } : own }
  }

  /** The session that a request names, else that of its connection. A start opens one where it names none. */
  const sessionOf = (socket: Socket, id: unknown, isStart: boolean): Session => {
    const known = typeof id === 'string' ? sessions.get(id) : undefined
    const session: Session = known ?? (isStart ? undefined : socket.data.session) ?? { id: randomUUID() }
    sessions.set(session.id, session)
    if (isStart) socket.data.session = session
    socket.data.session ??= session
    return session
  }

  /** Does a request, or finds the answer that it had before: an id names one request of a session. */
  const answer = ({ name, datas, cback }: ReturnType<typeof opened>, context: Context): Promise<unknown> => {
    const handler = answers[name] as ((datas: unknown, context: Context) => unknown) | undefined
    const done = async (): Promise<unknown> => handler?.(datas, context)
    if (cback === undefined) return done()
    const before = given.get(context.session) ?? new Map<string, Promise<unknown>>()
    given.set(context.session, before)
    const key = `${name} ${cback}`
    const reply = before.get(key) ?? done()
    before.set(key, reply)
    return reply
  }

  const disturbance = (name: RequestName): Disturbance => {
    for (const entry of disturbances)
      if (entry.name === name && entry.left > 0) {
        entry.left--
        return entry.how
      }
    return {}
  }

  const take = async (socket: Socket, request: Request): Promise<void> => {
    const asked = opened(request)
    const { name, datas } = asked
    const start = name === 'sessions/init' ? (datas as { sessionid?: unknown }) : undefined
    const session = sessionOf(socket, (start ?? request).sessionid, !!start)
    const cookies = socket.handshake.headers.cookie ?? ''
    const received: Received = { name, datas, session: session.id, cookies, request }
    const asks: Set<string> = (socket.data.asks ??= new Set())
    const key = `${name} ${asked.cback}`
    const isRepeated = asked.cback !== undefined && asks.has(key)
    asks.add(key)
    if (!isRepeated) {
      link.received.push(received)
      for (const look of [...watchers]) look(received)
    } else if (holds.has(name)) return

    const sendTo =
      (chosen: (one: Socket) => boolean): Send =>
      (message, payload, more) => {
        for (const one of web.sockets.values())
          if (chosen(one)) send(one, { ...messageNamed(message, { datas: payload }), ...more })
      }
    const isSession = (one: Socket): boolean => one.data.session === session
    const isCustomer = (one: Socket): boolean =>
      isSession(one) || (!!session.customer && (one.data.session as Session)?.customer === session.customer)
    const isAsker = (one: Socket): boolean => (socket.connected ? one === socket : isSession(one))
    const then: (() => void)[] = []
    const how = disturbance(name)
    const own =
      'reply' in how
        ? how.reply
        : await answer(asked, {
            session,
            request,
            push: sendTo(isSession),
            tell: sendTo(isAsker),
            tellOthers: sendTo((one) => isSession(one) && one !== socket),
            reach: sendTo(isCustomer),
            announce: link.push,
            progress: (reply) => {
              for (const one of web.sockets.values()) if (isAsker(one)) send(one, closed(asked, request, reply))
            },
            afterwards: (step) => void then.push(step),
          })
    const reply = how.change && own !== undefined ? how.change(own as never) : own
    if (how.delay) await pause(how.delay)
    const leave = (): void => {
      const times = reply === undefined || how.drop ? 0 : (how.repeat ?? 1)
      const message = start ? opening(request, reply) : closed(asked, request, reply)
      for (let sent = 0; sent < times; sent++)
        for (const one of web.sockets.values()) if (isAsker(one)) send(one, message)
      for (const step of then) step()
    }
    const held = holds.get(name)
    if (held) held.push(leave)
    else leave()
  }
  /** The answer to a session start names the process and the node that serve the session. */
  const opening = ({ module, action, cback }: Request, reply: unknown): ReceivedMessage => ({
    module,
    action,
    datas: { pid: pid(), ...(reply as object) },
    nodename: 'node01',
    ...(cback !== undefined && { cback }),
  })

  web.on('connection', (socket) => {
    socket.on(events.request, (request?: Request | null) => {
      if (typeof request !== 'object' || !request) return
      // What it names may be no text.
      take(socket, request).catch((error: Error) => console.error(request.module, request.action, error))
    })
  })
  return link
}
