import { usePart } from './parts'
import { vimo } from './vimo'
import { afterFrame, inSlices } from './wait'

let shown = (): void => {}
let filled = (): void => {}

/** Settles once the first screen shows. */
export const firstScreen: Promise<void> = new Promise((resolve) => {
  shown = resolve
})

/** Settles once the first screen has its content, which has the line and the processor to itself. */
export const firstContent: Promise<void> = new Promise((resolve) => {
  filled = resolve
})

let stage: 'before' | 'building' | 'filled' = 'before'
/** What waits for the content, the files behind the rest. */
const steps: (() => void)[] = []
const loads: (() => void)[] = []

/** The splash screen still covers the page, or has just begun to leave. */
export const isFirstScreen = (): boolean => stage === 'building'

export function firstScreenBegins(): void {
  stage = 'building'
}

export function firstScreenShown(): void {
  performance.mark('firstScreen')
  shown()
}

/** The customer sees the content first; what was put off for its sake follows. */
export function firstScreenFilled(): void {
  afterFrame(() => {
    stage = 'filled'
    filled()
    inSlices([...steps.splice(0), ...loads.splice(0)], (step) => {
      try {
        step()
      } catch (error) {
        vimo.log('E', error)
      }
    })
  })
}

/** Puts off what the first screen can do without while it is being built. At any other time it is done at once. */
export function afterContent(step: () => void): void {
  if (stage === 'building') steps.push(step)
  else step()
}

/** Fetches a file that the first screen does without, so that it is there when it is needed. */
export function fetchAfterwards(load: () => Promise<unknown>): void {
  const fetch = (): void => usePart(load, () => {})
  if (stage === 'filled') fetch()
  else loads.push(fetch)
}
