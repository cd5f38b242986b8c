import { forVisitor } from '../customer'
import type { DatasOf, FromServer, Requests } from '../protocol'
import { request } from '../request'
import type { ReceivedMessage } from '../socket/protocol'

/** The server answers a request by its reply, or by a message of the same name. */
type AnswerTo<Name extends keyof Requests> = Requests[Name] extends { reply: infer Reply }
  ? Reply
  : Name extends keyof FromServer
    ? FromServer[Name]
    : undefined

/** Who waits for a message of a name, in the order of asking. */
const waiting = new Map<string, ((datas: never) => void)[]>()

/**
 * Asks the server and gives its answer: `const answer = await ask('account/listOrders', { start })`. Nothing when none comes
 * in time; a customer who has left never hears of it. `once` is for what charges or creates something.
 */
export function ask<Name extends keyof Requests>(
  name: Name,
  datas: DatasOf<Name>,
  { patience = 15_000, once = false }: { patience?: number; once?: boolean } = {},
): Promise<AnswerTo<Name> | undefined> {
  return new Promise((resolve) => {
    const settle = forVisitor((answer?: unknown) => {
      clearTimeout(timer)
      forget(name, settle)
      resolve(answer as AnswerTo<Name> | undefined)
    })
    const timer = setTimeout(settle, patience)
    waiting.set(name, [...(waiting.get(name) ?? []), settle])
    request(name, datas, settle, once ? 'once' : undefined)
  })
}

function forget(name: string, settle: (datas: never) => void): void {
  const others = waiting.get(name)?.filter((one) => one !== settle) ?? []
  if (others.length) waiting.set(name, others)
  else waiting.delete(name)
}

/** Hands a message that bears no callback to whoever has asked first. The module hears it all the same. */
export function hear({ module, action, datas }: ReceivedMessage): void {
  waiting.get(`${module}/${action}`)?.[0]?.(datas as never)
}
