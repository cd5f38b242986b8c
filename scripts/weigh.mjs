// npm run weigh: keeps what each source file weighs in the scripts of the first screens. When these are too heavy,
// tests/weight.test.ts names the files that have grown since.
import { readFileSync, writeFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { packages } from './setup.mjs'

const root = dirname(import.meta.dirname)
const kept = join(root, 'tests/weights.json')
const pieces = ['vimo', 'start', 'dishes', 'menu']

/** Kilobytes of the source that is left in the pieces, before it is made small. */
async function weigh() {
  packages()
  const { build } = await import('vite')
  const { output } = await build({
    configFile: join(root, 'vite.config.ts'),
    logLevel: 'error',
    build: { write: false, minify: false },
  })
  const modules = output
    .filter(({ name }) => pieces.includes(name))
    .flatMap((chunk) => Object.entries(chunk.modules ?? {}))
  const weights = modules.map(([id, { renderedLength }]) => [
    relative(root, id),
    Number((renderedLength / 1000).toFixed(1)),
  ])
  return Object.fromEntries(weights.filter(([, weight]) => weight).sort())
}

/** The files that have grown most since the weights were kept, one a line. */
async function grown() {
  const before = JSON.parse(readFileSync(kept, 'utf8'))
  const more = Object.entries(await weigh()).map(([file, weight]) => [file, weight - (before[file] ?? 0), before[file]])
  return more
    .filter(([, by]) => by > 0.1)
    .sort(([, one], [, other]) => other - one)
    .slice(0, 12)
    .map(([file, by, known]) => `${known ? '' : 'new '}${file}: ${by.toFixed(1)} KB more`)
    .join('\n')
}

if (process.argv[2] === 'grown') console.log(await grown())
else writeFileSync(kept, `${JSON.stringify(await weigh(), null, 2)}\n`)
