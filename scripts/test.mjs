// npm test: format, lint, types, unit tests, a production build and the browser tests, as one command.
import { spawnSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { chromium, packages } from './setup.mjs'

const root = join(import.meta.dirname, '..')
const bin = (name) => join(root, 'node_modules/.bin', name)
process.env.CHROMIUM = chromium()
packages()

let passed = 0
let failed = 0

function check(name, command, args) {
  console.log(`\n== ${name}`)
  const ok = spawnSync(command, args, { cwd: root, stdio: 'inherit' }).status === 0
  if (ok) passed++
  else failed++
  return ok
}

function tests(project) {
  console.log(`\n== ${project} tests`)
  const report = join(root, 'node_modules', `.${project}-report.json`)
  rmSync(report, { force: true })
  const { status } = spawnSync(
    bin('vitest'),
    ['run', '--project', project, '--reporter=default', '--reporter=json', `--outputFile.json=${report}`],
    { cwd: root, stdio: 'inherit' },
  )
  let result
  try {
    result = JSON.parse(readFileSync(report, 'utf8'))
  } catch {}
  passed += result?.numPassedTests ?? 0
  // A file that can't be loaded fails the run without a failed test.
  failed += result?.numFailedTests || (status === 0 ? 0 : 1)
}

check('format and lint', bin('biome'), ['check', '--error-on-warnings'])
check('types', bin('tsc'), ['--noEmit'])
tests('unit')
if (check('build', process.execPath, [join(root, 'scripts/build.mjs')])) {
  process.env.DIST = join(root, 'dist')
  tests('browser')
}

console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)
