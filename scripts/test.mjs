// npm test: format, lint, types, unit tests, a production build and the browser tests, as one command.
import { spawn } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { chromium, packages } from './setup.mjs'

const root = join(import.meta.dirname, '..')
const bin = (name) => join(root, 'node_modules/.bin', name)
process.env.CHROMIUM = chromium()
packages()

let passed = 0
let failed = 0

/** Runs a command, and settles with its success. */
function run(command, args, stdio) {
  const started = spawn(command, args, { cwd: root, stdio })
  const ended = new Promise((resolve) => started.on('close', (status) => resolve(status === 0)))
  return { started, ended }
}

/** Checks something beside the tests: what it says comes in one piece, when it has ended. */
async function check(name, command, args) {
  const { started, ended } = run(command, args, ['ignore', 'pipe', 'pipe'])
  const said = []
  for (const stream of [started.stdout, started.stderr]) stream.on('data', (piece) => said.push(piece))
  const ok = await ended
  console.log(`\n== ${name}\n${Buffer.concat(said)}`)
  if (ok) passed++
  else failed++
  return ok
}

async function tests(which) {
  console.log('\n== tests')
  const report = join(root, 'node_modules/.test-report.json')
  rmSync(report, { force: true })
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`]
  const ok = await run(bin('vitest'), ['run', ...which, ...reporters], 'inherit').ended
  let result
  try {
    result = JSON.parse(readFileSync(report, 'utf8'))
  } catch {}
  passed += result?.numPassedTests ?? 0
  // A file that can't be loaded fails the run without a failed test.
  failed += result?.numFailedTests || (ok ? 0 : 1)
}

// The browser tests take the build that others take too: the tests begin when it is there.
process.env.DIST = join(root, 'dist')
const [isBuilt] = await Promise.all([
  check('build', process.execPath, [join(root, 'scripts/build.mjs')]),
  check('format and lint', bin('biome'), ['check', '--error-on-warnings']),
  check('types', bin('tsc'), ['--noEmit']),
])
await tests(isBuilt ? [] : ['--project', '!browser'])

console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)
