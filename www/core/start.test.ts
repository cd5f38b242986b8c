import { expect, test, vi } from 'vitest'
import { openSite } from './fixture'
import './functions/time'
import './phantom'
import './ui/kit'
import './ui/scroll'
import { vimo } from './vimo'

// A browser that drives the page starts it by itself.
vi.stubGlobal('callPhantom', () => {})
vi.stubGlobal('cfg', { site: { id: 'demo' }, app: {}, supportedLanguages: {} })
vi.stubGlobal('locales', {})
await import('./start')

test.each([
  ['before the server has told any', {}, 'of the page'],
  ['unless the server has told them meanwhile', { a: { id: 'a', name: 'of the server' } }, 'of the server'],
])('the branches that a page brings along count %s', (_, branchs, name) => {
  const quiet = (...members: string[]): object => Object.fromEntries(members.map((member) => [member, vi.fn()]))
  vi.stubGlobal('_branchs', { a: { id: 'a', name: 'of the page' } })
  openSite({
    datas: { branchs, options: { logo: 'x' } },
    modules: { downtime: quiet('check'), stats: quiet('_init') },
  })
  vimo._start()
  expect(vimo.datas.branchs.a).toMatchObject({ name })
})
