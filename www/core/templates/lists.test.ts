/*
 * Fills the registered templates with small records and checks the resulting markup through
 * jQuery: branch search, navigation bar, change log and recent orders. The imports without names
 * are there for their effect, as they put templates into the shared tree. The tests read that
 * tree, so the stubs must go in before them.
 */
import { beforeAll, expect, test } from 'vitest'
import { $ } from '../dom'
import { compile, template } from '../templates'
import './changelog'
import './lists'
import './recentOrders'
import './root'
import './nav'

beforeAll(() => {
  // The cart's rows and the product image are the modules' own.
  const nothing = (): string => ''
  // `recentOrders.base()` calls all of these while it builds its text, even for products without
  // extras, so each must be a function.
  const customized = { builder: nothing, inclusions: nothing, extras: nothing, halfnhalf: { extras: nothing } }
  Object.assign(template, { cart: { main: { rowParts: { customized } } }, products: { productImage: nothing } })
})

/**
 * The wrapper lets `find` reach the outermost elements too, as jQuery searches only below its
 * starting point.
 */
const draw = (text: string, view: object): JQuery => $('<div>').html(compile(text)(view))

// Each row sets one more flag than the last, which leads one step deeper into the nested sections.
test.each([
  [{}, 'home.searchRes.statusses.disabled'],
  [{ status_enabled: true }, 'home.searchRes.setupNone.label'],
  [{ status_enabled: true, status_online: true }, 'home.searchRes.modeUnavailable.label'],
  [{ status_enabled: true, status_online: true, mode_enabled: true }, 'home.searchRes.offlineBtn.label'],
  [
    { status_enabled: true, status_online: true, mode_enabled: true, status_health: true },
    'home.searchRes.selectBtn.label',
  ],
])('a branch shows one state or button: %o', (state, label) => {
  const view = { branchs: [{ id: 'b1', hours_lang: 'hours', ...state }] }
  const entry = draw(template.pagination.search.branch(), view).find('[data-id="b1"]')
  expect(entry.find('.branchButtonAndStatusses').find('p, button').find('[vimo-lang]').attr('vimo-lang')).toBe(label)
  expect(entry.find('.branchButtonAndStatusses').find('p, button').length).toBe(1)
  expect(entry.find('.branchFees, .branchMinimum').length).toBe(0)
})

// The first record is signed in and a guest at once: signed in wins. Its name must come out as
// written, with the tag escaped.
test.each([
  [{ userSignedIn: true, isGuest: true, firstname: '<i>Zoé' }, '.currentUserName', '<i>Zoé'],
  [{ isGuest: true }, '.vimo_signup_guest [vimo-lang]', ''],
  [{}, '.guestAccount-nav [href="#!/signin"] [vimo-lang]', ''],
])('the bar has the one account entry for %o', (view, selector, text) => {
  const bar = draw(template.system.nav.layout(), { languages: ['fr_CA', 'en_CA'], ...view })
  expect(bar.find(selector).text()).toBe(text)
  expect(bar.find('.account-nav, .guestAccount-nav').length).toBe(1)
  expect(bar.find('[vimo-lng-select]').length).toBe(2)
})

test('the change log leads to the neighbours that a version has', () => {
  const changes = [{ versioncode: 7, changerow: 0, items: [{ label: 'info', type: 'New', itemrow: 1 }] }]
  const page = draw(template.changelog(), { version: '3.1', previous: '3.0', changes })
  expect(page.find('a').attr('href')).toBe('#!/changelog/3.0')
  // One element in all, the link back: there is no `next` and no `notes`, so neither leaves
  // markup.
  expect(page.find('a, blockquote').length).toBe(1)
  expect(page.find('.label-info + span').attr('vimo-lang')).toBe('vimo.datas.changelog.7.changes.0.items.1.text')
})

test('a recent order tells when its product has gone', () => {
  const products = [
    { id: 'a', isAvailable: true, name: 'Pizza', total: '12.00' },
    { id: 'b', isAvailable: false, name: 'Soup' },
  ]
  // HTML parsers drop row tags outside a table, so the rows get one here.
  const table = `<table>${compile(template.system.base.recentOrders.base())({ products })}</table>`
  const rows = $('<div>').html(table).find('tr')
  expect(rows.eq(0).find('s, .alert').length).toBe(0)
  expect(rows.eq(0).find('[vimo-lang-price]').attr('vimo-lang-price')).toBe('12.00')
  expect(rows.eq(1).hasClass('alert-danger')).toBe(true)
  expect(rows.eq(1).find('s').text()).toBe('Soup')
  expect(rows.eq(1).find('.alert b').text()).toBe('Soup')
})
