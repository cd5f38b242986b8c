import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import type { Demo } from '../demo/server'
import type { Root } from '../www/core/vimo'
import { openClient } from './harness'

declare const vimo: Root

/** What comes after the first screen whether or not anybody looks at the menu, by the names of its files. */
const others = {
  bowser: 'finds out which browser this is',
  'report|service|featureTests': 'the error tracker',
  outage: 'what a page does after an outage or a night, and news of an interruption',
  'floating|popper': 'dialogs, drop-downs and tooltips of every page',
  'input|dates|rest': 'helpers of forms, of texts with dates and of scripts from outside',
  maps: 'the search for a branch',
  dialog: 'what all dialogs share',
  helpers: 'lists of due times, and what keeps notices off the buttons of the page',
  code: 'the code that a phone reads from the screen of a computer',
  'addresses|ask|lists|rows|signup': 'where the buttons of the sign-in page lead',
  events: 'what the merchant’s analytics services hear',
  'form|stepper|templateFacts|vimoToggle': 'the form in which a product is put together, for whoever taps on one',
}
const isOthers = new RegExp(`/(${Object.keys(others).join('|')})-[\\w-]{8}\\.js$`)
/** The menu shows before it: the cart beside the page, and what works an order out. */
const order = /\/order-[\w-]{8}\.js$/

interface Script {
  path: string
  startTime: number
}

/** Scripts of the client that the page has asked for, once each; the texts and settings are data. */
const scriptsOf = (page: Page): Promise<Script[]> =>
  page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .map(({ name, startTime }) => ({ path: new URL(name).pathname, startTime }))
      .filter(({ path }) => /\/system\/(?!texts-)[^/]+-[\w-]{8}\.js$/.test(path))
      .filter((script, at, all) => all.findIndex(({ path }) => path === script.path) === at),
  )

/** Kilobytes as they go over the line. */
const weightOf = ({ path }: Script): number => gzipSync(readFileSync(join(inject('dist'), path))).length / 1000

/** Scripts that are too heavy are listed, with the sources that have made them so. */
function expectLighter(scripts: Script[], most: number): void {
  const weight = scripts.reduce((sum, script) => sum + weightOf(script), 0)
  if (weight < most) return
  const list = scripts.map((script) => `${weightOf(script).toFixed(1)} KB ${script.path}`).join('\n')
  const grown = execFileSync(process.execPath, ['scripts/weigh.mjs', 'grown'], { encoding: 'utf8' })
  throw new Error(`${weight.toFixed(1)} KB, but less than ${most} are allowed:\n${list}\nGrown since:\n${grown}`)
}

async function firstScreenAt(page: Page): Promise<number> {
  const mark = await page.waitForFunction(() => performance.getEntriesByName('firstScreen')[0]?.startTime)
  return (await mark.jsonValue())!
}

async function openMenu(page: Page, demo: Demo): Promise<void> {
  await page.evaluate((branch) => {
    Object.assign(vimo.datas.cart, { branch, mode: 'Carryout' })
    location.hash = '#!/category/featured'
  }, Object.keys(demo.merchant.branches)[0]!)
  await page.locator('.ItemContainer').first().waitFor()
}

/** All scripts, once no more come by themselves. */
async function scriptsAtRest(page: Page): Promise<Script[]> {
  let scripts: Script[] = []
  const isResting = async (): Promise<boolean> => {
    const { length } = scripts
    scripts = await scriptsOf(page)
    return scripts.length === length
  }
  await expect.poll(isResting, { interval: 1500 }).toBe(true)
  return scripts
}

test.each([
  ['phone', { width: 390, height: 844 }],
  ['desktop', { width: 1280, height: 900 }],
])('a %s loads 130 KB of script for the first screen, 60 more for the menu', async (_device, viewport) => {
  const { page, demo } = await openClient({ context: { viewport } })
  const firstScreen = await firstScreenAt(page)
  await openMenu(page, demo)
  const scripts = await scriptsAtRest(page)
  const first = scripts.filter(({ startTime }) => startTime <= firstScreen)
  const menu = scripts.filter(({ path, startTime }) => startTime > firstScreen && !isOthers.test(path))
  expect(first.length).toBeGreaterThan(1)
  expect(menu.some(({ path }) => order.test(path))).toBe(true)
  expectLighter(first, 130)
  expectLighter(menu, 60)
})

test('the menu waits for no more than 45 KB of script', async () => {
  const { page, demo } = await openClient({ path: 'favicon.ico' })
  let release = (): void => {}
  const shown = new Promise<void>((resolve) => {
    release = resolve
  })
  for (const held of [isOthers, order]) await page.route(held, (route) => shown.then(() => route.continue()))
  await page.goto(demo.url)
  const firstScreen = await firstScreenAt(page)
  await openMenu(page, demo)
  const menu = (await scriptsOf(page)).filter(({ startTime }) => startTime > firstScreen)
  release()
  expect(menu.length).toBeGreaterThan(0)
  expectLighter(menu, 45)
})

test('no rule about what stands inside an element ends in anything at all: any change would have the whole page styled anew', () => {
  const folder = join(inject('dist'), 'system')
  const sheets = readdirSync(folder).filter((name) => name.endsWith('.css'))
  const styles = sheets.map((name) => readFileSync(join(folder, name), 'utf8')).join('\n')
  expect(styles).toContain(':has(')
  expect(styles.match(/[^{},]+:has\((?:[^()]|\([^()]*\))*\)+[^{},]*[>+~ ](?:\*|:not\([^()]*\))(?=[{,])/g)).toBeNull()
})
