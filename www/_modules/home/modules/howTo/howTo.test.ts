/*
 * Checks that a tour started before its texts exist keeps polling for them, and is built and
 * driven once they arrive. Fake timers stand in for the waiting.
 */
import { driver } from 'driver.js'
import { expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import '../../../../core/functions/language'
import { vimo } from '../../../../core/vimo'
import '../../home'
import './howTo'

/**
 * Read only when driver() is called, so the hoisted mock below can refer to it.
 */
const tour = { destroy() {}, drive: vi.fn(), isActive: () => false }
vi.mock('driver.js', () => ({ driver: vi.fn(() => tour) }))

test('a tour that begins with the page waits until it has something to say', () => {
  vi.useFakeTimers()
  Object.assign(globalThis, { locales: {} })
  openSite({ modules: { home: { ...vimo.modules.home, mobileBtnsClick() {} } } })
  vimo.modules.home.howTo.start()
  // Far less than the tour's limit of ten seconds, so it is still waiting when the texts come.
  vi.advanceTimersByTime(1000)
  expect(driver).not.toHaveBeenCalled()
  Object.assign(globalThis, { locales: { home: { howTo: { mode: { en_CA: 'Choose how' } } } } })
  vi.advanceTimersByTime(1000)
  expect(vi.mocked(driver).mock.calls[0]![0]!.steps![0]!.popover!.description).toBe('Choose how')
  expect(tour.drive).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
