import { beforeEach, expect, test } from 'vitest'
import type { Config } from '../../core/config'
import { vimo } from '../../core/vimo'
import '../../core/dom'
import { getImageUrl } from './images'

beforeEach(() => {
  vimo.cfg = { mobile: false, site: { id: 's' }, cdn: { medias: '/m', userContent: '/c' } } as Config
  vimo.vars = { svgSupport: 'SVG' } as typeof vimo.vars
})

test.each([
  ['', false, false, ''],
  ['a', false, false, '/s/content/image/a.jpg'],
  ['a.png', false, false, '/s/content/image/a.png'],
  ['a.png', true, '400x300', '/m/s/a/png/400x300/a_400x300.png'],
  ['a.svg', true, '400x300', '/m/s/a/svg/a.svg'],
  ['a.undefined', true, false, '/m/s/a/jpg/a.jpg'],
] as const)('address of the image "%s"', (name, mediaNetwork, size, expected) => {
  expect(getImageUrl(name, mediaNetwork, size)).toBe(expected)
})

test('without vector graphics the server draws the image', () => {
  vimo.vars.svgSupport = false
  expect(getImageUrl('a.svg')).toBe('/s/content/image/a.svg.png?forcepng=1')
})
