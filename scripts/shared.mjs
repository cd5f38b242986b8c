// What an ordering server runs too, rules and e-mail templates, as one file that plain Node imports: all that the demo
// server takes from the client. Each source is a member named after its path, such as `cartRulesCalculation`.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'
import { rolldown } from 'rolldown'

const root = dirname(import.meta.dirname)
const [demo, www] = [join(root, 'demo'), join(root, 'www')]
const imported = /^import (?!type\b)[^']*from '((?:\.\.\/)+www\/[^']+)'/gm

function sources() {
  const files = readdirSync(demo, { recursive: true }).filter((file) => /(?<!\.test)\.ts$/.test(file))
  const paths = files.flatMap((file) => {
    const found = readFileSync(join(demo, file), 'utf8').matchAll(imported)
    return Array.from(found, ([, path]) => resolve(demo, dirname(file), path))
  })
  return [...new Set(paths)].filter((path) => !path.endsWith('.json')).sort()
}

const nameOf = (path) =>
  relative(www, path)
    .replace(/^(_modules|core)\//, '')
    .replace(/\W+(\w)/g, (_, letter) => letter.toUpperCase())

export async function buildShared(file) {
  const entry = sources().map((path) => `export * as ${nameOf(path)} from ${JSON.stringify(path)}`)
  const build = await rolldown({
    input: 'shared',
    platform: 'node',
    plugins: [
      {
        name: 'shared',
        resolveId: (id) => (id === 'shared' ? id : undefined),
        load: (id) => (id === 'shared' ? entry.join('\n') : undefined),
      },
    ],
  })
  await build.write({ file, format: 'esm' })
}
