import { $, type Target } from '../dom'

/** The customer has asked for as little motion as possible. */
export const isCalm = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

/** Plays keyframes on every element of the target; with reduced motion they are over at once. */
export async function play(target: Target, frames: Keyframe[], duration: number): Promise<void> {
  if (isCalm() || typeof Element.prototype.animate !== 'function') return
  const running = $(target as JQuery)
    .toArray()
    .map((element) => element.animate(frames, { duration, easing: 'ease-out' }).finished)
  await Promise.all(running).catch(() => {})
}

/** The latest motion of each element: an earlier one that ends later no longer hides what has been shown again. */
const latest = new WeakMap<Element, object>()

/** Moves every element of the target and gives those that nobody has set in motion again meanwhile. */
async function move(target: Target, frames: (element: HTMLElement) => Keyframe[], duration: number): Promise<JQuery> {
  const elements = $(target as JQuery)
  const motion = {}
  // All are measured before the first one moves, so that the browser computes the layout once.
  const motions = elements.toArray().map((element) => [element, frames(element)] as const)
  await Promise.all(
    motions.map(([element, own]) => {
      latest.set(element, motion)
      return play(element, own, duration)
    }),
  )
  return elements.filter((_, element) => latest.get(element) === motion)
}

export async function fadeIn(target: Target, duration = 200): Promise<void> {
  await move($(target as JQuery).show(), () => [{ opacity: 0 }, {}], duration)
}

export async function fadeOut(target: Target, duration = 200): Promise<void> {
  const gone = await move(target, () => [{}, { opacity: 0 }], duration)
  gone.hide()
}

const clipped = (...heights: number[]): Keyframe[] =>
  heights.map((height) => ({ height: `${height}px`, overflow: 'hidden' }))

export async function slideDown(target: Target, duration = 200): Promise<void> {
  await move($(target as JQuery).show(), ({ offsetHeight }) => clipped(0, offsetHeight), duration)
}

export async function slideUp(target: Target, duration = 200): Promise<void> {
  const gone = await move(target, ({ offsetHeight }) => clipped(offsetHeight, 0), duration)
  gone.hide()
}
