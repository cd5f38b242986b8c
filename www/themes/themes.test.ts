import { beforeAll, expect, test } from 'vitest'
import { openSite } from '../core/fixture'
import '../_modules/account/template'
import '../_modules/checkout/template'
import '../core/templates/base'
import '../core/templates/builders'
import '../core/templates/notices'
import { $ } from '../core/dom'
import { compile, template } from '../core/templates'
import { vimo } from '../core/vimo'
import './default'

beforeAll(async () => {
  openSite({ cfg: { cdn: { system: '' } }, Date: { get: () => new Date(2030, 5, 1) } })
  await Promise.all(
    ['light', 'horizontalMenu', 'horizontalMenu-alt', 'retail'].map((name) => import(`./theme-default-${name}.ts`)),
  )
})

const page = (theme: string, view: object = {}): JQuery => {
  vimo.cfg.site.theme = theme
  return $('<div>').html(compile(template.system.base.builder())(view))
}

test.each([
  ['default-default', { wrap: false, above: false, inContent: true, footer: false }],
  ['default-light', { wrap: false, above: false, inContent: true, footer: false }],
  ['default-horizontalMenu', { wrap: true, above: true, inContent: false, footer: false }],
  ['default-horizontalMenu-alt', { wrap: true, above: true, inContent: false, footer: true }],
  ['default-retail', { wrap: true, above: true, inContent: false, footer: false }],
  ['never-loaded', { wrap: false, above: false, inContent: true, footer: false }],
])('%s arranges the base page', (theme, expected) => {
  const html = page(theme)
  const has = (selector: string): boolean => html.find(selector).length > 0
  expect({
    wrap: has('#contentWrap > main') && has('#contentWrap > .vimoSidebar'),
    above: has('#contentWrap > .catsAboveAll + main'),
    inContent: has('main > .vimoCategoriesWrapper'),
    footer: has('#Footer .footer-nav .vimoCategoriesWrapper'),
  }).toEqual(expected)
  expect(has('#contentWrap .smallDevicesMenu, #contentWrap #Pane-Categories')).toBe(false)
  // Where there is no column beside the content, a large window chooses above it whom a product is for.
  expect(has('.smallDevicesMenu.hidden-lg')).toBe(!has('.vimoSidebar.hidden'))
  const slots = html.find('#Pane-Content').children().not('.checkoutProgressSteps').toArray()
  expect(slots.map(({ className }) => className)).toEqual(['defaultSpinArea', 'homePageSlider hidden', 'colwrapper'])
  expect(html.find('main').attr('class')).not.toMatch(/undefined|hiden/)
})

test("the footer names the maker of a shop's site and the product of a restaurant's", () => {
  const footer = (view: object): JQuery => page('default-default', view).find('#Footer')
  expect(footer({ isRetail: true }).find('img').attr('src')).toBe('assets/logos/halvorix/logo_v.svg')
  expect(footer({ imgs_mobile: true }).find('img').attr('src')).toBe('assets/dist/logos/quellory/logo_chef.svg')
  expect(footer({ version: '3.9', mobile: true }).find('[href="#!/changelog"]').text()).toBe('v.3.9\u00a0Mobile')
  expect(footer({}).text()).toContain('© 2030')
})
