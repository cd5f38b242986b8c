import type { DatasOf, EventMessage, ReplyOf, Requests } from './protocol'
import { messageNamed } from './socket/protocol'
import { vimo } from './vimo'

/**
 * Sends a request by its name, typed. Each reply goes to the callback; `once` keeps a request that charges or creates
 * something from being sent again after a reconnection.
 */
export function request<Name extends keyof Requests>(
  name: Name,
  datas: DatasOf<Name>,
  onReply?: (datas: ReplyOf<Name>, time?: number | string) => void,
  once?: 'once',
): void {
  const content: Partial<EventMessage> = {}
  if (datas !== undefined) content.datas = datas
  if (onReply) content.cback = onReply as EventMessage['cback']
  if (once) content.cbackNoRetry = true
  vimo._emit(messageNamed(name, content))
}
