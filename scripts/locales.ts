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
