import type { EventMessage, Requests } from '../protocol'
import { vimo } from '../vimo'
import { opened, type ReceivedMessage } from './protocol'

type Callback = (datas: unknown, time?: number | string) => void
export type Id = number | string
/** A message, or one of the records nested in it as `datas`: each may hold the callback. */
interface Holder {
  cback?: unknown
  cbackNoRetry?: boolean
  datas?: unknown
}

/** A request that has had no reply yet. */
interface Pending {
  resend: () => void
  drop: () => void
}

/** Milliseconds for which a callback is kept after its last reply. */
const kept = 60_000
/** Milliseconds between two requests that are sent again. */
const resendPause = 500

/** What everybody is told alike. All other requests belong to the customer who is there when they are made. */
const common: ReadonlySet<string> = new Set<keyof Requests>([
  'core/getTime',
  'core/getUUID',
  'categories/get',
  'products/get',
  'products/getPriceAndStatusOverride',
  'products/getProduct',
  'products/getSimilarProducts',
  'products/getStock',
])

// Ids come back from outside: a record without a prototype answers only to those that were given out.
const record = (): object => Object.create(null)
const isRecord = (value: unknown): value is Holder => typeof value === 'object' && value !== null

/** Tells whether a message, or a record nested in it as `datas`, is marked as one that charges or creates something. */
export const isNowOrNever = ({ cbackNoRetry, datas }: Holder): boolean =>
  Boolean(cbackNoRetry) || (isRecord(datas) && isNowOrNever(datas))

/** The reply callbacks, and the requests that still wait for their first reply. */
export const callBacks = {
  _cbacks: record() as Record<Id, Callback>,
  _cbacksDel: record() as Record<Id, ReturnType<typeof setTimeout>>,
  _persists: record() as Record<Id, Pending>,
  /** Ids of the requests that outlast the customer. */
  _common: new Set<string>(),
  _resendTmr: undefined as ReturnType<typeof setTimeout> | undefined,

  /** Who waits for a message of a name that may come without a callback, in the order of asking. */
  _awaited: new Map<string, ((datas: unknown) => void)[]>(),

  /** Hears the next message of the name that nobody awaits before. Returns what ends the wait. */
  awaitMessage(name: string, hear: (datas: unknown) => void): () => void {
    const { _awaited } = callBacks
    _awaited.set(name, [...(_awaited.get(name) ?? []), hear])
    return () =>
      _awaited.set(
        name,
        (_awaited.get(name) ?? []).filter((one) => one !== hear),
      )
  },

  /** The id of the latest request that awaits a reply. */
  _latest: undefined as Id | undefined,

  /** Hears the replies to a request that another page has made, or this one before it was loaded anew. Returns what ends the wait. */
  resume(id: Id, hear: Callback): () => void {
    callBacks._cbacks[id] ??= hear
    return () => callBacks._cbacks[id] === hear && delete callBacks._cbacks[id]
  },

  /** Keeps the callback that the message, or a record nested in it, holds, and puts an id in its place. */
  set(message: Holder, root: EventMessage): void {
    let holder = message
    while (typeof holder.cback !== 'function') {
      if (!isRecord(holder.datas)) return
      holder = holder.datas
    }
    const id = freeId()
    callBacks._latest = id
    callBacks._cbacks[id] = holder.cback as Callback
    if (common.has(`${root.module}/${root.action}`)) callBacks._common.add(String(id))
    if (!isNowOrNever(root))
      callBacks._persists[id] = {
        resend() {
          console.warn(`Request #${id} ${root.module}.${root.action} failed to get a reply, resend.`)
          vimo._socket._emitSend(root)
        },
        drop: () => delete callBacks._persists[id],
      }
    for (let inner: unknown = holder; isRecord(inner); inner = inner.datas) delete inner.cback
    // Who answers for a sub-module looks for it where the callback was.
    root.cback = holder.cback = id
  },

  /** The message was never sent: nothing will answer it. */
  drop({ cback }: EventMessage): void {
    delete callBacks._cbacks[cback as Id]
  },

  /** Hands a reply to the callback of its request; false when there is none. */
  route(reply: ReceivedMessage): boolean {
    const { name, datas, cback: id } = opened(reply)
    const callback = id === undefined ? undefined : callBacks._cbacks[id]
    if (id === undefined || !callback) {
      const hear = callBacks._awaited.get(name)?.[0]
      // What has been answered in this way isn't asked again after an outage.
      for (const key in callBacks._persists) if (callBacks._cbacks[key] === hear) callBacks._persists[key]!.drop()
      hear?.(datas)
      return false
    }
    // Settled before the callback runs, so that one that fails isn't asked again for ever.
    callBacks._persists[id]?.drop()
    clearTimeout(callBacks._cbacksDel[id])
    callBacks._cbacksDel[id] = setTimeout(() => {
      delete callBacks._cbacks[id]
      delete callBacks._cbacksDel[id]
      callBacks._common.delete(String(id))
    }, kept)
    callback(datas, reply.time)
    return true
  },

  /** The customer has left: what he asked for isn't sent again, and the answers reach nobody. */
  forget(): void {
    callBacks._awaited.clear()
    for (const id of Object.keys(callBacks._cbacks)) {
      if (callBacks._common.has(id)) continue
      callBacks._persists[id]?.drop()
      callBacks._cbacks[id] = () => {}
    }
  },

  /** Sends the unanswered requests again, in the order in which they were made. */
  resendAll(ids: string[] = Object.keys(callBacks._persists)): void {
    const next = ids.findIndex((id) => callBacks._persists[id])
    if (next < 0) return
    callBacks._persists[ids[next]!]!.resend()
    callBacks._resendTmr = setTimeout(() => callBacks.resendAll(ids.slice(next + 1)), resendPause)
  },

  /** Starts the sending-again after a delay, in place of a run under way. */
  resendLater(delay: number): void {
    callBacks.stopResending()
    callBacks._resendTmr = setTimeout(() => callBacks.resendAll(), delay)
  },

  stopResending(): void {
    clearTimeout(callBacks._resendTmr)
  },
}

function freeId(): Id {
  let id: Id = vimo.microtime()
  if (id in callBacks._cbacks) id = `${id}${typeof performance === 'object' ? performance.now() : false}`
  if (id in callBacks._cbacks) id += vimo.password.generate(10, false)
  return id
}
