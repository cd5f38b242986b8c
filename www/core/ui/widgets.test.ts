import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../dom'
import { comes, openSite } from '../fixture'
import { vimo } from '../vimo'
import '../functions/arrays'
import '../functions/financial'
import './widgets'

const { itemsPerLine } = vimo.functions

beforeEach(() => {
  vi.useFakeTimers()
  openSite()
  document.body.innerHTML = ''
  return () => vi.useRealTimers()
})

test('an amount runs to its end; a later run on the same element takes over', () => {
  const element = document.body.appendChild(document.createElement('b'))
  const figures: string[] = []
  vimo.spinAmount(element, undefined, '10.00', 1000, (_element, figure) => figures.push(figure))
  vi.advanceTimersByTime(500)
  expect(Number(element.textContent)).toBeCloseTo(5, 0)
  vimo.spinAmount(element, 10, '0.00', 1000)
  const seen = figures.length
  vi.advanceTimersByTime(1100)
  expect(element.textContent).toBe('0.00')
  expect(figures).toHaveLength(seen)
  for (const end of [0, undefined, null]) vimo.spinAmount(element, 5, end, 1000)
  vi.advanceTimersByTime(1100)
  expect(element.textContent).toBe('0.00')
})

/** Items of the given heights in rows of three, as a page would lay them out. */
function layOut(heights: number[]): HTMLElement[] {
  return heights.map((height, index) => {
    const item = document.body.appendChild(document.createElement('p'))
    Object.defineProperties(item, {
      offsetTop: { value: Math.floor(index / 3) * 500 },
      offsetHeight: { value: height },
    })
    return item
  })
}

test('full rows get the height of the tallest item so far and an even width, a last short row is left alone', () => {
  const items = layOut([10, 30, 20, 25, 5, 5, 90])
  itemsPerLine.getHeight({ elem: '.none' })
  itemsPerLine.getHeight({ elem: 'p', flexWidth: true })
  expect(items.map((item) => item.style.height)).toEqual(['30px', '30px', '30px', '30px', '30px', '30px', ''])
  expect(items[5]?.getAttribute('data-linecount')).toBe('1')
  expect(items[0]?.style.maxWidth).toBe('33%')
  expect([itemsPerLine.count({ elem: 'p' }), itemsPerLine.count({ elem: '.none' })]).toEqual([3, 0])
})

test('an explanation opens at the first tap, also where that comes before its code, and closes at the next one', async () => {
  vi.useRealTimers()
  const button = document.body.appendChild(document.createElement('button'))
  $(button).popover({ title: 'Why?', content: 'Because.', animation: false })
  const shown = (): string | undefined => document.querySelector('.popover.show .popover-body')?.textContent
  button.click()
  await comes(() => expect(shown()).toBe('Because.'))
  button.click()
  await comes(() => expect(shown()).toBeUndefined())
})

test('checkboxes and radios get their look once, toggles and stars none', () => {
  document.body.innerHTML =
    '<label><input type="checkbox"></label><input type="radio" class="star"><input type="checkbox" class="toggle">'
  vimo.ui.uniform.init()
  vimo.ui.uniform.init()
  expect(document.querySelectorAll('.checker')).toHaveLength(1)
  expect(document.querySelector('label > .checker > input')).toBeTruthy()
})
