import { afterEach, expect, test, vi } from 'vitest'
import { openSite } from '../fixture'
import { vimo } from '../vimo'
import { notifications } from './notifications'

afterEach(() => vi.unstubAllGlobals())

test('the page is veiled while the customer decides, and nothing shows without leave', async () => {
  const shown: string[] = []
  class Notice {
    static permission = 'default'
    static requestPermission = vi.fn(async () => {
      expect(vimo.unblockUI).not.toHaveBeenCalled()
      Notice.permission = 'granted'
    })
    constructor(title: string) {
      shown.push(title)
    }
  }
  openSite({ blockUI: vi.fn(), unblockUI: vi.fn() })
  expect(await notifications.grant()).toBe(false)
  notifications.send('no browser support')
  vi.stubGlobal('Notification', Notice)
  notifications.send('not asked')
  expect(await notifications.grant()).toBe(true)
  expect(await notifications.grant()).toBe(true)
  notifications.send('ready')
  expect([shown, Notice.requestPermission.mock.calls.length]).toEqual([['ready'], 1])
  expect([vimo.blockUI, vimo.unblockUI].map((one) => vi.mocked(one).mock.calls.length)).toEqual([1, 1])
})
