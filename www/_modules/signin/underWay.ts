import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { renewSession } from '../sessions/start'

// A sign-in or sign-up whose answer is still to come. The server may have let the customer in without anybody here knowing it.

/** What was sent, and from which page; nothing while no answer is awaited. */
let underWay: { form: 'signin' | 'signup'; page: string } | undefined

export const signinAsked = (form: 'signin' | 'signup' = 'signin'): void => {
  underWay = { form, page: location.hash }
}
export const isSigningIn = (): boolean => underWay?.form === 'signin'
/** The session may be that of somebody with an account before the page knows it. */
export const isBeingLetIn = (): boolean => underWay !== undefined

/** Notes that the form was answered. True when the customer has gone to another page meanwhile. */
export function signinAnswered(): boolean {
  const hasLeft = !!underWay && underWay.page !== location.hash
  underWay = undefined
  return hasLeft
}

/** Drops what is under way, so that its answer doesn't let in whoever uses the device next. */
export function giveUpSignin(): void {
  if (!underWay) return
  underWay = undefined
  renewSession()
}

/** Milliseconds for which a customer is held back until the server can hear him again. */
const patience = 5000

/** Giving up has ended the link: another try would be refused before the next one has its session. */
export const nextSession = (): Promise<void> =>
  new Promise((resolve) => {
    until(() => vimo.vars.sessionID, { every: 100, limit: patience }, resolve, resolve)
  })
