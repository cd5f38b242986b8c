/*
 * Checks the order in which a key event is read: `key` first, then `charCode`, then `keyCode`,
 * with false for what fits no class.
 */
import { expect, test } from 'vitest'
import { vimo } from '../vimo'
import './keyboard'

// `%` with keyCode 53 tells the order: 53 alone lies within 48 to 57 and would be a number.
test.each([
  [{ key: '5' }, 'number'],
  [{ key: '*', code: 'NumpadMultiply' }, 'number'],
  [{ key: 'a', charCode: 97, keyCode: 97 }, 'alpha'],
  [{ key: '%', keyCode: 53 }, 'special'],
  [{ key: '(', charCode: 40 }, 'special'],
  [{ key: ' ' }, 'nav'],
  [{ key: 'ArrowLeft' }, 'nav'],
  [{ key: 'v', ctrlKey: true }, 'nav'],
  [{ key: '@', ctrlKey: true, altKey: true }, 'special'],
  [{ key: 'F1' }, false],
  [{ charCode: 97 }, 'alpha'],
  [{ keyCode: 32 }, 'nav'],
  [{ keyCode: 33 }, 'nav'],
  [{ keyCode: 106 }, 'number'],
  [{ keyCode: 188 }, 'special'],
  [{ keyCode: 112 }, false],
  [{}, false],
])('the key %o is of type %s', (event, type) => {
  expect(vimo.functions.keyboard.getType(event)).toBe(type)
})
