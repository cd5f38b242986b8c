import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { joinLocales, settable } from '../scripts/locales'

type Node = ReturnType<typeof joinLocales>['table'] | string

const languages = ['en_CA', 'fr_CA']
const { table, conflicts } = joinLocales()

/** Every text of a table by its path, with the languages that it lacks. */
function textsOf(node: Node, path = '', texts: Map<string, string[]> = new Map()): Map<string, string[]> {
  if (typeof node === 'string') return texts.set(path, node ? [] : languages)
  const lacking = languages.filter((language) => !node[language])
  if (languages.some((language) => language in node)) texts.set(path, lacking)
  for (const [key, child] of Object.entries(node))
    if (!languages.includes(key) || path === 'system.languages') textsOf(child, path ? `${path}.${key}` : key, texts)
  return texts
}
const texts = textsOf(table)
const paths = [...texts.keys()]

const hole = /\$\{[^}`]*\}|\{\{[^}]*\}\}/g
/** The texts that a path may mean: the parts of it that only the run of the page fills may be anything. */
function meant(path: string): string[] {
  const [beginning = '', ...rest] = path
    .replace(/^locales\./, '')
    .replace(/\.label$/, '')
    .split(hole)
  // What begins with such a part could be any text, and `home.${name}` is rather a function than every text of the page.
  if (!beginning) return []
  const anything = /\..*\./.test(beginning) ? '[\\w.-]*' : '[\\w-]*'
  const parts = [beginning, ...rest].map((part) => part.replaceAll('.', '\\.'))
  const whole = new RegExp(`^${parts.join(anything)}(\\.label)?$`)
  return paths.filter((text) => whole.test(text))
}

/** A group of texts, or the beginning of paths that the page completes. */
const begins = (path: string): boolean => paths.some((text) => text.startsWith(`${path.replace(/\.$/, '')}.`))

const folder = import.meta.dirname
const modules = readdirSync(join(folder, '_modules'), { withFileTypes: true }).filter((entry) => entry.isDirectory())
const groups = [...new Set([...Object.keys(table), ...modules.map(({ name }) => name)])].join('|')

const step = String.raw`(?:[\w-]|\$\{[^}\x60]*\}|\{\{[^}]*\}\})+`
const markup = /vimo-lang(?:-label|-title|-tooltip|-fallback|-data-[a-z-]+)?="([^"]*)"|\{\*locale:([^*]*)\*\}/g
/** What stands where a text's path belongs. */
const given = new RegExp(
  String.raw`(?:\b(?:textOf|getLocale)\(|\b(?:locale|lang|label):)\s*(['"\x60])(${step}(?:\.${step})+)\1`,
  'g',
)
/** Quoted words that look like paths. With two steps they are mostly names of functions or fields. */
const long = new RegExp(String.raw`(['"\x60])((?:locales\.)?(?:${groups})(?:\.${step}){2,}\.?)\1`, 'g')
const fieldName = /\bname(?::\s*|=)['"]([\w.]+)['"]/g
/** Others that look like paths: functions, a request, a field of a form that is written elsewhere. */
const others = [
  'checkout.progress.set',
  'system.adrift.request',
  'checkout.cc.newcc.cvv',
  'checkout.cc.newcc.exp',
  // The server knows the codes, and may have no words for them.
  // biome-ignore lint/suspicious/noTemplateCurlyInString: it is the source of one
  'checkout.process.savingOrderStatus.${datas.code}',
]

/** A source file with its own constants put into its texts, and without the paths into records. */
function plain(source: string): string {
  const constant = /\bconst (\w+) = (['"`])([\w.]+)\2/g
  const fill = (text: string): string => {
    const constants = new Map([...text.matchAll(constant)].map(([, name, , value]) => [name!, value!]))
    return text.replace(/\$\{(\w+)\}/g, (found, name: string) => constants.get(name) ?? found)
  }
  // A constant may be part of another one.
  return fill(fill(source)).replace(/\b(?:pe|pathExists|pathToObject)\(.*/g, '')
}

/** The paths in a source file for which there is no text. */
function missing(source: string): string[] {
  const whole = plain(source)
  const fields = [...whole.matchAll(fieldName)].map(([, name]) => name!)
  const marked = [...whole.matchAll(markup)].map(([, attribute, token]) => attribute ?? token ?? '')
  const quoted = [given, long].flatMap((pattern) => [...whole.matchAll(pattern)].map(([, , path]) => path!))
  const named = [
    ...marked.filter((path) => !/^vimo\.|%LANG%/.test(path)),
    ...quoted.filter((path) => !fields.includes(path) && !others.includes(path)),
  ]
  return [...new Set(named)].filter((path) => !/^(\$\{|\{\{|$)/.test(path) && !meant(path).length && !begins(path))
}

const sources = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.(ts|html)$/.test(file) && !/\.test\.ts$|^public/.test(file))
  .map((file) => ({ file, source: readFileSync(join(folder, file), 'utf8') }))

test('every text stands in both languages, and in the same words wherever it stands', () => {
  expect(conflicts).toEqual([])
  expect([...texts].filter(([, lacking]) => lacking.length)).toEqual([])
})

test('no line of a French text begins with a colon or ends with an opening quotation mark', () => {
  expect(JSON.stringify(table).match(/[^"]{0,20}( [:»]|« )[^"]{0,20}/g) ?? []).toEqual([])
})

test.each([
  ["textOf('home.newblock.title')", ['home.newblock.title']],
  ["{ locale: 'signup.boxes.fields.email' }", ['signup.boxes.fields.email']],
  ["textOf('nowhere.title')", ['nowhere.title']],
  ["item('#!/bugs', 'bug', 'bugs.menu.title')", ['bugs.menu.title']],
  ['<p vimo-lang="system.nothing"></p>', ['system.nothing']],
  // biome-ignore lint/suspicious/noTemplateCurlyInString: it is the source of one
  ["const box = 'home.box'; textOf(`${box}.title`)", ['home.box.title']],
  ["{ name: 'signup.address.city', locale: 'system.close' }", []],
])('%s lacks %j', (source, lacking) => {
  expect(missing(source)).toEqual(lacking)
})

test('every text that the pages name is there', () => {
  expect(sources.flatMap(({ file, source }) => missing(source).map((path) => `${file}: ${path}`))).toEqual([])
})

/** Texts of screens that are still to come. */
const coming = ['cart.btnsCheck.title']

test('every text of a module is named by a page', () => {
  const shared = textsOf(JSON.parse(readFileSync(join(folder, 'locales.json'), 'utf8')))
  const words = new RegExp(`${step}(?:\\.${step})+|(?<=vimo-lang=")\\w+`, 'g')
  const named = new Set(sources.flatMap(({ source }) => plain(source).match(words) ?? []))
  const used = new Set([...named].flatMap(meant))
  // A page may go through a whole group, such as "products.wine.icons".
  const isUsed = (path: string): boolean => used.has(path) || named.has(path.split('.').slice(0, 3).join('.'))
  expect(paths.filter((path) => !isUsed(path) && !shared.has(path) && !coming.includes(path))).toEqual([])
})

test('a merchant can set any text while the page has those of its first screens alone, and reads them all', () => {
  type Texts = Record<string, Record<string, Record<string, string | undefined>>>
  const first = { cart: { empty: { en_CA: 'Empty' } }, home: {} }
  const readAll = vi.fn(() => ({
    cart: { empty: { en_CA: 'Empty', fr_CA: 'Vide' }, title: { en_CA: 'Order', fr_CA: 'Commande' } },
    home: { title: { en_CA: 'Home' } },
  }))
  const all = settable(first, readAll) as never as Texts
  all.cart!.title!.en_CA = 'Basket'
  all.cart!.empty!.en_CA += '!'
  // As a deep merge does.
  all.cart = Object.assign(all.cart!, { hint: { en_CA: 'Choose' } })
  expect(readAll).not.toHaveBeenCalled()

  all.home!.title!.en_CA = `My ${all.home!.title!.en_CA}`
  all.own = all.own || {}
  all.own.greeting = { en_CA: 'Hi' }
  expect(Object.keys(all.cart!.title!)).toEqual(['en_CA', 'fr_CA'])
  expect(readAll).toHaveBeenCalledOnce()
  expect(first).toEqual({
    cart: {
      empty: { en_CA: 'Empty!', fr_CA: 'Vide' },
      title: { en_CA: 'Basket', fr_CA: 'Commande' },
      hint: { en_CA: 'Choose' },
    },
    home: { title: { en_CA: 'My Home' } },
    own: { greeting: { en_CA: 'Hi' } },
  })
})
