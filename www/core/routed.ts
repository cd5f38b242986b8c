import type { MessageOf } from './protocol'
import { receiver } from './receiver'
import type { ReceivedMessage } from './socket/protocol'
import { vimo } from './vimo'

/** One handler for each message that the server sends to a module: a missing one doesn't compile. */
type Handlers<Receiver extends string> = {
  [Message in MessageOf<Receiver> as Message['action']]: (datas: Message['datas'], message: Message) => void
}

/**
 * The `routeEvent` of a module ("cart") or a sub-module ("cart/catering"). What is meant for a sub-module travels in
 * its parent's "event" message and goes on to it from here. A message that nobody takes leaves a line in the log.
 */
export function routed<Receiver extends string>(handlers: Handlers<Receiver>): (message: MessageOf<Receiver>) => void {
  // The actions come from outside: a map answers to its own names only.
  const byAction = new Map<string, (datas: unknown, message: unknown) => void>(Object.entries(handlers))
  return (message: ReceivedMessage) => {
    const { module, action, datas } = message
    const handle = byAction.get(action)
    if (handle) return handle(datas, message)
    const inner = action === 'event' ? (datas as ReceivedMessage | undefined) : undefined
    const parent = Object.hasOwn(vimo.modules, module) ? vimo.modules[module as keyof typeof vimo.modules] : undefined
    const sub = inner && parent ? receiver(parent, inner.module, 'routeEvent') : undefined
    if (sub) sub(inner)
    else vimo.log('W', [`Nobody takes ${module}.${inner ? `${inner.module}.${inner.action}` : action}`, message])
  }
}
