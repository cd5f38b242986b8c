import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import { loadScript } from '../../core/scripts'
import { openStore } from '../../core/storage'
import { type Theme, template } from '../../core/templates'
import { _modes, vimo } from '../../core/vimo'
import '../../core/dom'
import '../../core/functions/arrays'
import '../../core/functions/objects'
import '../../core/phantom'
import { builtIn } from '../../themes/default'
import { updateAddress, updateOffer, versionCode } from './fcts'
import { fetchTemplates } from './options'
import './system'

vi.mock('../../core/scripts', () => ({ loadScript: vi.fn() }))

const { system } = vimo.modules
const { settings } = builtIn
const push = (action: string, datas: unknown): void =>
  system.routeEvent({ module: 'system', action, datas } as Parameters<typeof system.routeEvent>[0])
let finishLoad: () => Promise<void>

beforeEach(() => {
  vi.useFakeTimers()
  document.body.innerHTML = '<div id="DynamicContent"></div><div id="splashScreen"></div>'
  const nothing = (): void => {}
  openSite({
    cfg: {
      site: { id: 'demo', theme: 'default-default', type: 'chain', mode: 'restaurant' },
      cdn: { system: '/system', userContent: '/content' },
      about: { version: {} },
      supportedLanguages: { system: ['en_CA', 'fr_CA'] },
    },
    datas: { tpls: {} },
    functions: { language: { parseLocales: nothing, change: vi.fn() }, btnsCheck: vi.fn() },
    modules: {
      system,
      products: {},
      loyalty: {},
      categories: { hide: nothing },
      home: {},
      cart: { save: vi.fn(), saveNow: vi.fn(), reprice: vi.fn() },
      branchs: { takeMenu: vi.fn(), keepsCart: () => true },
    },
    vars: { modes: ['Delivery', 'Carryout', 'Inhouse'] },
    serverurl: 'http://localhost:3000',
    spin: nothing,
    _loadAssets: vi.fn(),
  })
  localStorage.clear()
  vimo.storage = openStore('shop')
  Object.assign(vimo.layout, {
    outContent: (element: string, html: string) => (document.querySelector(element)!.innerHTML = html),
    setLogo: nothing,
    setContentHeight: nothing,
    hideLoadingOverlay: nothing,
  })
  Object.assign(template, { _customLoaded: false, _themes: {}, system: { base: { builder: () => 'base page' } } })
  vi.spyOn(system, 'hashChanged').mockReturnValue(undefined)
  delete system.hashChanged_bound
  vi.mocked(loadScript)
    .mockReset()
    .mockImplementation(() => new Promise((resolve) => (finishLoad = async () => resolve(true))))
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const loaded = (): string[] => vi.mocked(loadScript).mock.calls.map(([address]) => address)

test('theme and overrides come before the first template, each loaded once however often the options arrive', async () => {
  const options = { design: { theme: 'dark' } }
  for (let tries = 0; tries < 3; tries++) system.setOptions(options)
  push('getSiteOptions', options)
  expect(loaded()).toEqual(['/system/themes/theme-dark.min.js'])
  // The site's script has spoilt the built-in theme too.
  Object.assign(template._themes, { dark: {}, 'default-default': {} })
  await finishLoad()
  await vi.advanceTimersByTimeAsync(0)
  system.setOptions(options)
  expect(loaded()).toHaveLength(2)
  expect(vimo.datas.options).toEqual({})
  await finishLoad()
  await vi.advanceTimersByTimeAsync(10)
  expect(vimo.datas.options).toMatchObject({ design: { theme: 'dark', products: { layoutMode: 'auto' } } })
  expect(document.querySelector('#DynamicContent')!.textContent).toBe('base page')
  expect(document.body.className).toContain('theme_dark')
  // What the theme says nothing of is as in the built-in one.
  expect(template._themes).toMatchObject({ dark: { extras: {}, settings }, 'default-default': { settings } })
  expect(system.hashChanged).toHaveBeenCalledOnce()
  vimo.datas.options.prepay = { userBalance: 12 }
  push('getSiteOptions', { design: { theme: 'other' }, prepay: { enabled: '1' } })
  expect(vimo.datas.options).toMatchObject({ design: { theme: 'dark' }, prepay: { enabled: '1', userBalance: 12 } })
})

test('who comes back gets the overrides before the options, but with a theme of the site’s own only behind it', async () => {
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  const come = async (theme?: string): Promise<number> => {
    template._customLoaded = false
    vimo.datas.options = {}
    vi.mocked(loadScript).mockClear().mockResolvedValue(true)
    fetchTemplates()
    const early = loaded().length
    await vi.advanceTimersByTimeAsync(0)
    if (theme) template._themes[theme] = {} as Theme
    system.setOptions({ design: { theme } })
    await vi.advanceTimersByTimeAsync(10)
    return early
  }
  expect([await come(), await come(), reload.mock.calls.length]).toEqual([0, 1, 0])
  // The merchant has chosen one since.
  expect([await come('dark'), reload.mock.calls.length]).toEqual([1, 1])
  expect([await come('dark'), reload.mock.calls.length]).toEqual([0, 1])
})

test('without a content network of the system, themes lie beside the page', () => {
  vimo.cfg.cdn.system = ''
  expect(system.systemCfg.getThemeUrl({ design: { theme: 'dark' } })).toBe('./themes/theme-dark.min.js')
})

test.each([
  ['never-there', ['/system/themes/theme-never-there.min.js', '/system/themes/theme-never-there.min.js']],
  ['../../harm', []],
])('the built-in theme takes the place of "%s"', async (theme, tries) => {
  template._customLoaded = true
  vi.mocked(loadScript).mockResolvedValue(false)
  system.setOptions({ design: { theme } })
  await vi.advanceTimersByTimeAsync(10)
  expect(loaded()).toEqual(tries)
  expect(vimo.cfg.site.theme).toBe('default-default')
  expect(document.querySelector('#DynamicContent')!.textContent).toBe('base page')
})

test.each([{ design: '' }, { design: { products: '' } }])(
  'the page opens where the merchant has set nothing in a group: %j',
  async (options) => {
    template._customLoaded = true
    system.setOptions(options as never)
    await vi.advanceTimersByTimeAsync(10)
    expect(vimo.datas.options.design!.products!.layoutMode).toBe('auto')
    expect(document.querySelector('#DynamicContent')!.textContent).toBe('base page')
  },
)

test('a change of an option is kept from the moment the options arrive, and never stands in for them', async () => {
  vi.spyOn(console, 'log').mockReturnValue()
  const change = (field: string): void => push('configUpdate', { field, value: '1' })
  change('menu.early')
  expect(vimo.datas.options).toEqual({})
  push('getSiteOptions', { logo: 'x' })
  change('menu.guestCheckout.enabled')
  await finishLoad()
  await vi.advanceTimersByTimeAsync(0)
  vimo.datas.cart.mode = 'Delivery'
  const chooseMode = vi.fn()
  const [{ hash }, confirm] = [location, vi.fn()]
  location.hash = '#!/checkout'
  Object.assign(vimo.modules, { checkout: { load: confirm } })
  Object.assign(vimo.modules.cart, { mode: { set: chooseMode } })
  change('menu.late')
  expect(chooseMode).not.toHaveBeenCalled()
  expect(vimo.datas.options).toMatchObject({ logo: 'x', menu: { guestCheckout: { enabled: '1' }, late: '1' } })
  // What follows from an option changes with it.
  const showLogo = vi.spyOn(vimo.layout, 'setLogo')
  const options = '<option>Carryout</option><option value="Delivery"></option>'
  const tile = '<ul class="modeSelectPage"><li data-mode="Delivery"></li></ul>'
  const searched = '<p class="modeTiles"><button value="Delivery" aria-pressed="false"></button></p>'
  const choices = $(`<div><select name="search.mode">${options}</select>${searched}${tile}</div>`).appendTo('body')
  const isOffered = (): boolean[] => [
    !choices.find('option').last().prop('disabled'),
    !choices.find('button').prop('disabled'),
    choices.find('li').css('display') !== 'none',
  ]
  push('configUpdate', { field: 'modes.Delivery.enabled', value: '0' })
  expect(isOffered()).toEqual([false, false, false])
  expect(showLogo).toHaveBeenCalledWith('#site-wrapper')
  change('loyalty.mandatory')
  expect(vimo.vars.modes).toEqual(['Carryout', 'Inhouse', 'Catering'])
  expect(chooseMode).toHaveBeenCalledWith(null)
  expect(confirm).toHaveBeenCalled()
  location.hash = hash
  push('configUpdate', { field: 'modes.Delivery.enabled', value: '1' })
  expect(isOffered()).toEqual([true, true, true])
  choices.remove()
  expect(vimo.modules.loyalty._datas.must).toBe(true)
})

test('options that the page has brought along give way to those of the server, which are newer', async () => {
  system.setOptions({ logo: 'old' })
  push('getSiteOptions', { logo: 'new', design: { theme: 'dark' } })
  system.setOptions({ logo: 'old' })
  await finishLoad()
  await vi.advanceTimersByTimeAsync(0)
  expect(vimo.datas.options.logo).toBe('new')
  // A theme that came behind the merchant's templates would undo them.
  expect(loaded()).toHaveLength(1)
})

test('a page that is delivered with its content is routed too', async () => {
  template._customLoaded = true
  document.querySelector('#DynamicContent')!.textContent = 'ready'
  system.setOptions({ logo: 'x' })
  await vi.advanceTimersByTimeAsync(10)
  expect(document.querySelector('#DynamicContent')!.textContent).toBe('ready')
  expect(system.hashChanged).toHaveBeenCalledOnce()
})

test('the first page waits for the data sets and for a pending update', () => {
  vimo.vars.pendingAssets = true
  vimo.vars.pendingUpdate = true
  system.loadCompleted()
  vi.advanceTimersByTime(1000)
  vimo.vars.pendingAssets = false
  vi.advanceTimersByTime(1000)
  expect(system.hashChanged).not.toHaveBeenCalled()
  vimo.vars.pendingUpdate = false
  vi.advanceTimersByTime(100)
  expect(system.hashChanged).toHaveBeenCalledOnce()
})

const offers = { configs: { modes: { Carryout: { enabled: 'true' }, Inhouse: { enabled: 'true' } } } }
const chosen = { branch: 'old', mode: 'Delivery', duetime: '600' }
test.each([
  [{ branch: 'b' }, { branch: 'b', mode: null, duetime: null }],
  [
    { branch: 'b', mode: 'Carryout', duetime: '720' },
    { branch: 'b', mode: 'Carryout', duetime: '720' },
  ],
  [
    { branch: 'b', mode: 'Carryout' },
    { branch: 'b', mode: 'Carryout', duetime: 'asap' },
  ],
  [
    { branch: 'b', mode: 'Delivery' },
    { branch: 'b', mode: null, duetime: null },
  ],
  // A table has a code, which a phone reads.
  [
    { branch: 'b', mode: 'Inhouse' },
    { branch: 'b', mode: null, duetime: null },
  ],
  [{ mode: 'Inhouse' }, chosen],
  [{ branch: 'hidden' }, chosen],
  [{ branch: 'unknown' }, chosen],
  [{ mode: 'Carryout' }, { ...chosen, mode: 'Carryout' }],
  [{ mode: 'Catering', duetime: '1441' }, chosen],
  [{ mode: '<b>', duetime: '-1' }, chosen],
  [{ duetime: 'asap' }, { ...chosen, duetime: 'asap' }],
])('the parameters %o leave the cart with %o', async (params, expected) => {
  vimo.datas.branchs = { b: { id: 'b', ...offers }, hidden: { id: 'hidden', stealth: true, ...offers } }
  Object.assign(vimo.datas.cart, chosen)
  expect(system.applyParams(params)).toBe(false)
  expect(vimo.datas.cart).toMatchObject(expected)
  await Promise.resolve()
  for (const follow of [vimo.modules.cart.save, vimo.functions.btnsCheck])
    expect(follow).toHaveBeenCalledTimes(expected === chosen ? 0 : 1)
})

test.each([
  ['category', { mode: 'Carryout' }, [1, 0]],
  ['category', { mode: 'Carryout', category: 'c' }, [1, 0]],
  ['category', { lang: 'fr_CA' }, [0, 0]],
  ['cart', { mode: 'Carryout' }, [0, 1]],
])('the menu on show follows what a framing page chooses: on the page "%s" with %o', (page, datas, times) => {
  const showAgain = vi.spyOn(system, 'showAgain').mockReturnValue()
  // The navigation alone stands beside the other pages.
  document.body.innerHTML = '<div id="Pane-Categories"><ul class="nav-list"></ul></div>'
  const load = vi.fn()
  Object.assign(vimo.modules.categories, { load })
  Object.assign(vimo.modules.cart, { update: vi.fn() })
  Object.assign(vimo.datas.cart, chosen)
  system.hashChanged_bound = 1
  document.body.setAttribute('vimo-page', page)
  location.hash = '#!/category/c'
  system.routeMsg({ module: 'system', action: 'setParams', datas })
  expect([showAgain, load].map(({ mock }) => mock.calls.length)).toEqual(times)
})

test.each([{ mode: 'Carryout' }, {}])('a shop delivers, whatever a link says: %o', (params) => {
  vimo.cfg.site = { ...vimo.cfg.site, mode: 'retail' }
  const modes = { Delivery: { enabled: 'true' }, ...offers.configs.modes }
  vimo.datas.branchs = { b: { id: 'b', configs: { modes } } }
  Object.assign(vimo.datas.cart, { ...chosen, branch: 'a' })
  system.applyParams({ ...params, branch: 'b' })
  expect(vimo.datas.cart).toMatchObject({ branch: 'b', mode: 'Delivery', duetime: 'asap' })
})

test('a product in the address keeps the choices and loads the page anew, once the branches are known', () => {
  const replace = vi.spyOn(location, 'replace').mockReturnValue()
  expect(system.applyParams({ branch: 'b', mode: 'Carryout', category: 'c', product: 'p' })).toBe(true)
  expect(replace).not.toHaveBeenCalled()
  vimo.datas.branchs = { b: { id: 'b', ...offers } }
  vi.advanceTimersByTime(100)
  expect(vimo.datas.cart).toMatchObject({ branch: 'b', mode: 'Carryout' })
  expect(vimo.modules.cart.saveNow).toHaveBeenCalledBefore(replace)
  expect(String(replace.mock.calls[0]![0])).toBe('http://localhost:3000/demo#!/product/p')
})

test.each([
  ['web', { mobile: false }, ['Carryout', 'Delivery']],
  ['phone', { mobile: true }, ['Carryout', 'Delivery', 'Inhouse']],
  ['kiosk', { mobile: true, app: { type: 'kiosk' }, kiosk: { modes: { Inhouse: { enabled: '1' } } } }, ['Inhouse']],
])('modes offered on the %s', (_name, cfg, expected) => {
  Object.assign(vimo.cfg, cfg)
  vimo.vars.modes = [..._modes]
  const modes = (...names: string[]): Record<string, { enabled: string }> =>
    Object.fromEntries(names.map((name) => [name, { enabled: 'true' }]))
  vimo.datas.branchs = {
    a: { id: 'a', configs: { modes: modes('Delivery', 'Inhouse') } },
    b: { id: 'b', configs: { modes: modes('Carryout') } },
  }
  expect(
    system
      .getAvailableModes()
      .map(({ mode }) => mode)
      .sort(),
  ).toEqual(expected)
})

test('version codes and what they offer', () => {
  expect(['3.9.1', '3.9.1.23', '3.10', 'x', undefined].map((version) => versionCode(version))).toEqual([
    30901000,
    30901023,
    undefined,
    undefined,
    undefined,
  ])
  expect(updateOffer(30901000, 30901000, [30901000])).toBeUndefined()
  expect(updateOffer(30901000, 30902000, [30901000])).toBe('optional')
  expect(updateOffer(30901000, 30902000, [30902000])).toBe('mandatory')
  expect(updateOffer(30901000, 30902000, [30903000])).toBe('optional')
  expect(updateOffer(undefined, 30902000, [])).toBeUndefined()
})

test.each([
  ['99.1.0', true],
  [['3.0.0', '99.1.0'], true],
  // A list that has lost its first entry.
  [{ 1: '99.1.0' }, true],
  [['3.0.0'], false],
  [undefined, false],
])('of the mandatory versions %o one holds the phone up: %s', async (mandatory, isHeld) => {
  document.body.innerHTML =
    '<div id="newVersionAvailable" style="display: none"><button class="dismissBtn"></button></div>'
  Object.assign(vimo.cfg, { mobile: true, version: '3.9.1' })
  vimo.vars.device = { platform: 'Android' }
  const android = { url: 'https://example.com', status: { version: '99.1.0', mandatory } }
  vimo.datas.options = { mobileApps: { platforms: { android } } }
  system.checkForUpdate()
  // The start waits from the first moment.
  expect(vimo.vars.pendingUpdate).toBe(true)
  const banner = document.querySelector<HTMLElement>('#newVersionAvailable')!
  await vi.waitFor(() => expect(banner.style.display).not.toBe('none'))
  expect(document.querySelector<HTMLElement>('.dismissBtn')!.style.display).toBe(isHeld ? 'none' : '')
})

test.each([
  ['https://example.com/app', true],
  ['market://details?id=app', true],
  ['itms-apps://itunes.apple.com/app/id1', true],
  ['http://example.com/app', false],
  ['javascript:alert(1)', false],
  [' javascript:https://x', false],
  [undefined, false],
])('an update may be found at %s: %s', (address, allowed) => {
  expect(updateAddress(address)).toBe(allowed ? address : '')
})

test('replies to a request reach its callback for a minute after the first', () => {
  let sent: { cback?: unknown } = {}
  vimo._emit = (message) => void (sent = message)
  const answer = vi.fn()
  system.emit({ action: 'ask', cback: answer })
  const reply = (): void =>
    system.routeEvent({ module: 'system', action: 'saveLogHistory', datas: 1, cback: sent.cback as number })
  reply()
  vi.advanceTimersByTime(59_000)
  reply()
  vi.advanceTimersByTime(2000)
  reply()
  expect(answer.mock.calls).toEqual([[1], [1]])
})

test('texts call a site by its name as people write it', () => {
  push('getSiteInfos', { name: 'Caf&eacute;' })
  expect(vimo.datas.siteInfos?.name).toBe('Café')
})

test('a site has its title, its branch and its name in the browser', () => {
  vimo.vars.title = ''
  vimo.stats = { track: { page: () => {} } } as unknown as typeof vimo.stats
  document.body.innerHTML = '<a class="brand_and_title"><i class="title"></i></a>'
  vimo.datas.branchs = { b: { id: 'b', name: 'Caf&eacute; R&amp;B' } }
  vimo.datas.cart.branch = 'b'
  vimo.cfg.site.name = 'Demo'
  system.title.set('<span>Pizza</span> - Menu')
  vi.advanceTimersByTime(1)
  expect(document.querySelector('.title')!.innerHTML).toBe('Menu - <span>Pizza</span>')
  expect(document.title).toBe('Pizza - Menu - Café R&B - Demo')
  vimo.datas.cart.branch = null
  system.title.set('<span>Pizza</span> - Menu')
  vi.advanceTimersByTime(1)
  expect(document.title).toBe('Pizza - Menu')
  // A page that he leaves at once for the former one.
  system.title.set('Cart')
  system.title.set('<span>Pizza</span> - Menu')
  vi.advanceTimersByTime(1)
  expect(document.title).toBe('Pizza - Menu')
})

test('the developer switches open for staff and developers only; others can turn them off', () => {
  const key = 'vimo.demo.devOpts'
  const store = new Map([[key, '{"products":{"force_server_clearCache":"1"}}']])
  vimo.storage = {
    getItem: (name: string) => store.get(name) ?? null,
    setItem: (name: string, value: string) => void store.set(name, value),
  } as unknown as typeof vimo.storage
  vimo.env = 'prod'
  vimo.datas.user = { type: 'user' }
  document.body.innerHTML = '<button id="devOptsEnabledWarnBar"></button>'
  const { developper } = system
  developper._init()
  expect(document.body.className).toContain('devToolsEnabled')
  const open = vi.spyOn(developper, 'showModal')
  const press = (): void => {
    document.dispatchEvent(new KeyboardEvent('keydown', { code: 'KeyO', ctrlKey: true, altKey: true }))
  }
  press()
  expect(open).not.toHaveBeenCalled()
  developper.showModal()
  expect(store.get(key)).toBe('{}')
  expect(document.body.className).not.toContain('devToolsEnabled')
  open.mockReturnValue()
  vimo.datas.user = { type: 'admin' }
  press()
  expect(open).toHaveBeenCalledTimes(2)
})
