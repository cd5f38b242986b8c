import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { joinLocales } from '../scripts/locales'

type Node = ReturnType<typeof joinLocales>['table'] | string

const languages = ['en_CA', 'fr_CA']
const { table, conflicts } = joinLocales()

/** Every text of the table by its path, with the languages that it lacks. */
const texts = new Map<string, string[]>()
function collect(node: Node, path: string): void {
  if (typeof node === 'string') return void texts.set(path, node ? [] : languages)
  if (languages.some((language) => language in node))
    texts.set(
      path,
      languages.filter((language) => !node[language]),
    )
  for (const [key, child] of Object.entries(node))
    if (!languages.includes(key) || path === 'system.languages') collect(child, path ? `${path}.${key}` : key)
}
collect(table, '')
const paths = [...texts.keys()]
const groups = Object.keys(table).join('|')

const hole = /\$\{[^}]*\}|\{\{[^}]*\}\}/g
/** The parts of a path that only the run of the page fills may be anything, as long as some text fits. */
function fits(path: string): boolean {
  const pattern = path
    .replace(/^locales\./, '')
    .replace(/\.label$/, '')
    .split(hole)
    .map((part) => part.replaceAll('.', '\\.'))
    .join('[\\w.-]+')
  const whole = new RegExp(`^${pattern}(\\.label)?$`)
  return paths.some((text) => whole.test(text))
}

/** A group of texts, or the beginning of paths that the page completes. */
const begins = (path: string): boolean => paths.some((text) => text.startsWith(`${path.replace(/\.$/, '')}.`))

const markup = /vimo-lang(?:-label|-title|-tooltip|-fallback|-data-[a-z-]+)?="([^"]*)"|\{\*locale:([^*]*)\*\}/g
const literal = new RegExp(
  `(['"\`])((?:locales\\.)?(?:${groups})\\.(?:[\\w.-]|\\$\\{[^}]*\\}|\\{\\{[^}]*\\}\\})+)\\1`,
  'g',
)
/** Quoted words that look like paths: a function and a request. */
const others = ['checkout.progress.set', 'system.adrift.request']
const known = (path: string): boolean => begins(path.split('.').slice(0, 2).join('.'))

/** The paths in a source file for which there is no text. */
function missing(source: string): string[] {
  const named = [...source.matchAll(markup)]
    .map(([, attribute, token]) => attribute ?? token ?? '')
    .filter((path) => path.replace(hole, '') && !/^vimo\.|%LANG%/.test(path) && !fits(path))
  // Other quoted words are taken for a path when texts lie where they begin.
  const quoted = [...source.matchAll(literal)]
    .map(([, , path]) => path!)
    .filter((path) => known(path) && !fits(path) && !begins(path) && !others.includes(path))
  return [...new Set([...named, ...quoted])]
}

test('every text stands in both languages, and in the same words wherever it stands', () => {
  expect(conflicts).toEqual([])
  expect([...texts].filter(([, lacking]) => lacking.length)).toEqual([])
})

test('no line of a French text begins with a colon or ends with an opening quotation mark', () => {
  expect(JSON.stringify(table).match(/[^"]{0,20}( [:»]|« )[^"]{0,20}/g) ?? []).toEqual([])
})

test('every text that the pages name is there', () => {
  const found = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(ts|html)$/.test(file) && !/\.test\.ts$|^public/.test(file))
    .flatMap((file) => missing(readFileSync(join(import.meta.dirname, file), 'utf8')).map((path) => `${file}: ${path}`))
  expect(found).toEqual([])
})
