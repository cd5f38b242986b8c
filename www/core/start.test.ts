import { expect, test, vi } from 'vitest'
import { openSite } from './fixture'
import { followPage } from './followPage'
import './functions/time'
import './phantom'
import './ui/kit'
import './ui/scroll'
import { vimo } from './vimo'

// A browser that drives the page starts it by itself.
vi.stubGlobal('callPhantom', () => {})
vi.stubGlobal('cfg', { site: { id: 'demo', name: 'Caf&eacute;' }, app: {}, supportedLanguages: {} })
vi.stubGlobal('locales', {})
await import('./start')
const { site, user } = vimo.cfg

test('the configuration of a hosting page is read as it is meant, and may leave out who the visitor is', () => {
  expect([site.name, user]).toEqual(['Café', { geoip: null }])
})

test('a phone whose shell is slower than the start is known all the same, and speaks its language unless another is chosen', () => {
  const supportedLanguages = { system: ['en_CA', 'fr_CA'] }
  const check = vi.fn()
  openSite({ _initCalled: true, _socket: { network: { check } } })
  vi.spyOn(console, 'log').mockReturnValue()
  vi.spyOn(document.head, 'append').mockReturnValue()
  const { _onDeviceReady: onDeviceReady } = globalThis as unknown as { _onDeviceReady: () => void }
  onDeviceReady()
  const device = { uuid: 'u' }
  vi.stubGlobal('phoneShell', { device, preferredLanguage: (found: (code: string) => void) => found('en-CA') })
  const languageOf = (user: object): string => {
    Object.assign(vimo.cfg, { language: 'fr_CA', supportedLanguages })
    Object.assign(vimo, { vars: { device: false }, datas: { ...vimo.datas, user } })
    onDeviceReady()
    return vimo.cfg.language
  }
  expect([languageOf({ language: 'fr_CA' }), languageOf({})]).toEqual(['fr_CA', 'en_CA'])
  vimo.storage.setItem('vimo.demo.language', 'fr_CA')
  expect(languageOf({})).toBe('fr_CA')
  expect([vimo.vars.device, check.mock.calls.length]).toEqual([device, 3])
  // Without a word of the phone's, the page goes on as it has begun.
  vimo.storage.removeItem('vimo.demo.language')
  vi.stubGlobal('phoneShell', { device })
  Object.assign(vimo.cfg, { language: 'en_CA' })
  onDeviceReady()
  expect(vimo.cfg.language).toBe('en_CA')
  vi.restoreAllMocks()
})

const quiet = (...members: string[]): object => Object.fromEntries(members.map((member) => [member, vi.fn()]))

test.each([
  ['before the server has told any', {}, 'of the Café'],
  ['unless the server has told them meanwhile', { a: { id: 'a', name: 'of the server' } }, 'of the server'],
])('the branches that a page brings along count %s', (_, branchs, name) => {
  vi.stubGlobal('_branchs', { a: { id: 'a', name: 'of the Caf&eacute;' } })
  vi.stubGlobal('_options', { design: { homePage: { slider: { configs: null } } } })
  const setOptions = vi.fn()
  openSite({
    datas: { branchs, options: { logo: 'x' } },
    modules: { downtime: quiet('check'), stats: quiet('_init'), system: { setOptions } },
  })
  vimo._start()
  // As in the messages of the server, null stands for nothing.
  expect(setOptions).toHaveBeenCalledWith({ design: { homePage: { slider: {} } } })
  expect(vimo.datas.branchs.a).toMatchObject({ name })
})

test('the page stands still under the finger: a button that scrolled on would miss its press', () => {
  const stop = vi.spyOn(vimo, 'MouseWheelHandler')
  openSite({ mobile: { ui: quiet('hideStatusBar') } })
  followPage()
  document.body.innerHTML = '<button></button>'
  document.querySelector('button')!.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  expect(stop).toHaveBeenCalled()
})

test('a kiosk is in use as long as somebody taps, scrolls or types, whatever becomes of the tap', () => {
  const inactivityTimer = { set: vi.fn() }
  openSite({ modules: { sessions: { inactivityTimer } }, mobile: { ui: quiet('hideStatusBar') } })
  followPage()
  document.body.innerHTML = '<button></button>'
  const button = document.querySelector('button')!
  button.addEventListener('click', (event) => event.stopPropagation())
  const touch = (type: string, isTrusted: boolean): number => {
    inactivityTimer.set.mockClear()
    button.dispatchEvent(Object.defineProperty(new Event(type, { bubbles: true }), 'isTrusted', { value: isTrusted }))
    return inactivityTimer.set.mock.calls.length
  }
  expect([touch('click', true), touch('pointercancel', true), touch('click', false)]).toEqual([1, 1, 0])
  // The keyboard of the host types by script. Not every letter counts.
  expect([touch('input', false), touch('input', false)]).toEqual([1, 0])
})
