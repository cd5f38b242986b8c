/*
 * Checks that the markup of a form, split by insertion() into a frame and later steps for the
 * rows, ends up just as if it had gone in whole.
 */
import { expect, test } from 'vitest'
import { $ } from '../../../../core/dom'
import { openMenu } from '../../fixture'
import { insertion } from './content'

const group = (rows: string, more = ''): string =>
  `<div><table class="table extrasTable${more}"><tbody>${rows}</tbody></table></div>`
const row = (name: string): string => `<tr><td>${name}</td></tr>`

test('the rows of each group come into their own place, also among groups of a merchant’s template', () => {
  openMenu()
  const groups = [
    group(row('a'), ' ours'),
    group(row('b') + row('c')),
    group(`<tr><td><table><tbody>${row('d')}</tbody></table></td></tr>${row('e')}`),
    group(row('f')),
  ]
  const content = `<section>${groups.join('')}</section>`
  const place = $('<div></div>')
  const [frame, ...rows] = insertion(place, content)
  frame()
  // Only b, c and f wait for steps: the further class of the first table escapes the pattern, and
  // the nested table keeps d and e in the frame.
  expect(place.text()).toBe('ade')
  for (const step of rows) step()
  expect(place.html()?.replaceAll(' data-loaded="true"', '')).toBe(content)
})
