/*
 * Checks that showStep sizes the track and its green bar by where the circles stand, at first and
 * again when the observer reports a change. Positions are made up by the test.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import { template } from '../../core/templates'
import './template'

/** Called when the circles have moved. */
let moved = (_entries: object[]): void => {}
class Observer {
  constructor(hear: typeof moved) {
    moved = hear
  }
  observe(): void {}
}
vi.stubGlobal('ResizeObserver', Observer)
afterAll(() => void vi.unstubAllGlobals())

test('the track ends where the circles stand, also after the side cart has come beside them', async () => {
  // Imported only now, since progress.ts creates its ResizeObserver while loading and must find
  // the stub.
  const { showStep } = await import('./progress')
  openSite({ datas: { cart: { customers: [], guestInfos: { signup: { firstname: 'Zoé' } } } } })
  document.body.innerHTML = template.checkout.progress.base()
  const bar = $('.checkoutProgressSteps')
  // draw skips a bar that has no client rects.
  bar[0]!.getClientRects = () => [{}] as never
  const stand = (apart: number): void => {
    for (const [row, circle] of [...bar.find('.stepCircle')].entries())
      circle.getBoundingClientRect = () => ({ left: row * apart, width: 0 }) as DOMRect
  }
  const widths = (): number[] =>
    ['.progressTrack', '.progressBar'].map((part) => Number.parseInt(bar.find(part)[0]!.style.width, 10))
  stand(100)
  showStep(bar, ['signin'])
  // The circle of process is the sixth, 5 × 100 = 500; signin is the second, 1 × 100 = 100.
  await vi.waitFor(() => expect(widths()).toEqual([500, 100]))
  // A guest without an id is known by his name.
  expect(bar.find('.completed').length).toBe(2)
  stand(60)
  // Plays the browser's part: the observer's callback draws again, now with 5 × 60 and 1 × 60.
  moved([{ target: bar.find('.checkoutStep')[0] }])
  await vi.waitFor(() => expect(widths()).toEqual([300, 60]))
})
