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
 * The table as merchants' scripts see it while it holds the texts of the first screens alone. Any text can be set, also one
 * that is still to come. A script that reads such a text, or goes through the table, can't wait: it has `readAll` complete the
 * table at once. This function goes into the page as it stands here.
 */
export function settable(first: Table, readAll: () => Table): Table {
  let isWhole = false
  /** Where in the table the group lies that a script has been given. */
  const places = new WeakMap<object, () => Table>()
  const add = (node: Table, others: Table): void => {
    for (const [key, value] of Object.entries(others)) {
      const own = node[key]
      if (own === undefined) node[key] = value
      else if (typeof own === 'object' && typeof value === 'object') add(own, value)
    }
  }
  const complete = (): void => {
    if (isWhole) return
    try {
      add(first, readAll())
      isWhole = true
    } catch {}
  }
  const open = (node: Table, place: () => Table): Table => {
    const group = new Proxy(node, {
      get(_target, key: string) {
        if (typeof key === 'symbol') return undefined
        // A text is missing, or a script's own group. Any other group is there as soon as somebody sets it.
        if (place()[key] === undefined && (node === first || /^[a-z]{2}_[A-Z]{2}$/.test(key))) complete()
        const value = place()[key]
        if (isWhole || (value !== undefined && typeof value !== 'object')) return value
        const inner = value ?? {}
        return open(inner, () => (place()[key] ??= inner) as Table)
      },
      set(_target, key: string, value: string | Table) {
        place()[key] = places.get(value as Table)?.() ?? value
        return true
      },
      has(_target, key) {
        complete()
        return key in place()
      },
      ownKeys() {
        complete()
        return Reflect.ownKeys(place())
      },
      getOwnPropertyDescriptor(_target, key) {
        complete()
        return Reflect.getOwnPropertyDescriptor(place(), key)
      },
    })
    places.set(group, place)
    return group
  }
  return open(first, () => first)
}

/** Reads all texts for a script that can't wait for them, which may put a table of its own in their place. It goes into the page too. */
export function readTexts(): Table {
  const request = new XMLHttpRequest()
  request.open('GET', './system/locales.js', false)
  request.send()
  const texts = JSON.parse(request.responseText.replace('var locales = ', ''))
  Object.assign(globalThis, { firstTexts: undefined })
  return texts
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
  const { table } = joinLocales()
  // A merchant's script may ask whether there is a group.
  const groups = Object.fromEntries(Object.keys(table).map((group) => [group, {}]))
  return { ...groups, ...pick(table, '', false) }
}
