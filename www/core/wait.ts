/** What counts as true or as false. A late member that hasn't come has no answer at all. */
export type Truth = object | string | number | boolean | null | undefined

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
 * Goes on in a task of its own, so that the page answers a tap between two steps of a long work. A hidden tab isn't held up,
 * as it would be by a timer.
 */
export const nextTask = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })

/** Goes on once the browser has shown what was drawn. A hidden tab has nobody to show it to: it waits. */
export function afterFrame(then: () => void): void {
  requestAnimationFrame(() => setTimeout(then))
}

/**
 * Calls `then` as soon as `ready` gives a true value: at once when it does already, else at the next look.
 * Returns what ends the wait early.
 */
export function until(ready: () => Truth, wait: Wait, then: () => void, giveUp?: () => void): () => void {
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

/** Milliseconds that a task may take without holding up a tap. */
const slice = 10

/** Does something for each of many items, in several tasks when one would hold up the page. */
export function inSlices<Item>(items: Item[], act: (item: Item) => void, then?: () => void, start = 0): void {
  const began = performance.now()
  for (let index = start; index < items.length; index++) {
    act(items[index]!)
    if (performance.now() - began > slice && index + 1 < items.length)
      return void nextTask().then(() => inSlices(items, act, then, index + 1))
  }
  then?.()
}
