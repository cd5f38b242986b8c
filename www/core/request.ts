import type { DatasOf, EventMessage, ReplyOf, Requests } from './protocol'
import { messageNamed } from './socket/protocol'
import { vimo } from './vimo'

type OnReply<Name extends keyof Requests> = (datas: ReplyOf<Name>, time?: number | string) => void

/** Sends a request by its name, typed. Each reply goes to the callback. */
export function request<Name extends keyof Requests>(name: Name, datas: DatasOf<Name>, onReply?: OnReply<Name>): void
/**
 * A request that charges or creates something goes out now or never: false tells that there is no link, and that the
 * server will never hear of it.
 */
export function request<Name extends keyof Requests>(
  name: Name,
  datas: DatasOf<Name>,
  onReply: OnReply<Name> | undefined,
  once: 'once',
): boolean
export function request<Name extends keyof Requests>(
  name: Name,
  datas: DatasOf<Name>,
  onReply?: OnReply<Name>,
  once?: 'once',
): boolean {
  const content: Partial<EventMessage> = {}
  if (datas !== undefined) content.datas = datas
  if (onReply) content.cback = onReply as EventMessage['cback']
  if (once) content.cbackNoRetry = true
  return vimo._emit(messageNamed(name, content)) !== false
}
