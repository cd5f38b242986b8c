interface Wait {
  /** Milliseconds between two looks. */
  every: number
  /** The wait ends unheard when the customer has left this route: the beginning of the location hash. */
  route?: string
  /** Milliseconds after which the wait gives up. */
  limit?: number
}

/** Settles after so many milliseconds. */
export const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds))

/**
 * Calls `then` as soon as `ready` gives a true value: at once when it does already, else at the next look.
 * Returns what ends the wait early.
 */
export function until(ready: () => unknown, wait: Wait, then: () => void, giveUp?: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let waited = 0
  const look = (): void => {
    if (wait.route !== undefined && !location.hash.startsWith(wait.route)) return
    if (ready()) then()
    else if (wait.limit !== undefined && waited >= wait.limit) giveUp?.()
    else {
      waited += wait.every
      timer = setTimeout(look, wait.every)
    }
  }
  look()
  return () => clearTimeout(timer)
}
