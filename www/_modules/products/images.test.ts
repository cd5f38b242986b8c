import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import { vimo } from '../../core/vimo'
import '../../core/dom'
import { getImageUrl, loadImages } from './images'

beforeEach(() => {
  openSite({ cfg: { site: { id: 's' }, cdn: { medias: '/m', userContent: '/c' } } })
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

/** Pictures that the page asks for, by their ids; only those named can be had. */
function serve(status: number, ...there: string[]): string[] {
  const asked: string[] = []
  class Picture {
    onload = (): void => {}
    onerror = (): void => {}
    set src(address: string) {
      const id = /image\/(\w+)\./.exec(address)![1]!
      asked.push(id)
      queueMicrotask(() => (there.includes(id) ? this.onload() : this.onerror()))
    }
  }
  vi.stubGlobal('Image', Picture)
  vi.stubGlobal('fetch', async () => ({ ok: status < 400, status }))
  vi.stubGlobal('IntersectionObserver', undefined)
  return asked
}
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test.each([
  ['a server in trouble', 500, ['own', 'own', 'own', 'own', 'own', 'plate']],
  ['a file that is no picture', 200, ['own', 'own', 'own', 'own', 'own', 'plate']],
  ['a picture that is gone', 404, ['own', 'plate']],
])('%s: a few tries at most, and then the picture for what has none', async (_, status, expected) => {
  vi.useFakeTimers()
  const asked = serve(status, 'plate')
  Object.assign(vimo, { env: 'dev', log: vi.fn() })
  vimo.functions.arrays = { matrixToArray: () => null } as never
  Object.assign(vimo.datas, { erroredImages: [], options: { menu: { noimageuse: 'plate' } } })
  document.body.innerHTML =
    '<div data-image-loaded="false"><div class="ProductImageElement" data-img-id="own"></div></div>'
  const shown = vi.fn()
  loadImages(document.body, shown)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toEqual(expected)
  expect(document.body.firstElementChild!.getAttribute('data-image-loaded')).toBe('fallback')
  expect(shown).toHaveBeenCalledTimes(1)
  expect(vimo.datas.erroredImages).toEqual(['own'])
})
