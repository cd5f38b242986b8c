let shown = (): void => {}

/** Settles once the first screen shows: what it does without is fetched then. */
export const firstScreen: Promise<void> = new Promise((resolve) => {
  shown = resolve
})

export function firstScreenShown(): void {
  performance.mark('firstScreen')
  shown()
}
