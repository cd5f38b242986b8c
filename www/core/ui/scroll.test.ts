import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../dom'
import { openSite } from '../fixture'
import { vimo } from '../vimo'
import { type Scroll, scrollTo, stopScroll } from './scroll'

let top = 0
beforeEach(() => {
  openSite({ parentFrame: { scroll: vi.fn() } })
  $('body').html('<nav id="mainNav"></nav><p id="far"></p><div class="modal"><b id="inside"></b></div>')
  for (const element of $('#far, #inside').toArray())
    element.getBoundingClientRect = () => ({ top: top - element.ownerDocument.documentElement.scrollTop }) as DOMRect
  Element.prototype.scrollTo = function (this: Element, to?: ScrollToOptions | number) {
    if (typeof to === 'object') this.scrollTop = to.top ?? 0
  }
})

test('an element comes to the top of the page, or of its dialog', async () => {
  top = 900
  expect(scrollTo('#nowhere', 0)).toBe('is_undefined')
  expect(scrollTo('#inside', 0)).toBe('is_modal')
  const cback = vi.fn()
  const scroll = scrollTo('#far', 0, { offset: -50, cback }) as Scroll
  expect(vimo.vars._scrolling).toBe(true)
  await scroll.finished
  expect([document.documentElement.scrollTop, cback.mock.calls.length, vimo.vars._scrolling]).toEqual([850, 1, false])
  expect(vimo.parentFrame.scroll).toHaveBeenCalledWith(900)
  expect(document.querySelector('.modal')?.scrollTop).toBe(900)
})

test("the customer's wheel ends the scroll where it is", async () => {
  top = 5000
  const from = document.documentElement.scrollTop
  const scroll = scrollTo('#far', 10_000) as Scroll
  stopScroll()
  await scroll.finished
  expect(document.documentElement.scrollTop).toBe(from)
})
