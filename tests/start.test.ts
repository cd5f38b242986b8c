import { expect, test } from 'vitest'
import { openClient } from './harness'

test.each(['web', 'phone', 'kiosk'] as const)('the page starts as %s', async (setting) => {
  const { page, complaints } = await openClient({ setting })
  expect(await page.evaluate(() => typeof (globalThis as { vimo?: unknown }).vimo)).toBe('object')
  expect(complaints).toEqual([])
})
