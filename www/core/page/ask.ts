import { forVisitor } from '../customer'
import type { DatasOf, FromServer, Requests } from '../protocol'
import { request } from '../request'
import { callBacks } from '../socket/callbacks'

/** The server answers a request by its reply, or by a message of the same name. */
export type AnswerTo<Name extends keyof Requests> = Requests[Name] extends { reply: infer Reply }
  ? Reply
  : Name extends keyof FromServer
    ? FromServer[Name]
    : undefined

/** There was no link: the server will never hear of the question. */
export const refused = Symbol('refused')

interface Patience<Answer> {
  /** Milliseconds to wait for an answer, and for each further one. */
  patience?: number
  /** Where the server tells how far it is: this answer ends the question. */
  isLast?(answer: Answer): boolean
  /** Takes the answers before the last one. */
  onProgress?(answer: Answer): void
}

/**
 * Asks the server and gives its answer: `const answer = await ask('account/listOrders', { start })`. Nothing when none comes
 * in time; a customer who has left never hears of it.
 */
export function ask<Name extends keyof Requests>(
  name: Name,
  datas: DatasOf<Name>,
  patience?: Patience<AnswerTo<Name>>,
): Promise<AnswerTo<Name> | undefined>
/**
 * With `once`, for what charges or creates something, it goes out now or never: `refused` says that nothing has happened.
 * No answer then means that nobody knows.
 */
export function ask<Name extends keyof Requests>(
  name: Name,
  datas: DatasOf<Name>,
  patience: Patience<AnswerTo<Name>> & { once: true },
): Promise<AnswerTo<Name> | typeof refused | undefined>
export function ask<Name extends keyof Requests>(
  name: Name,
  datas: DatasOf<Name>,
  { patience = 15_000, isLast, onProgress, once }: Patience<AnswerTo<Name>> & { once?: true } = {},
): Promise<AnswerTo<Name> | typeof refused | undefined> {
  return new Promise((resolve) => {
    const end = (answer?: AnswerTo<Name> | typeof refused): void => {
      clearTimeout(timer)
      stopHearing()
      resolve(answer)
    }
    const giveUp = forVisitor(() => end())
    const hearAnswer = forVisitor((answer: unknown) => {
      const given = answer as AnswerTo<Name>
      if (!isLast || isLast(given)) return end(given)
      clearTimeout(timer)
      timer = setTimeout(giveUp, patience)
      onProgress?.(given)
    })
    let timer = setTimeout(giveUp, patience)
    const stopHearing = callBacks.awaitMessage(name, hearAnswer)
    if (!once) request(name, datas, hearAnswer)
    else if (!request(name, datas, hearAnswer, 'once')) end(refused)
  })
}
