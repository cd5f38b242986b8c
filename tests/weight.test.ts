import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

/** The client's own scripts that the page has asked for, with the moment at which it did. */
const scripts = (page: Page): Promise<{ path: string; startTime: number }[]> =>
  page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .map(({ name, startTime }) => ({ path: new URL(name).pathname, startTime }))
      .filter(({ path }) => /\/system\/[^/]+-[\w-]{8}\.js$/.test(path)),
  )

/** Kilobytes as they go over the line. */
const weigh = (paths: string[]): number =>
  paths.reduce((sum, path) => sum + gzipSync(readFileSync(join(inject('dist'), path))).length, 0) / 1000

test('a phone on a slow line waits for little script: 130 KB for the first screen, 60 more for the menu', async () => {
  const { page, demo } = await openClient()
  const shown = await page.waitForFunction(() => performance.getEntriesByName('firstScreen')[0]?.startTime)
  const firstScreen = (await shown.jsonValue())!
  await page.waitForTimeout(500)
  const before = await scripts(page)
  // The error tracker comes beside the first screen, which doesn't wait for it.
  const waited = before.filter(({ path }) => !/\/(report|service|featureTests)-/.test(path))
  const first = waited.filter(({ startTime }) => startTime <= firstScreen).map(({ path }) => path)
  expect(first.length).toBeGreaterThan(1)
  expect(weigh(first)).toBeLessThan(130)

  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout' })
    location.hash = '#!/category/featured'
  }, Object.keys(demo.merchant.branches)[0]!)
  await page.waitForTimeout(1500)
  const known = new Set(before.map(({ path }) => path))
  const menu = (await scripts(page)).map(({ path }) => path).filter((path) => !known.has(path))
  expect(weigh(menu)).toBeLessThan(60)
})
