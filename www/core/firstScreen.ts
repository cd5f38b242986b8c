import { usePart } from './parts'

let shown = (): void => {}
let filled = (): void => {}

/** Settles once the first screen shows. */
export const firstScreen: Promise<void> = new Promise((resolve) => {
  shown = resolve
})

/** Settles once the first screen has its content, which has the line to itself: what it does without is fetched then. */
export const firstContent: Promise<void> = new Promise((resolve) => {
  filled = resolve
})

export function firstScreenShown(): void {
  performance.mark('firstScreen')
  shown()
}

export function firstScreenFilled(): void {
  filled()
}

/** Fetches a file that the first screen does without, so that it is there when it is needed. */
export function fetchAfterwards(load: () => Promise<unknown>): void {
  void firstContent.then(() => usePart(load, () => {}))
}
