import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { atHand } from '../../core/late'
import { vimo } from '../../core/vimo'
import { asked, category, drinks, elsewhere, here, names, openMenu, product, soups } from '../products/fixture'
import { followChoice } from '../system/screens'

const { categories } = vimo.modules
const on = { enabled: '1' } as const
const entries = (): (string | undefined)[] =>
  [...document.querySelectorAll<HTMLElement>('#Pane-Categories li[data-id*="-aaaa-"]')].map(({ dataset }) => dataset.id)

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  location.hash = ''
  vimo.datas.categories = {}
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a menu is asked for once, and shows when it comes', () => {
  categories.load()
  categories.load()
  expect(asked).toMatchObject([{ name: 'categories/get', datas: { branch: here, mode: 'Carryout' } }])
  asked[0]!.answer({ items: [category(soups, { indexer: 2 }), category(drinks, { indexer: 1 })] })
  expect(entries()).toEqual([drinks, soups])
  categories.load()
  expect(asked).toHaveLength(1)
})

test('an answer belongs to the branch that was asked for, however late it comes', () => {
  categories.load()
  vimo.datas.cart.branch = elsewhere
  categories.load()
  asked[1]!.answer({ items: [category(soups)], builder: ['own'] })
  asked[0]!.answer({ items: [category(drinks)], builder: ['other'] })
  expect(entries()).toEqual([soups])
  expect(vimo.datas.categories).toMatchObject({ [here]: { [drinks]: {} }, [elsewhere]: { [soups]: {} } })
  expect(vimo.datas.productBuilder?.sidebarItems).toEqual(['own'])
})

test('a branch that gets another menu while somebody orders there shows it', async () => {
  vimo.datas.options.centralmenu = { ...on, groups: [{ branch: elsewhere }] }
  categories.load()
  asked[0]!.answer({ items: [category(drinks)] })
  const menus = (): typeof asked => asked.filter(({ name }) => name === 'categories/get')
  const { configs } = vimo.datas.branchs[here]!
  const tell = (more: object): void =>
    vimo.modules.branchs.routeEvent({
      module: 'branchs',
      action: 'configUpdated',
      datas: { id: here, configs: { ...configs, ...more } },
    } as never)
  tell({})
  expect(menus()).toHaveLength(1)
  tell({ menu: { master: elsewhere } })
  await vi.waitFor(() => expect(menus()[1]).toMatchObject({ datas: { branch: elsewhere } }), 15_000)
  menus()[1]!.answer({ items: [category(soups)] })
  expect(entries()).toEqual([soups])
})

test('the navigation follows the mode, and offers nothing of a menu that was left', () => {
  const serving = { ...on, modes: { Catering: on }, days: Array(7).fill(on), start_time: '0000', end_time: '1440' }
  vimo.datas.options.menu = { availabilityGroups: { ...on, groups: [serving] } }
  categories.load()
  asked[0]!.answer({ items: [category(drinks), category(soups, { options: { availability: on } })] })
  expect(entries()).toEqual([drinks])
  vimo.datas.cart.mode = 'Catering'
  categories.load()
  expect(entries()).toEqual([drinks, soups])
  vimo.datas.cart.branch = elsewhere
  categories.load()
  expect(vimo.spin).toHaveBeenLastCalledWith('.categoriesList')
})

test('the products on a page of the merchant’s own follow the mode', () => {
  const always = { ...on, days: Array(7).fill('1') } as const
  const enabled = { ...always, Carryout: always, Delivery: always }
  const dish = (number: number, more = {}): [string, object] => {
    const record = product(number, { price: { Carryout: '10', Delivery: '12' }, enabled, ...more })
    return [record.id, record]
  }
  const items = Object.fromEntries([dish(1), dish(2, { enabled: { ...always, Delivery: always } })])
  const place = `<div class="categoriesPageBody" data-catid="${drinks}"><p class="categoriesPageBodyContent"></p></div>`
  document.body.insertAdjacentHTML('beforeend', `<div id="customContentWrapper">${place}</div>`)
  const prices = (): (string | null)[] =>
    [...document.querySelectorAll('#customContentWrapper .regularPrice')].map(({ textContent }) => textContent)
  categories.load()
  asked[0]!.answer({ items: [category(drinks)] })
  asked.find(({ name }) => name === 'products/get')!.answer({ result: 'success', items, start: 0, count: 2 })
  vi.advanceTimersByTime(100)
  expect(prices()).toEqual(['$10.00'])
  vimo.datas.cart.mode = 'Delivery'
  followChoice()
  vi.advanceTimersByTime(100)
  expect(prices()).toEqual(['$12.00', '$12.00'])
})

test('a product that is put together step by step is offered with the modes that have it', () => {
  const always = { ...on, days: Array(7).fill('1') } as const
  const builder = { ...on, steps: [] }
  const salad = product(1, { clientid: elsewhere, enabled: { ...always, Catering: always }, builder })
  vimo.datas.products[salad.id] = salad
  vimo.datas.cart.branch = elsewhere
  const offers = (mode: 'Carryout' | 'Catering'): boolean => {
    vimo.datas.cart.mode = mode
    categories.load()
    vi.advanceTimersByTime(100)
    return document.querySelectorAll('#Pane-Categories .productBuilderItem').length > 0
  }
  categories.load()
  asked[0]!.answer({ items: [category(drinks)], builder: [salad.id] })
  expect([offers('Carryout'), offers('Catering'), offers('Carryout')]).toEqual([false, true, false])
  const leftOut = { disabledByBranch: { [elsewhere]: on } }
  categories._update({ clientid: elsewhere, id: drinks, options: { availability: leftOut } })
  expect(offers('Catering')).toBe(false)
})

test('a group that opens as a page takes the slide-in menu away', () => {
  vimo.datas.options.design = { ...vimo.datas.options.design, navigation: { submenu: 'page' } }
  categories.load()
  asked[0]!.answer({ items: [category(soups), category(drinks, { parent: soups })] })
  const frame = document.body.appendChild(document.createElement('div'))
  frame.id = 'site-wrapper'
  categories.showHideNav('show')
  document.querySelector<HTMLElement>('.catNavMaster > a')!.click()
  expect([location.hash, frame.className]).toEqual([`#!/category/${soups}`, ''])
})

test('the slide-in menu stays open when categories come again, and as it is when they are the same', async () => {
  categories.load()
  const answer = (name = 'Soups'): void =>
    void asked.at(-1)!.answer({ items: [category(drinks), category(soups, { name })], builder: [] })
  answer()
  location.hash = `#!/category/${drinks}`
  const frame = document.body.appendChild(document.createElement('div'))
  frame.id = 'site-wrapper'
  await vi.advanceTimersByTimeAsync(100)
  categories.showHideNav('show')
  const [entry] = document.querySelectorAll('#Pane-Categories li')
  categories.get(here)
  answer()
  await vi.advanceTimersByTimeAsync(100)
  expect([frame.className, entry!.isConnected]).toEqual(['show-nav', true])
  categories.get(here)
  answer('Broths')
  await vi.advanceTimersByTimeAsync(100)
  expect([frame.className, document.querySelector('#Pane-Categories')!.textContent]).toEqual([
    'show-nav',
    expect.stringContaining('Broths'),
  ])
})

test('a menu that comes empty, or not at all, can be asked for again', () => {
  categories.load()
  asked[0]!.answer({ items: [] })
  categories.load()
  vi.advanceTimersByTime(20_000)
  categories.load()
  expect(names().filter((name) => name === 'categories/get')).toHaveLength(3)
})

test('a live site has a file, and the server where that is missing or caches are off', async () => {
  const fetched = vi.fn(async (_address: string) => Response.json({ items: [] }))
  vi.stubGlobal('fetch', fetched)
  vimo.datas.options.env = 'live'
  categories.get(here)
  expect(fetched.mock.calls[0]![0]).toBe(`/files/demo/categories/${here}.json`)
  await vi.waitFor(() => expect(names()).toEqual(['categories/get']))
  vimo.devOpts = { categories: { disable_server_cache: '1' } }
  categories.get(here)
  expect(asked[1]!.datas).toEqual({ branch: here, mode: 'Carryout', dev_opt_no_cache: true })
  expect(fetched).toHaveBeenCalledOnce()
})

test('what the merchant changes shows at once', () => {
  categories.load()
  asked[0]!.answer({ items: [category(drinks, { options: { availability: on } }), category(soups)] })
  const update = (datas: object): void =>
    categories.routeEvent({ module: 'categories', action: 'adminUpdate', datas: { clientid: here, ...datas } } as never)
  update({ id: 'unknown', enabled: '0' })
  update({ id: soups, locales: { en_CA: { name: 'Broths' } } })
  update({ id: drinks, enabled: '0' })
  const shown = document.querySelectorAll<HTMLElement>('#Pane-Categories li[data-id*="-aaaa-"]')
  expect([...shown].map(({ style, textContent }) => [style.display, textContent?.trim()])).toEqual([
    ['none', 'c'],
    ['', 'Broths'],
  ])
  expect(vimo.datas.categories[here]).toMatchObject({ [drinks]: { options: { availability: on }, isAvailable: false } })
  update({ id: drinks, enabled: '1' })
  categories.load()
  expect(document.querySelector<HTMLElement>(`#Pane-Categories li[data-id="${drinks}"]`)!.style.display).toBe('')
})

test('categories are listed under their masters, without what the branch leaves out', () => {
  const hidden = { options: { availability: { disabledByBranch: { [here]: on } } } }
  const picture = { id: drinks, size: '10x10' }
  vimo.datas.options.menu = { noimageuse: soups }
  categories.get(here)
  asked[0]!.answer({
    items: [
      category('late', { parent: 'master', indexer: 9 }),
      category('first', { parent: 'master', indexer: 1, enabled: '0' }),
      category('lost', { parent: 'unknown' }),
      category('gone', hidden),
      category('master', {
        parent: 'master',
        indexer: 2,
        options: { images: { thumbnail: { id: 'none' }, banner: picture } },
      }),
      category('shell', { ...hidden, indexer: 1 }),
      category('kept', { parent: 'shell' }),
    ],
  })
  const tree = atHand(categories._formatCatsArray)()
  expect(tree.map(({ id, isAvailable, slaves }) => [id, isAvailable, slaves.map((one) => one.id)])).toEqual([
    ['shell', undefined, ['kept']],
    ['master', true, ['first', 'late']],
  ])
  expect(tree[1]).toMatchObject({
    hasslaves: true,
    imageid: drinks,
    slaves: [{ isSlave: 1, isAvailable: false, imageid: soups }, {}],
  })
  expect(vimo.datas.categories[here]).toMatchObject({ master: { hasslaves: true }, late: { hasslaves: false } })
  expect(atHand(categories._formatCatsArray)('master').map(({ id }) => id)).toEqual(['first', 'late'])
  expect(atHand(categories._formatCatsArray)('gone')).toEqual([])
})
