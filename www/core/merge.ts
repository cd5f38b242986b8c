type Branch = Record<string, unknown>

/** Keys that would reach into every record of the page when a message names them. */
export const forbiddenKey = (key: string): boolean =>
  key === '__proto__' || key === 'constructor' || key === 'prototype'

const isList = Array.isArray
const isBranch = (value: unknown): value is Branch =>
  isList(value) || (typeof value === 'object' && value !== null && /^(Object|null)$/.test(kind(value)))
const kind = (value: object): string => Object.getPrototypeOf(value)?.constructor?.name ?? 'null'

/**
 * Merges a record into another, deep, and returns the target: records key by key, lists element by element by
 * position, any other value (null too) replaces. Nothing of the source is shared with the result.
 */
export function merge<Target extends object>(target: Target, source: unknown): Target {
  if (!isBranch(source)) return target
  const into = target as Branch
  for (const [key, value] of Object.entries(source)) {
    if (value === undefined || forbiddenKey(key)) continue
    if (!isBranch(value)) into[key] = value
    else {
      const present = into[key]
      const base = isBranch(present) && isList(present) === isList(value) ? present : isList(value) ? [] : {}
      into[key] = merge(base, value)
    }
  }
  return target
}

/** Records by their ids, also where their writer sends them as a list. What is no record among them is left out. */
export function byId<Entry extends { id?: string }>(
  entries: Record<string, Entry> | Entry[] | null | undefined,
): Record<string, Entry> {
  const records: Record<string, Entry> = {}
  for (const [key, entry] of Object.entries(entries ?? {})) {
    if (typeof entry !== 'object' || !entry) continue
    const id = isList(entries) ? entry.id : key
    if (id) records[id] = entry
    entry.id ??= id
  }
  return records
}
