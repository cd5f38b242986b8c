import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import '../../../../core/functions/time'
import '../../../../core/time/serverClock'
import type { DayHours } from '../../../../core/rules/hours'
import { emptyCart } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import '../../../branchs/branchs'
import { selectedBranch } from './panels'

/** Opens an hour later each weekday: at six on Sundays. */
const hours = Array.from(
  { length: 7 },
  (_, day): DayHours => ({ status: 'open', rows: [{ enabled: '1', start: (6 + day) * 60, end: 1320 }] }),
)
const said = (selector: string): string => $('.selectedBranchWrapper').find(selector).text()

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubEnv('TZ', 'America/Toronto')
  document.body.innerHTML = '<div class="selectedBranchWrapper"></div>'
  openSite({
    layout: { outContent: (place: Element, html: string) => $(place).html(html) },
    datas: {
      cart: { ...emptyCart(), branch: 'a', mode: 'Carryout', duetime: 'asap' },
      branchs: {
        a: {
          id: 'a',
          online: true,
          enabled: 1,
          timezone: 'America/Toronto',
          address: { stnumber: '12', street: 'rue Rachel' },
          configs: { modes: { Carryout: { enabled: 'true', leadtime: 30, hours } } },
        },
      },
    },
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

test('tomorrow is the next day at the branch, also for somebody who lives further west', () => {
  vi.stubEnv('TZ', 'America/Vancouver')
  // There it is Monday evening still.
  vi.setSystemTime('2027-01-05T06:30:00Z')
  selectedBranch('body')
  expect(said('.businessHoursSidebar')).toMatch(/: 8:00 AM.*: 9:00 AM/)
})
