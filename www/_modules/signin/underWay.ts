import { renewSession } from '../sessions/start'

// A sign-in whose answer is still to come. The server may have let the customer in without anybody here knowing it.

/** The page on which it was asked for. */
let askedOn: string | undefined

export const signinAsked = (): void => {
  askedOn = location.hash
}
export const isSigningIn = (): boolean => askedOn !== undefined

/** The answer is here. Tells whether the customer has gone to another page meanwhile. */
export function signinAnswered(): boolean {
  const hasLeft = isSigningIn() && askedOn !== location.hash
  askedOn = undefined
  return hasLeft
}

/** Nobody waits for the answer any more: whoever stands here next isn't taken for the one who has asked. */
export function giveUpSignin(): void {
  if (!isSigningIn()) return
  askedOn = undefined
  renewSession()
}
