/*
 * Runs the two plugins against markup in the document body. Each test writes its HTML with `show`,
 * applies a plugin, clicks the links it added and reads back the items whose inline `display`
 * isn't `none`. The `log` and `scrollTo` mocks are shared between tests, so their recorded calls
 * are cleared before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../core/dom'
import { openSite } from '../core/fixture'
import './vimoTables'
import './vimoToggle'

const log = vi.fn()
const scrollTo = vi.fn()

beforeEach(() => {
  vi.clearAllMocks()
  // Both plugins hand their new markup to `parseLocales`. The stub puts in no text, so the tests
  // read the `vimo-lang` paths instead.
  openSite({ log, scrollTo, functions: { language: { parseLocales: vi.fn() } } })
})

const numbers = (count: number): number[] => Array.from({ length: count }, (_, position) => position + 1)
const rows = (count: number, attribute = 'data-rendered="true"'): string =>
  numbers(count)
    .map((number) => `<tr ${attribute}><td>${number}</td></tr>`)
    .join('')
const show = (html: string): JQuery => $(document.body).html(html).children().first()
/** The texts of the items that can be seen. */
const seen = (selector: string): string[] =>
  $(selector)
    .not('.triggerShowMore')
    .filter((_, item) => item.style.display !== 'none')
    .toArray()
    .map((item) => item.textContent ?? '')

test('a table is split into pages', () => {
  const cback = vi.fn()
  show(`<table><tbody>${rows(7)}</tbody></table>`).vimoTables({ cback })
  const go = (page: string): string[] => {
    const link = $('.footer a').filter((_, { textContent }) => textContent === page)
    const click = $.Event('click')
    link.trigger(click)
    expect(click.isDefaultPrevented()).toBe(true)
    return [...seen('tbody tr'), $('.footer .active').text()]
  }
  expect($('.footer').text()).toBe('«123»')
  expect(seen('tbody tr')).toEqual(['1', '2', '3'])
  // Stepping back from the first page is held there, as stepping on from the last page is below.
  expect(go('«')).toEqual(['1', '2', '3', '1'])
  // Seven rows at the default three per page make pages of 3, 3 and 1.
  expect(go('3')).toEqual(['7', '3'])
  expect(go('»')).toEqual(['7', '3'])
  expect(go('«')).toEqual(['4', '5', '6', '2'])
  expect(cback).toHaveBeenCalledOnce()
})

test('a short table gets no pages', () => {
  const cback = vi.fn()
  show(`<table><tbody>${rows(3)}</tbody></table>`).vimoTables({ cback })
  // Three rows fit on one page, so `paginate` returns after adding the header and footer, before
  // the links and the callback.
  expect([$('.vimoTables .header').length, $('.footer li').length, seen('tr').length]).toEqual([1, 0, 3])
  expect(cback).not.toHaveBeenCalled()
})

test('a list shows its first items and the others on demand', () => {
  const calls = { onComplete: vi.fn(), onShow: vi.fn(), onHide: vi.fn() }
  // Item 2 isn't ready, so while collapsed it is passed over and item 3 takes its place.
  const items = numbers(4).map((number) => `<li data-rendered="${number !== 2}">${number}</li>`)
  const list = show(`<ul>${items.join('')}</ul>`)
  list.vimoToggle({ show: 2, scroll: true, ...calls })
  expect(seen('li')).toEqual(['1', '3'])
  const state = (): unknown[] => {
    const trigger = $('.triggerShowMore')
    return [trigger.attr('data-show'), trigger.find('.toggleLink').attr('vimo-lang'), trigger.find('i').attr('class')]
  }
  expect(state()).toEqual(['false', 'genericTerms.showMore', 'toggleIcon fa fa-plus'])
  $('.triggerShowMore a').trigger('click')
  expect(seen('li')).toEqual(['1', '2', '3', '4'])
  expect(state()).toEqual(['true', 'genericTerms.showLess', 'toggleIcon fa fa-minus'])
  $('.triggerShowMore a').trigger('click')
  expect(seen('li')).toEqual(['1', '3'])
  expect(Object.values(calls).map((call) => call.mock.calls.length)).toEqual([1, 1, 1])
  expect(scrollTo).not.toHaveBeenCalled()

  // This call finds the stored data and changes nothing: still one trigger and the two items of
  // `show: 2`.
  list.vimoToggle({ show: 1 })
  expect([$('.triggerShowMore').length, seen('li').length]).toEqual([1, 2])
  // `destroy` leaves that stored data in place, so the call after it doesn't set the list up
  // again.
  list.vimoToggle('destroy').vimoToggle({ show: 1 })
  expect([$('.triggerShowMore').length, list.attr('data-showbound'), seen('li')]).toEqual([
    0,
    undefined,
    ['1', '3', '4'],
  ])
})

test('with nothing shown at first every item waits behind a plain link', () => {
  // No item passes `0 < -1`, yet the count of 1 is above `Math.max(-1, 0)`, so the trigger is
  // still added.
  show(`<ul><li>1</li></ul>`).vimoToggle({ show: -1, icons: { less: false, more: false } })
  expect([seen('li').length, $('.triggerShowMore i').length]).toEqual([0, 0])
  $('.triggerShowMore').trigger('click')
  expect(seen('li')).toEqual(['1'])
})

test("an extras table shows only the rows that are ready, and leaves a nested table's rows their place", () => {
  // The nested rows are ready too, but they aren't children of the outer body, so collapsing
  // neither counts nor hides them. Their texts join into `123`.
  const nested = `<tr data-rendered="true"><td><table><tbody>${rows(3)}</tbody></table></td></tr>`
  show(`<div class="ExtraGroupItems"><table id="extras"><tbody>${rows(3)}${rows(1, '')}${nested}</tbody></table></div>`)
  const own = '#extras > tbody > tr'
  $('#extras').vimoToggle({ show: 2, cols: 3, scroll: true, triggerCls: 'alert' })
  expect(seen(own)).toEqual(['1', '2'])
  expect($('.ExtraGroupItems').attr('data-vimotoggle-show')).toBe('2')
  expect($('tr.triggerShowMore.alert > td').attr('colspan')).toBe('3')
  $('.triggerShowMore').trigger('click')
  expect(seen(own)).toEqual(['1', '2', '3', '123'])
  // Expanding scrolls to item `show - 2`, here index 0, at the default speed.
  expect(scrollTo).toHaveBeenLastCalledWith($(own)[0], 250)
})

test('blocks are toggled by a selector', () => {
  show(`<section><p>1</p><p>2</p><p>3</p></section>`).vimoToggle({ target: 'p', show: 1 })
  expect(seen('p')).toEqual(['1'])
  $('section > .triggerShowMore a').trigger('click')
  expect(seen('p')).toEqual(['1', '2', '3'])
})

test('what it has no business with is left alone', () => {
  const table = `<table><tbody>${rows(12)}</tbody></table>`
  show(table).vimoToggle({ show: 1 })
  expect(document.body.innerHTML).toBe(table)
  // A table outside `.ExtraGroupItems` has no host, so no kind is found, and the warning comes
  // before anything is hidden.
  expect(log.mock.calls[0]).toEqual(['W', expect.stringMatching(/^Error code 2 - .*unmanaged type of element\./), true])
  const list = '<div class="fixed"><ul><li>1</li><li>2</li></ul></div>'
  show(list)
    .find('ul')
    .vimoToggle({ show: 1, ignore: ['.fixed'] })
  expect(document.body.innerHTML).toBe(list)
  // The ignored list already has stored data, so the unknown method is passed over without a log
  // entry. The fresh list below has none and is logged.
  $('ul').vimoToggle('open')
  show(list).find('ul').vimoToggle('open')
  expect(log).toHaveBeenLastCalledWith('L', 'Unknown vimoToggle method "open"')
})
