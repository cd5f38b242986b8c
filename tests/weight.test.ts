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

/** What comes beside the screens, which don't wait for it: the error tracker, the small cart, and what is for later. */
const beside =
  /\/(report|service|featureTests|rest|bowser|floating|popper|dialog|moreIcons|drawing|code|form|templateFacts)-/

/** Kilobytes as they go over the line. */
const weigh = (scripts: { path: string }[]): number =>
  scripts.reduce((sum, { path }) => sum + gzipSync(readFileSync(join(inject('dist'), path))).length, 0) / 1000

test('a phone on a slow line waits for little script: 130 KB for the first screen, 60 more for the menu', async () => {
  const { page, demo } = await openClient()
  const shown = await page.waitForFunction(() => performance.getEntriesByName('firstScreen')[0]?.startTime)
  const firstScreen = (await shown.jsonValue())!
  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout' })
    location.hash = '#!/category/featured'
  }, Object.keys(demo.merchant.branches)[0]!)
  await page.waitForTimeout(1500)
  const needed = (await scripts(page)).filter(({ path }) => !beside.test(path))
  const first = needed.filter(({ startTime }) => startTime <= firstScreen)
  expect(first.length).toBeGreaterThan(1)
  expect(weigh(first)).toBeLessThan(130)
  expect(weigh(needed) - weigh(first)).toBeLessThan(60)
})
