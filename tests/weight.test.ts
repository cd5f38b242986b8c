import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { expect, inject, test } from 'vitest'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

/** What loads beside the screens, by the names of its files. The test keeps it back until they show. */
const beside =
  /\/(bowser|calculate|code|dates|dialog|drawing|engine|featureTests|floating|form|hours|input|maps|moreIcons|popper|report|rest|service|timeSelection|update)-[\w-]{8}\.js$/

/** Kilobytes as they go over the line. */
const weigh = (scripts: { path: string }[]): number =>
  scripts.reduce((sum, { path }) => sum + gzipSync(readFileSync(join(inject('dist'), path))).length, 0) / 1000

test('a phone on a slow line waits for little script: 120 KB for the first screen, 45 more for the menu', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  let release = (): void => {}
  const shown = new Promise<void>((resolve) => {
    release = resolve
  })
  await page.route(beside, (route) => shown.then(() => route.continue()))
  await page.goto(demo.url)
  const mark = await page.waitForFunction(() => performance.getEntriesByName('firstScreen')[0]?.startTime)
  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout' })
    location.hash = '#!/category/featured'
  }, Object.keys(demo.merchant.branches)[0]!)
  await page.locator('.ItemContainer').first().waitFor()
  const scripts = await page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .map(({ name, startTime }) => ({ path: new URL(name).pathname, startTime }))
      .filter(({ path }) => /\/system\/[^/]+-[\w-]{8}\.js$/.test(path)),
  )
  release()

  const firstScreen = (await mark.jsonValue())!
  const first = scripts.filter(({ startTime }) => startTime <= firstScreen)
  const menu = scripts.filter(({ startTime }) => startTime > firstScreen)
  expect(first.length).toBeGreaterThan(1)
  expect(weigh(first)).toBeLessThan(120)
  expect(weigh(menu)).toBeLessThan(45)
})
