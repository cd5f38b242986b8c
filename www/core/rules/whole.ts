// Records come from a server that somebody else writes: what isn't needed may be missing, `null` stands for nothing, and a
// number for a text. They are made whole once, where they enter, so that nobody behind that has to doubt them.

/** A record as it comes. It has to be read before anything can rely on it. */
export type Sent<Entry> = { [Field in keyof Entry]?: Entry[Field] | null }

/** Reads a value as what it is meant to be, whatever has come in its place. */
type Read<Value> = (value: unknown) => Value

type Needed<Entry> = { [Field in keyof Entry]-?: object extends Pick<Entry, Field> ? never : Field }[keyof Entry]
/** How the fields of a record are read: all that nobody does without, and others as far as they need it. */
type Fields<Entry> = { [Field in Needed<Entry>]: Read<Entry[Field]> } & {
  [Field in Exclude<keyof Entry, Needed<Entry>>]?: Read<Entry[Field]>
}

export const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null

export const text: Read<string> = (value) =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : ''

/** Reads a field that may be missing. */
export const maybe =
  <Value>(read: Read<Value>): Read<Value | undefined> =>
  (value) =>
    value === undefined || value === null ? undefined : read(value)

/** The entries of a list, or of a record with keys of its own; those that are no records are left out. */
export const listOf =
  <Entry>(read: Read<Entry>): Read<Entry[]> =>
  (value) =>
    isRecord(value) ? Object.values(value).filter(isRecord).map(read) : []

/** The texts of a list, each in its place. */
export const texts: Read<string[]> = (value) => (isRecord(value) ? Object.values(value).map(text) : [])

/** Reads records of a kind, in place. A field that holds `null` is missing, whether it is named here or not. */
export function whole<Entry extends object>(fields: Fields<Entry>): Read<Entry> {
  const readers = Object.entries(fields) as [keyof Entry, Read<never>][]
  return (value) => {
    const record = (isRecord(value) ? value : {}) as Entry
    // Nothing is deleted: the browser reads such records more slowly from then on.
    for (const field in record) if (record[field] === null) record[field] = undefined as never
    for (const [field, read] of readers) {
      const present = record[field]
      const meant = read(present)
      if (meant !== present) record[field] = meant
    }
    return record
  }
}
