import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

const www = join(import.meta.dirname, '../www')

type Table = { [key: string]: string | Table }

/**
 * Joins every `locales.json` below `www/` into the table of texts that the page loads before the system script.
 * Where two files give the same text in other words, the first one stays and the path is among the conflicts.
 */
export function joinLocales(): { table: Table; conflicts: string[] } {
  const table: Table = {}
  const conflicts: string[] = []
  const merge = (target: Table, part: Table, file: string, path: string): void => {
    for (const [key, value] of Object.entries(part)) {
      const present = target[key]
      if (present === undefined) target[key] = structuredClone(value)
      else if (typeof present === 'object' && typeof value === 'object') merge(present, value, file, `${path}${key}.`)
      else if (present !== value)
        conflicts.push(`${path}${key}: ${JSON.stringify(present)}, but ${JSON.stringify(value)} in ${file}`)
    }
  }
  for (const file of readdirSync(www, { recursive: true, encoding: 'utf8' }).sort())
    if (/(^|[/\\])locales\.json$/.test(file) && !file.startsWith('public'))
      merge(table, JSON.parse(readFileSync(join(www, file), 'utf8')), file, '')
  return { table, conflicts }
}

/**
 * The table as merchants' scripts see it while it holds the texts of the first screens alone: any text can be set, also one
 * that is still to come. It goes into the page as it stands here.
 */
export function settable(table: Table): Table {
  const open = (node: Table, attach: () => void): Table =>
    new Proxy(node, {
      get(_target, key: string) {
        const value = node[key]
        if (typeof value === 'object') return open(value, () => {})
        // A text is missing; what may hold one is there as soon as somebody sets it.
        if (value !== undefined || /^[a-z]{2}_[A-Z]{2}$/.test(String(key))) return value
        const inner: Table = {}
        return open(inner, () => {
          attach()
          node[key] = inner
        })
      },
      set(_target, key: string, value: string | Table) {
        attach()
        node[key] = value
        return true
      },
    })
  return open(table, () => {})
}

/**
 * Everything in some code that may be the path of a text, or a part of one: with a dot at its beginning or end, the page
 * completes it.
 */
export const namedIn = (code: string): Set<string> =>
  new Set(code.match(/(?<![\w.$])[a-z]\w*(?:\.\w+)+\.?|(?<=\})(?:\.\w+){2,}/gi))

/** The texts of these names in one language. What there is in another one alone comes in that. */
export function textsNamed(names: Set<string>, language: string): Table {
  const isNamed = (path: string): boolean => {
    const steps = path.split('.')
    return names.has(path) || steps.some((_, start) => start > 0 && names.has(`.${steps.slice(start).join('.')}`))
  }
  const pick = (node: Table, path: string, isWhole: boolean): Table => {
    // A group that is named without a text of its own is completed too, unless it may as well be a function.
    const isGroup = names.has(`${path}.`) || (/\..*\./.test(path) && !(language in node) && isNamed(path))
    const isMeant = isWhole || isNamed(path) || isNamed(path.replace(/\.label$/, ''))
    const picked: Table = {}
    for (const [key, value] of Object.entries(node)) {
      const own = path ? `${path}.${key}` : key
      const isOther = /^[a-z]{2}_[A-Z]{2}$/.test(key) && key !== language && language in node
      if (typeof value === 'object') {
        const part = pick(value, own, isWhole || isGroup)
        if (Object.keys(part).length) picked[key] = part
      } else if (isGroup || names.has(own) || (isMeant && !isOther)) picked[key] = value
    }
    return picked
  }
  return pick(joinLocales().table, '', false)
}
