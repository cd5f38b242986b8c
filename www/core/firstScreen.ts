import { usePart } from './parts'

let shown = (): void => {}

/** Settles once the first screen shows: what it does without is fetched then. */
export const firstScreen: Promise<void> = new Promise((resolve) => {
  shown = resolve
})

export function firstScreenShown(): void {
  performance.mark('firstScreen')
  shown()
}

/** Fetches a file that the first screen does without, so that it is there when it is needed. */
export function fetchAfterwards(load: () => Promise<unknown>): void {
  void firstScreen.then(() => usePart(load, () => {}))
}
