import type { SliderOptions } from '../../protocol'

/** How the slider moves, with what the merchant has left open. Times are in milliseconds. */
export interface Motion {
  isFading: boolean
  speed: number
  timeout: number
}

const numberOr = (value: unknown, otherwise: number): number =>
  value === undefined || value === '' || Number.isNaN(Number(value)) ? otherwise : Number(value)

export const motionOf = ({ slideTransition = 'fade', ...times }: NonNullable<SliderOptions['configs']>): Motion => ({
  isFading: slideTransition === 'fade',
  speed: numberOr(times.slideTransitionSpeed, 2000),
  timeout: numberOr(times.timeout, 2000),
})

/** The size in which slides of a design size show in a container of a width. */
export function sizeIn(
  width: number,
  { width: ownWidth, height: ownHeight }: { width?: number | string; height?: number | string } = {},
): { ratio: number; width: number; height: number } {
  const [across, down] = [numberOr(ownWidth, 1000), numberOr(ownHeight, 400)]
  const ratio = width / across
  // A third of 900 is 300, whatever the fraction says.
  const scaled = (side: number): number => Math.trunc(Number((side * ratio).toFixed(6)))
  return { ratio, width: scaled(across), height: scaled(down) }
}

/** A slide's name as a class. */
export const classOf = (name = ''): string => name.replace(/[^\w-]/g, '')
