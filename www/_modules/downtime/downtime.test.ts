/*
 * Checks when a downtime ends and when its notice goes, by calling the check and reading its
 * result or the page. Each test starts on a site whose only maintenance began an hour ago and ends
 * in an hour.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import '../../core/time/serverClock'
import '../../core/ui/kit'
import { vimo } from '../../core/vimo'
import './downtime'

const { downtime } = vimo.modules
const at = (hours: number): string => new Date(Date.now() + hours * 3_600_000).toISOString()

beforeEach(() => {
  // Comes before the dates are made, so that they and the check read the same halted clock. The
  // timer that each check sets for the next one doesn't fire by itself either.
  vi.useFakeTimers()
  document.body.innerHTML = '<div id="systemMessages"></div>'
  const downtimes = [{ date_start: at(-1), date_end: at(1), type: 'maintenance' }]
  openSite({ datas: { options: { mode: 'restaurant', downtimes } } })
})
afterEach(() => vi.useRealTimers())

test.each([[null], [[]]])('%o in place of the list ends a downtime that was told before', (none) => {
  expect(downtime.check()).toBe(true)
  downtime.routeEvent({ module: 'downtime', action: 'getDowntimes', datas: none as null })
  expect(downtime.check()).toBe(false)
})

test('what staff read of a downtime goes with them, also once it is over', () => {
  document.querySelector('#systemMessages')!.innerHTML = '<p class="staticMsg downtime"></p>'
  const isTold = (): boolean => document.querySelector('.staticMsg') !== null
  // With no downtime in progress, the type of the user alone decides whether the notice stays.
  vimo.datas.options.downtimes = []
  vimo.datas.user = { id: 'staff', type: 'admin' }
  downtime.check()
  expect(isTold()).toBe(true)
  vimo.datas.user = {}
  downtime.check()
  expect(isTold()).toBe(false)
})
