import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../fixture'
import { later } from '../late'
import { arrive } from '../redirect'
import { vimo } from '../vimo'
import '../dom'
import '../functions/arrays'
import '../functions/time'
import './nav'

const nothing = (): void => {}

beforeEach(() => {
  openSite({
    cfg: { site: { name: 'Demo' }, supportedLanguages: { system: ['en_CA'] } },
    datas: { options: { logo: 'site' }, cart: {} },
  })
  vimo.log = nothing
  location.hash = ''
})

test('a control acts once however often the bar was drawn, and a disabled one does not', () => {
  const back = vi.spyOn(history, 'back').mockReturnValue()
  history.replaceState({ before: 1 }, '')
  arrive()
  vimo._signOut = vi.fn()
  vimo.modules = { home: { _back: () => false }, cart: later({}, {}, async () => {}) } as unknown as typeof vimo.modules
  document.body.innerHTML = '<a class="vimo_signout" href="#"></a><a class="navBack" href="#"></a>'
  const click = (name: string): void => document.querySelector<HTMLElement>(`.${name}`)!.click()
  click('vimo_signout')
  expect(vimo._signOut).toHaveBeenCalledOnce()
  location.hash = '#!/cart'
  click('navBack')
  expect(back).toHaveBeenCalledOnce()
  location.hash = '#!/home'
  click('navBack')
  document.querySelector('.navBack')!.classList.add('disabled')
  location.hash = '#!/cart'
  click('navBack')
  expect(back).toHaveBeenCalledOnce()
})

test('a clock runs for as long as it is on the page', () => {
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 9, 4, 7) })
  vimo.Date = { get: () => new Date() } as typeof vimo.Date
  document.body.innerHTML = '<a></a>'
  const place = document.querySelector('a')!
  vimo.clock.show(place)
  vimo.clock.show(place)
  expect(place.textContent).toBe('09:04:07')
  vi.advanceTimersByTime(1000)
  expect(place.textContent).toBe('09:04:08')
  expect(vi.getTimerCount()).toBe(1)
  place.remove()
  vi.advanceTimersByTime(500)
  expect(vi.getTimerCount()).toBe(0)
  vi.useRealTimers()
})
