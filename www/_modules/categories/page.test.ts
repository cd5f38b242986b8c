/*
 * Checks the page of the categories and its helpers for titles, banners, backgrounds, settings and
 * the way back, by calling them on the shared vimo object and reading the document, the address or
 * the calls to stubs. Before each test the menu is rebuilt with two records, Soups and Drinks
 * under it. The clock is fake, so whatever waits on a timer happens only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { vimo } from '../../core/vimo'
import { followClock } from '../cart/modules/update/clock'
import { asked, category, drinks, here, openMenu, product, soups } from '../products/fixture'
import { title } from '../system/title'
import type { CategoryOptions } from './protocol'
import { categoriesOf } from './view'
import './page'

const { categories, products } = vimo.modules
const on = { enabled: '1' } as const
const image = 'f0000000-aaaa-4aaa-8aaa-aaaaaaaaaaaa'
const texts = (selector: string): string[] =>
  [...document.querySelectorAll(selector)].map(({ textContent }) => textContent!.trim())

/**
 * Replaces the whole menu of the branch, so records fetched earlier are no longer the ones in use.
 * Soups names itself as parent, which puts it at the top level; Drinks names Soups and is listed
 * under it.
 */
const put = (options: CategoryOptions = {}): void => {
  vimo.datas.categories[here] = {
    [soups]: category(soups, { parent: soups, name: 'Soups', locales: { en_CA: { name: 'Soups' } }, options }),
    [drinks]: category(drinks, { parent: soups, name: 'Drinks', locales: { en_CA: { name: 'Drinks' } } }),
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  document.body.className = ''
  document.body.removeAttribute('vimo-page')
  location.hash = '#!/categories'
  put()
  // Turns the request to choose a branch or mode into a change of address that a test can read.
  vimo.modules.home = { chooseFirst: () => void (location.hash = '#!/home') } as never
  vimo.modules.system = {
    outContent: (html: string) => vimo.layout.outContent('#Pane-Content .colwrapper', html),
    title: { set: vi.fn() },
  } as never
  // Leaves a holder with the id of the picture, as loadBannerImage has to recognise a picture that
  // shows already.
  products.setImageDOM = vi.fn((element, { imageid }) => {
    const holder = document.createElement('div')
    holder.className = 'ProductImageElement'
    holder.dataset.imgId = imageid
    ;(element as JQuery)[0]!.replaceChildren(holder)
  })
})
afterEach(() => void vi.useRealTimers())

// The third case stays put because its address already contains #!/home. In all three the page
// returns before drawing, hence the empty list.
test.each<[string, string, boolean, string]>([
  ['no branch', '#!/categories', false, '#!/home'],
  ['no branch, for a page that has a place of its own', '#!/categories', true, '#!/categories'],
  ['no branch, at the start already', '#!/home/selectMode', false, '#!/home/selectMode'],
])('%s', (_, hash, staysHere, goesTo) => {
  vimo.datas.cart.branch = null
  location.hash = hash
  categories.page(undefined, staysHere)
  expect([location.hash, texts('.categoriesPage')]).toEqual([goesTo, []])
})

test('the page waits for its menu; what is hidden at the branch is left out', () => {
  // A string is no menu: hasMenu asks for an object, so the page polls every 100 ms and draws one
  // step after put.
  vimo.datas.categories[here] = 'loading'
  categories.page()
  expect(texts('.categoriesPage')).toEqual([])
  put()
  vi.advanceTimersByTime(100)
  expect(texts('.categoryName, .categoryChildren a')).toEqual(['Soups', 'Drinks'])
  // It is asked for again, given up, and comes after all.
  vimo.datas.categories[here] = {}
  categories.page()
  // Outlasts the 25 seconds of patience, so the page stands empty by now.
  vi.advanceTimersByTime(26_000)
  expect(texts('.categoryName')).toEqual([])
  put()
  // An empty page looks for a late menu every 500 ms; one such step has to be enough.
  vi.advanceTimersByTime(500)
  expect(texts('.categoryName')).toEqual(['Soups'])

  // One that leads nowhere isn't offered.
  Object.assign(categoriesOf(here)[drinks]!, { enabled: '0' })
  categories.page()
  expect(texts('.categoryName, .noProductsFound > p')).toHaveLength(1)
  put()

  // Fetched after put, which has just replaced the records and undone the change to Drinks.
  const records = categoriesOf(here)
  Object.assign(records[drinks]!, { options: { availability: { disabledByBranch: { [here]: on } } } })
  categories.page(soups)
  expect(texts('.categoryName')).toEqual([])
  expect(texts('.noProductsFound')).toHaveLength(1)
})

test('what the merchant turns off leaves the page of the categories, which is drawn once for all such changes', () => {
  const showAgain = vi.fn(() => categories.page())
  vimo.modules.system.showAgain = showAgain
  categories.page()
  vi.advanceTimersByTime(100)
  expect(texts('.categoryChildren a')).toEqual(['Drinks'])
  // Three changes without a tick between them: the last one, "0", decides, and they may cause one
  // redraw only.
  for (const enabled of ['0', '1', '0'] as const) categories._update({ clientid: here, id: drinks, enabled })
  vi.advanceTimersByTime(100)
  expect(texts('.categoryChildren a')).toEqual([])
  expect(showAgain).toHaveBeenCalledOnce()
})

test('what is served until three leaves the page of the categories, and their list, at three', () => {
  // Thirty seconds before the full hour. The group ends at minute 900 of the day, and 900 / 60 =
  // 15, so three o'clock.
  vi.setSystemTime('2026-06-01T18:59:30Z')
  const lunch = { ...on, modes: { Carryout: on }, days: Array(7).fill(on), start_time: '660', end_time: '900' }
  vimo.datas.options.menu = { availabilityGroups: { ...on, groups: [lunch] } }
  // As its own parent, Drinks moves to the top level. Under Soups it would take Soups along when
  // it goes, since a category with nothing available under it is dropped.
  Object.assign(categoriesOf(here)[drinks]!, {
    parent: drinks,
    options: { availability: { ...on, groups: [{ status: 'enabled' }] } },
  })
  vimo.modules.system.showAgain = () => categories.page()
  categories.page()
  // Reads the page first, then the entries of the pane that aren't hidden by an inline style. The
  // part of the address keeps out entries such as the promotions, which carry no such id. Two
  // categories in two places make four names.
  const offered = (): string[] => texts('.categoryName, #Pane-Categories li:not([style*="none"]) > [href*="-aaaa-"]')
  followClock()
  expect(offered()).toEqual(['Soups', 'Drinks', 'Soups', 'Drinks'])
  // Passes the hour by 100 ms.
  vi.advanceTimersByTime(30_100)
  expect(offered()).toEqual(['Soups', 'Soups'])
})

test('what the merchant has turned off, or removed, during an outage leaves the menu when the link is back', async () => {
  const { catchUp } = await import('../system/catchUp')
  const [off, gone] = [product(1).id, product(2).id]
  for (const id of [off, gone]) categoriesOf(here)[id] = category(id, { name: id, locales: { en_CA: { name: id } } })
  vimo.modules.system.showAgain = () => categories.page()
  vimo.vars.isBehind = true
  categories.page()
  expect(texts('.categoryName')).toEqual(['Soups', off, gone])
  document.body.setAttribute('vimo-page', 'categories')
  catchUp([{}, {}, {}])
  Object.assign(vimo, { socketStatus: 'Connected' })
  vi.advanceTimersByTime(1000)
  // Nobody waits for it with an empty page, nor orders before it is there.
  expect([texts('.categoryName').length, vimo.vars.isBehind]).toEqual([3, true])
  // One category comes back turned off and the other is absent from the answer; both have to go.
  // Drinks is absent too, so Soups has nothing under it and stays as a plain category.
  asked[0]!.answer({ items: [category(soups, { name: 'Soups' }), category(off, { enabled: '0' })] })
  vi.advanceTimersByTime(1000)
  expect([texts('.categoryName'), vimo.vars.isBehind]).toEqual([['Soups'], false])
})

test('a product that is put together step by step is offered by the mode of the order, not by what held for the former one', () => {
  const salad = product(1, { builder: { ...on, steps: [] } })
  vimo.datas.products[salad.id] = salad
  categories.render({ datas: { items: [], builder: [salad.id] } }, here)
  // Stands for the verdict of the former mode. The entry has to show all the same, as showBuilder
  // asks checkAvailability anew.
  salad.isAvailable = false
  categories.page()
  vi.advanceTimersByTime(100)
  expect(texts('.categoriesPage .productBuilderItem')).toHaveLength(1)
})

test('the bar names a category behind the one that it belongs to, whatever their names hold', () => {
  // Holds the same " - " that joins the two names. The bar puts the parent first and the document
  // title puts it last; splitting the joined text and reversing it would give 12" - Pizza - Soups.
  const name = 'Pizza - 12"'
  Object.assign(categoriesOf(here)[drinks]!, { name, locales: { en_CA: { name } } })
  document.body.innerHTML = '<a class="brand_and_title"><i class="title"></i></a>'
  vimo.modules.system.title = title
  categories.setTitle(drinks)
  vi.advanceTimersByTime(1)
  expect([texts('.title'), document.title]).toEqual([['Soups - Pizza - 12"'], 'Pizza - 12" - Soups'])
})

// The address with a leading space and a line break counts as a script too, because browsers drop
// both when they read it.
test.each([
  ['https://example.com/a?b=1', true],
  ['/house/wine.html', true],
  ['#!/category/featured', true],
  ['tel:+15145550100', true],
  ['mailto:hello@example.com', true],
  ['javascript:alert(1)', false],
  [' java\nscript:alert(1)', false],
  ['data:text/html,x', false],
])('a banner with the address %j leads there: %s', (href, leads) => {
  put({ images: { banner: { id: image, href } } })
  categories.page(soups)
  // A refused address leaves the banner without a link around it, so there is no href to read.
  expect(document.querySelector('.categoryBanner')!.closest('a')?.getAttribute('href')).toBe(leads ? href : undefined)
})

test('banners of a category: "none" is none, and what shows already is left alone', () => {
  put({ images: { banner: { id: image, href: '#!/category/x' }, footerBanner: { id: 'none' } } })
  categories.page(soups)
  expect(document.querySelector('.categoriesPageHeader > a')!.getAttribute('href')).toBe('#!/category/x')
  expect(document.querySelectorAll('.categoryBanner')).toHaveLength(1)

  document.body.innerHTML = `<div data-catid="${soups}"><div class="categoryBanner"><div class="categoryBannerInner"></div></div></div>`
  // Drops the calls that drawing the page has made, so that the count below starts at zero.
  vi.mocked(products.setImageDOM).mockClear()
  categories.loadBannerImage(soups)
  categories.loadBannerImage(soups)
  expect(products.setImageDOM).toHaveBeenCalledTimes(1)
  put({ images: { thumbnail: { id: 'none' }, banner: { id: image } } })
  // Without the old picture, the unchanged count shows that a thumbnail set to "none" holds the
  // banner back, not that its picture was there already.
  document.querySelector('.ProductImageElement')!.remove()
  categories.loadBannerImage(soups)
  expect(products.setImageDOM).toHaveBeenCalledTimes(1)
})

test('a background that waits for the former one to go stays away once the customer has gone on', () => {
  const loadBGImage = vi.fn()
  vimo.modules.system.loadBGImage = loadBGImage
  document.body.innerHTML = '<div class="bgOverrideContainer"></div>'
  const holder = document.querySelector<HTMLElement>('.bgOverrideContainer')!
  put({ images: { background: { id: image } } })
  // Returns the calls so far, over both passes: 0 and then 1 means that only the customer who
  // stayed got the background. Had the first pass loaded it too, the result would be 1 and 2.
  const pass = (goesOn: boolean): number => {
    location.hash = `#!/category/${soups}`
    holder.dataset.fading = 'true'
    categories.loadBGImage(soups)
    if (goesOn) location.hash = '#!/cart'
    delete holder.dataset.fading
    vi.advanceTimersByTime(100)
    return loadBGImage.mock.calls.length
  }
  expect([pass(true), pass(false)]).toEqual([0, 1])
})

test.each<[string | undefined, string | undefined, string]>([
  ['useSiteDefault', 'buttons', 'buttons'],
  ['useSiteDefault', undefined, 'useSiteDefault'],
  ['select', 'buttons', 'select'],
  [undefined, 'buttons', 'buttons'],
  [undefined, undefined, ''],
])('a category set to %s on a site set to %s', (own, site, answer) => {
  // Both settings get the same value, so one table serves both methods. The exclamation marks only
  // quiet the type checker; undefined still goes through.
  put({ groupProducts: { options: { displayMode: own, btnSize: { xs: own! } } } })
  vimo.datas.options.design = { categoryGroupedProducts: { displayMode: site, btnSize: { xs: site! } } }
  expect([categories.pageSelectionMethod(soups), categories.pageSelectionBtnSize(soups, 'xs')]).toEqual([
    answer,
    answer,
  ])
})

test.each([
  ['', ['/a', '/b', '/c', '/cart', '/categories'], true],
  ['cart', ['/a', '/b', '/cart', '/categories'], true],
  ['cart', ['/a', '/cart', '/c', '/cart', '/d', '/categories'], -4],
])('back from the categories, with the start page "%s" among %j: %s', (homeLink, pages, expected) => {
  vimo.datas.options.design = { ...vimo.datas.options.design, homeLink }
  vimo._pagesHistory = pages.map((data) => ({ time: '', data, millis: false }))
  // Keeps the test from really moving through the history, and records the step.
  const go = vi.spyOn(history, 'go').mockReturnValue()
  // A true answer from _back is compared as it is; otherwise the step given to history.go counts.
  // In the last case the customer is at index 5, and -4 leads to index 1, the earlier of the two
  // /cart pages.
  expect(categories._back() || go.mock.lastCall![0]).toBe(expected)
  vimo._pagesHistory = []
})
