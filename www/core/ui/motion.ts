import { $ } from '../dom'

/** What the animations take: an element, a set of elements or a selector. */
export type Target = string | Element | JQuery

const calm = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

/** Plays keyframes on every element of the target; with reduced motion they are over at once. */
export async function play(target: Target, frames: Keyframe[], duration: number): Promise<void> {
  if (calm() || typeof Element.prototype.animate !== 'function') return
  const running = $(target as JQuery)
    .toArray()
    .map((element) => element.animate(frames, { duration, easing: 'ease-out' }).finished)
  await Promise.all(running).catch(() => {})
}

export async function fadeIn(target: Target, duration = 200): Promise<void> {
  $(target as JQuery).show()
  await play(target, [{ opacity: 0 }, {}], duration)
}

export async function fadeOut(target: Target, duration = 200): Promise<void> {
  await play(target, [{}, { opacity: 0 }], duration)
  $(target as JQuery).hide()
}

export async function slideDown(target: Target, duration = 200): Promise<void> {
  const elements = $(target as JQuery).show()
  await each(elements, duration, (height) => [{ height: 0 }, { height }])
}

export async function slideUp(target: Target, duration = 200): Promise<void> {
  const elements = $(target as JQuery)
  await each(elements, duration, (height) => [{ height }, { height: 0 }])
  elements.hide()
}

async function each(elements: JQuery, duration: number, frames: (height: string) => Keyframe[]): Promise<void> {
  await Promise.all(
    elements.toArray().map((element) => {
      const clipped = frames(`${element.offsetHeight}px`).map((frame) => ({ ...frame, overflow: 'hidden' }))
      return play(element, clipped, duration)
    }),
  )
}
