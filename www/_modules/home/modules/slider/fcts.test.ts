/*
 * Pins the slider's pure calculations: scaled sizes, class names, and the defaults for settings
 * left open.
 */
import { expect, test } from 'vitest'
import { classOf, motionOf, sizeIn } from './fcts'

test('slides keep their proportions in every width, and their names as classes', () => {
  expect(sizeIn(500, { width: '1000', height: '400' })).toEqual({ ratio: 0.5, width: 500, height: 200 })
  // No height is given, so 400 counts: 400 * 0.75 = 300.
  expect(sizeIn(900, { width: 1200 })).toEqual({ ratio: 0.75, width: 900, height: 300 })
  expect(classOf('Été 2027, n° 1_a-b!')).toBe('t2027n1_a-b')
  expect(motionOf({})).toEqual({ isFading: true, speed: 2000, timeout: 2000 })
  // The text "0" is a value of its own and doesn't fall back to 2000.
  expect(motionOf({ slideTransition: 'scroll', timeout: '0' })).toMatchObject({ isFading: false, timeout: 0 })
})
