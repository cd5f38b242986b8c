/*
 * Checks the HTML builders and `outContent` against a page that is set up anew before each test.
 * The site is opened with spies in place of form binding and translation; they write down the ids
 * of the fragment they receive, so a test sees which elements were treated as well as where they
 * ended up. Builders that return text are parsed into a detached `div` and queried there.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from './dom'
import { openSite } from './fixture'
import { getWindowSize, type InsertionMode, modal, outContent, panel, tabs } from './layout'
import { modal as dialog, panel as titledPanel } from './templates/builders'

const bound = vi.fn()
const rendered = vi.fn()
const ids = (elements: JQuery): string =>
  elements
    .toArray()
    .map(({ id }) => id)
    .join()
const dom = (html: string): JQuery => $('<div>').html(html)

beforeEach(() => {
  vi.clearAllMocks()
  openSite({
    forms: {
      bindFields: { all: (fragment: JQuery) => bound(ids(fragment)) },
      builder: () => {
        throw new Error('no such form')
      },
    },
    ui: { uniform: { init: vi.fn() }, portlets: { sortable: vi.fn() } },
    functions: { language: { parseLocales: (fragment: JQuery) => rendered(ids(fragment)) } },
  })
  $('body').html('<div id="target"><i id="old"></i></div>')
})

// A row holds the mode, the ids handed on for treatment and the ids in the page afterwards, in
// document order. Without a mode the target itself is handed on and `old` is gone; with "p" only
// `a` and `b` are, and `old` stays behind them.
test.each<[InsertionMode | undefined, string, string]>([
  [undefined, 'target', 'target,a,b'],
  ['p', 'a,b', 'target,a,b,old'],
  ['prepend', 'a,b', 'target,a,b,old'],
  [1, 'a,b', 'target,old,a,b'],
  ['replaceWith', 'a,b', 'a,b'],
])('mode %s treats exactly what it inserts', (mode, fragment, page) => {
  const target = $('#target')
  // The white space becomes text nodes. If `insert` did not filter them out, the spies would note
  // `,a,,b,` instead of `a,b`.
  outContent(target, ' <b id="a"></b>\n<b id="b"></b> ', mode)
  expect([bound.mock.calls, rendered.mock.calls]).toEqual([[[fragment]], [[fragment]]])
  expect(ids($('body *'))).toBe(page)
  // With `replaceWith` the mark is set on the element that has left the page, not on what took its
  // place.
  expect(target.attr('data-loaded')).toBe('true')
})

test.each([false, 1] as const)('the host of a kiosk finds the forms that come into the page: mode %s', (mode) => {
  // `find` sees descendants only. In mode 1 the form itself is what was inserted, so `bind` has to
  // be given an element around it.
  const bind = vi.fn((place: JQuery) => ids(place.find('form')))
  vi.stubGlobal('_kiosk', { keyboard: { bind } })
  outContent('#target', '<b></b>', mode)
  outContent('#target', '<form id="f"></form>', mode)
  vi.unstubAllGlobals()
  // Two insertions, one result: content without a form causes no call.
  expect(bind.mock.results.map(({ value }) => value)).toEqual(['f'])
})

test('a form is shown though the host of a kiosk fails to give it a keyboard', () => {
  const bind = (): never => {
    throw new Error('no bridge')
  }
  vi.stubGlobal('_kiosk', { keyboard: { bind } })
  expect(() => outContent('#target', '<form id="f"></form>')).not.toThrow()
  vi.unstubAllGlobals()
})

test('a dialog has the parts that its options ask for', () => {
  const plain = dom(modal({ id: 'm', title: 'Title', body: 'Body' }))
  expect(plain.find('.modal').attr('aria-labelledby')).toBe(plain.find('.modal-title').attr('id'))
  expect(plain.find('#mLabel').text()).toBe('Title')
  expect(plain.find('.modal-header .close').length).toBe(1)
  expect(plain.find('.modal-footer').children().length).toBe(0)

  const bare = dom(modal({ id: 'm', attr: ' data-id="7"', size: 'lg', close: false, footer: false }))
  expect(bare.find('.close, .modal-footer').length).toBe(0)
  expect(bare.find('.modal[data-id="7"] > .modal-dialog.modal-lg').length).toBe(1)

  // Here `cls` reaches both the dialog and its content block, for which `modal` takes a separate
  // `contentCls`.
  const full = dom(dialog({ id: 'm', cls: 'own', title: '', body: '', closeBtn: { label: 'No' }, btns: '<b>Yes</b>' }))
  expect(full.find('.modal.own .modal-content.own .modal-footer').text()).toBe('NoYes')
})

test('a panel has a heading when one is wanted or a title is given', () => {
  // Keeps an empty heading, which gives an empty text, apart from a missing one, which gives
  // undefined.
  const heading = (html: string): string | undefined =>
    dom(html).find('.panel-heading').get(0)?.textContent ?? undefined
  expect(heading(panel({ body: 'x' }))).toBe('')
  expect(heading(panel({ header: false }))).toBeUndefined()
  expect(heading(panel({ header: false, title: 'Title' }))).toBe('Title')
  expect(heading(panel({ header: 'Whole', title: 'Title' }))).toBe('Whole')
  // In this builder `header: false` wins over a title, while in `panel` the title still brings a
  // heading.
  expect(heading(titledPanel({ cls: 'default own', header: false, title: 'Title', body: '' }))).toBeUndefined()
  expect(
    dom(titledPanel({ cls: 'default own', title: 'Title', body: '' })).find('.panel.panel-default.own').length,
  ).toBe(1)
})

test('tab sets open on their first tab, and a failure becomes a text', () => {
  const set = {
    tabs: [
      { id: 'one', locale: 'x', content: { data: 'First' } },
      { id: 'two', locale: 'y' },
    ],
  }
  expect(tabs(set, '#target')).toBeUndefined()
  expect(ids($('.tab-pane.active'))).toBe('one')
  expect($('li.active > a').attr('href')).toBe('#one')
  const broken = { tabs: [{ id: 'one', locale: 'x', content: { type: 'form' as const, form: {} as never } }] }
  // The form builder throws while the HTML is still being put together, so the message comes back
  // before anything is inserted.
  expect(tabs(broken, '#target')).toBe('error rendering tabs: no such form')
})

test('window sizes change at the limits of the style sheet', () => {
  const { happyDOM: browser } = window as unknown as { happyDOM: { setViewport(size: { width: number }): void } }
  const size = (width: number): string => {
    browser.setViewport({ width })
    return getWindowSize()
  }
  // The limits are 768 / 16 = 48em, 992 / 16 = 62em and 1200 / 16 = 75em; 767 gives 47.94em and so
  // stays "xs".
  expect([767, 768, 991, 992, 1199, 1200].map(size)).toEqual(['xs', 'sm', 'sm', 'md', 'md', 'lg'])
})
