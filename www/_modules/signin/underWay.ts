import { renewSession } from '../sessions/start'

// A sign-in whose answer is still to come. The server may have let the customer in without anybody here knowing it.

/** The page from which the sign-in under way was sent; nothing while there is none. */
let askedOn: string | undefined

export const signinAsked = (): void => {
  askedOn = location.hash
}
export const isSigningIn = (): boolean => askedOn !== undefined

/** Notes that the sign-in was answered. True when the customer has gone to another page meanwhile. */
export function signinAnswered(): boolean {
  const hasLeft = isSigningIn() && askedOn !== location.hash
  askedOn = undefined
  return hasLeft
}

/** Drops the sign-in under way, so that its answer doesn't sign in whoever uses the device next. */
export function giveUpSignin(): void {
  if (!isSigningIn()) return
  askedOn = undefined
  renewSession()
}
