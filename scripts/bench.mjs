// npm run bench: the measures of bench/, one line for each. Ends with 1 when one is more than it may be. A word after it
// picks the measures whose file or name contains it: npm run bench texts
import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { chromium as browserPath } from './setup.mjs'
import { openSources } from './sources.mjs'

/** A busy machine spoils a measure: what is too much is measured again. */
const tries = 3

const root = join(import.meta.dirname, '..')
const [word = ''] = process.argv.slice(2)
const { status } = spawnSync(process.execPath, [join(root, 'scripts/build.mjs')], { stdio: 'inherit' })
if (status !== 0) process.exit(1)

const { vite } = await openSources()
const load = (path) => vite.ssrLoadModule(join(root, path))
const { startDemo } = await load('demo/server.ts')
const { chromium } = await import('playwright-core')
const browser = await chromium.launch({ executablePath: browserPath() })

async function take(measure) {
  const demo = await startDemo({ dist: join(root, 'dist') })
  const context = await browser.newContext()
  const open = async (path = '') => {
    const page = await context.newPage()
    await page.goto(`${demo.url}/${path}`)
    await page.locator('#splashScreen').waitFor({ state: 'hidden' })
    return page
  }
  try {
    return await measure.run({ demo, open })
  } finally {
    await context.close()
    await demo.stop()
  }
}

let exceeded = 0
try {
  for (const file of readdirSync(join(root, 'bench')).sort()) {
    const { default: measures = [] } = await load(`bench/${file}`)
    for (const measure of measures.filter(({ name }) => `${file} ${name}`.includes(word))) {
      const { name, most, unit = '' } = measure
      let least = Number.POSITIVE_INFINITY
      for (let turn = 0; turn < tries && least > most; turn++) least = Math.min(least, await take(measure))
      const isOver = !(least <= most)
      if (isOver) exceeded++
      const figure = `${unit ? Math.round(least) : least.toFixed(2)} ${unit}`.trim()
      console.log(`${isOver ? '✗' : '✓'} ${figure.padStart(8)}  at most ${`${most} ${unit}`.trim().padEnd(6)}  ${name}`)
    }
  }
} finally {
  await browser.close()
  await vite.close()
}
process.exit(exceeded ? 1 : 0)
