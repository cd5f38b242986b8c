import { randomUUID } from 'node:crypto'
import type { Server as HttpServer } from 'node:http'
import { type Namespace, Server, type Socket } from 'socket.io'

/** A request as it arrives: what the module said, with the stamps of the client's link. */
export interface Request<Datas = unknown> {
  module: string
  action: string
  datas: Datas
  cback?: number | string
  sessionid?: string
  siteID?: string
  version?: string
  mobile?: boolean
  device?: { uuid?: string; serial?: string; fullid?: string }
  kiosk?: { id?: string }
}

/** An answer or a push. */
export interface Reply {
  module: string
  action: string
  datas: unknown
  cback?: number | string
  time?: number
  nodename?: string
}

/** What the server remembers of a customer's device between two connections. */
export interface Session {
  id: string
  /** The answers given, so that a request that comes again is answered again without being done twice. */
  answered: Map<string, Promise<unknown>>
}

/** A request in the list of what the server received. */
export interface Received extends Request {
  name: string
  session: string
  /** When it came, on the clock of the machine. */
  at: number
}

export interface Answering {
  request: Request
  session: Session
  /** Sends a message to every connection of the session. */
  push: (name: string, datas: unknown) => void
}

/** Answers one kind of request; `undefined` is no answer. */
export type Answer = (datas: never, context: Answering) => unknown

export interface Link {
  received: Received[]
  stop: () => Promise<void>
}

export function nameOf(request: Request): string {
  return `${request.module}/${request.action}`
}

/** The ordering server's end of the link. */
export function openLink(http: HttpServer, answers: Record<string, Answer>): Link {
  const io = new Server(http, { serveClient: false })
  const web: Namespace = io.of('/web')
  const sessions = new Map<string, Session>()
  const received: Received[] = []
  const pid = String(process.pid)

  const send = (socket: Socket, reply: Reply): void => {
    socket.emit('user.event.return', { ...reply, time: Date.now() })
  }

  const sessionOf = (socket: Socket, id: string | undefined): Session => {
    const known = id === undefined ? undefined : sessions.get(id)
    const session: Session = known ?? { id: randomUUID(), answered: new Map() }
    sessions.set(session.id, session)
    socket.data.session = session
    return session
  }

  web.on('connection', (socket) => {
    socket.on('user.event', async (request: Request) => {
      const name = nameOf(request)
      const start = name === 'sessions/init' ? (request.datas as { sessionid?: string }) : undefined
      const session: Session = socket.data.session ?? sessionOf(socket, start?.sessionid ?? request.sessionid)
      received.push({ ...request, name, session: session.id, at: Date.now() })
      const push = (message: string, datas: unknown): void => {
        const [module = '', action = ''] = message.split('/')
        for (const one of web.sockets.values()) if (one.data.session === session) send(one, { module, action, datas })
      }
      const answer = answers[name]
      const datas = (await answer?.(request.datas as never, { request, session, push })) as object | undefined
      if (datas === undefined) return
      const reply: Reply = { module: request.module, action: request.action, datas }
      if (request.cback !== undefined) reply.cback = request.cback
      if (start) {
        reply.nodename = 'node01'
        reply.datas = { pid, sessionid: session.id, ...datas }
      }
      send(socket, reply)
      if (start)
        for (const opening of [
          'system/getSiteInfos',
          'system/getSiteOptions',
          'system/getBranchs',
          'downtime/getDowntimes',
          'promos/getPromos',
        ]) {
          const [module = '', action = ''] = opening.split('/')
          send(socket, {
            module,
            action,
            datas: await answers[opening]?.(undefined as never, { request, session, push }),
          })
        }
    })
  })

  return { received, stop: async () => void (await io.close()) }
}
