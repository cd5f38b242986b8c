import { expect, test, vi } from 'vitest'
import { host } from './ahead'
import { hasDatasets } from './datasets'
import { openSite } from './fixture'
import { vimo } from './vimo'

test('the menu waits only for the taxes; a page that needs more has all data sets at once', async () => {
  const asked: string[] = []
  const files = ['countries', 'locales', 'states_CA', 'states_US', 'taxes', 'timezones'].map((name) => `${name}.json`)
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address.replace(/.*\//, ''))
    if (address.endsWith('states_US.json')) return new Promise<Response>(() => {})
    return Response.json({ CA: { QC: [] }, US: { NY: {} } })
  })
  host.lateSets = files.filter((file) => file !== 'taxes.json')
  openSite({ system: { phantom: { call: vi.fn() } } })
  vimo._loadAssets()
  expect(vimo.vars.pendingAssets).toBe(true)
  await vi.waitFor(() => expect(vimo.vars.pendingAssets).toBe(false))
  expect(asked).toEqual(['taxes.json'])
  expect(hasDatasets('menu')).toBe(true)

  vi.useFakeTimers()
  expect(hasDatasets()).toBe(false)
  await vi.advanceTimersByTimeAsync(1000)
  expect(asked.sort()).toEqual(files)
  // One that never answers holds up no page.
  expect(hasDatasets()).toBe(false)
  await vi.advanceTimersByTimeAsync(5000)
  expect(hasDatasets()).toBe(true)
  vi.useRealTimers()
  const loaded = vi.fn()
  vimo._loadAssets(loaded)
  expect(loaded).toHaveBeenCalled()
})
