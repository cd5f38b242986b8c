import { usePart } from './parts'
import { vimo } from './vimo'
import { afterFrame, inSlices, nextTask, pause } from './wait'

let shown = (): void => {}
let filled = (): void => {}
let completed = (): void => {}

/** Settles once the first screen shows. */
export const firstScreen: Promise<void> = new Promise((resolve) => {
  shown = resolve
})

/** Settles once the first screen has its content: other work waits for that. */
export const firstContent: Promise<void> = new Promise((resolve) => {
  filled = resolve
})

const pictures: Promise<void> = new Promise((resolve) => {
  completed = resolve
})
/** Settles once its pictures are there too: other loads wait for that. Each goes on in a task of its own. */
export const freeLine = (): Promise<void> => pictures.then(nextTask)

let stage: 'before' | 'building' | 'filled' | 'complete' = 'before'
/** What `afterContent` and `afterPictures` have put off. */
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

/** What shows in the window and is still loading, such as pictures. */
const arriving: Promise<unknown>[] = []
/** Milliseconds for which all other loads wait for it. */
const patience = 2500

/** Has the loads that nobody has asked for yet wait for this part of the first screen. */
export function comesFirst(part: Promise<unknown>): void {
  if (stage !== 'complete') arriving.push(part)
}

async function allArrived(): Promise<void> {
  // What has been drawn asks for its pictures some frames later, when the browser has told which stand in the window.
  for (let frames = 0; frames < 5; frames++) await new Promise<void>(afterFrame)
  if (!arriving.length) return
  await Promise.allSettled(arriving.splice(0))
  return allArrived()
}

/** Whoever uses the page needs the rest of it at once. */
const firstUse = (): Promise<unknown> =>
  new Promise((resolve) => {
    for (const type of ['pointerdown', 'keydown', 'hashchange'])
      addEventListener(type, resolve, { capture: true, once: true })
  })

function runAll(steps: (() => void)[]): void {
  inSlices(steps.splice(0), (step) => {
    try {
      step()
    } catch (error) {
      vimo.log('E', error)
    }
  })
}

/** The customer sees the content first, then its pictures; what was put off for their sake follows. */
export function firstScreenFilled(): void {
  afterFrame(async () => {
    stage = 'filled'
    filled()
    runAll(steps)
    await Promise.race([allArrived(), firstUse(), pause(patience)])
    stage = 'complete'
    completed()
    runAll(loads)
  })
}

/** Puts off what the first screen can do without while it is being built. At any other time it is done at once. */
export function afterContent(step: () => void): void {
  if (stage === 'building') steps.push(step)
  else step()
}

/** The pictures of the first screen are still to come. */
export const arePicturesAwaited = (): boolean => stage === 'building' || stage === 'filled'

/** Puts off a step that fetches something until the pictures of the first screen are there. */
export function afterPictures(step: () => void): void {
  if (arePicturesAwaited()) loads.push(step)
  else step()
}

/** Fetches a file that the first screen does without, so that it is there when it is needed. */
export function fetchAfterwards(load: () => Promise<unknown>): void {
  const fetch = (): void => usePart(load, () => {})
  if (stage === 'complete') fetch()
  else loads.push(fetch)
}
