/*
 * Draws the base page under different themes and with faulty site templates, and checks the
 * resulting markup. The tests go through `page`, which sets the theme on the shared configuration,
 * compiles the builder's text and puts the result in a detached element. The template tree is
 * shared as well, and the test of the slips leaves its last overrides in it, so a test that
 * follows draws with them.
 */
import { beforeAll, expect, test, vi } from 'vitest'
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
  openSite({
    cfg: { cdn: { system: '' } },
    Date: { get: () => new Date(2030, 5, 1) },
    _sendErrorTrackingInfos: vi.fn(),
  })
  // The theme scripts read the global `template` as they load, and the light one copies the
  // built-in theme. Importing them here runs them after both `./default` and `openSite`; static
  // imports would run before `openSite`.
  await Promise.all(
    ['light', 'horizontalMenu', 'horizontalMenu-alt', 'retail'].map((name) => import(`./theme-default-${name}.ts`)),
  )
})

const page = (theme: string, view: object = {}): JQuery => {
  vimo.cfg.site.theme = theme
  return $('<div>').html(compile(template.system.base.builder())(view))
}

// The light theme has to match the built-in one, and so does a name that was never registered.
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
  // The child and sibling selectors test the place as well: a bar inside `main` or after it
  // doesn't count as above.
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
  // A class missing from the theme's settings could end up in the markup as the word `undefined`.
  expect(html.find('main').attr('class')).not.toMatch(/undefined|hiden/)
})

test('a slip in the templates of a site leaves the rest of its page as it is, and is named', () => {
  type Tree = Record<string, { [name: string]: Tree[string] } & (() => unknown)>
  const { system } = (globalThis as unknown as { template: Tree }).template
  const { base } = system!
  const own = { header: template.system.base.customHeader, logo: template.system.base.logo }
  // Comments and runs of white space become one space, so that only real differences in the markup
  // count.
  const draw = (): string =>
    page('default-default')
      .html()
      .replace(/\s*<!--.*?-->\s*|\s+/g, ' ')
  const whole = draw()
  // In order: an unclosed section, a function that throws, one that returns nothing, a missing
  // `base`, a wrapper without `{{CONTENT}}` and a footer that calls itself without end.
  const slips: [string, unknown][] = [
    ['customHeader', { base: () => '{{#user}}<p>Hi</p>' }],
    ['customHeader', { base: () => (undefined as unknown as object).toString() }],
    ['customHeader', { base: () => undefined }],
    ['customHeader', { base: undefined }],
    ['customContentWrapper', () => '<p>No place for the content</p>'],
    ['footer', () => base!.footer!()],
  ]
  for (const [name, slip] of slips) {
    base![name] = slip as Tree[string]
    expect(draw(), String(slip)).toBe(whole)
  }
  const faults = vi.mocked(vimo.log).mock.calls.map(([, fault]) => String(fault))
  for (const named of ['customHeader.base"', 'Section "user"', '{{CONTENT}}', 'base.footer"'])
    expect(faults.join('\n')).toContain(named)
  expect(vimo._sendErrorTrackingInfos).toHaveBeenCalledWith(faults[0], expect.any(Error), { noScreenShot: true })

  // A text says what the function would; what his group lacks is still there.
  base!.customHeader = { base: '<h1>Grill</h1>' } as never
  // Calling `base.logo` in here would call this same function again, so it uses the original kept
  // above.
  base!.logo = (() => `${own.logo()}<hr>`) as never
  expect(page('default-default').find('h1, .logo + hr')).toHaveLength(2)
  expect(template.system.base.customHeader.signedInCustomer()).toBe(own.header.signedInCustomer())
})

test("the footer names the maker of a shop's site and the product of a restaurant's", () => {
  const footer = (view: object): JQuery => page('default-default', view).find('#Footer')
  expect(footer({ isRetail: true }).find('img').attr('src')).toBe('assets/logos/halvorix/logo_v.svg')
  expect(footer({ imgs_mobile: true }).find('img').attr('src')).toBe('assets/dist/logos/quellory/logo_chef.svg')
  expect(footer({ version: '3.9', mobile: true }).find('[href="#!/changelog"]').text()).toBe('v.3.9\u00a0Mobile')
  // The year comes from the date given to `openSite`.
  expect(footer({}).text()).toContain('© 2030')
})
