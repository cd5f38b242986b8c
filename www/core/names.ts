import { vimo } from './vimo'

/** What the merchant has named. */
interface Named {
  name?: string
  defaultname?: string
  locales?: Record<string, { name?: string }>
}

/** Gives a record its name in each language, in place: the texts of another one, or what it is called by default. */
export function withNames<Entry extends Named>(record: Entry): Entry {
  const locales = (record.locales ||= {})
  const other = locales.fr_CA?.name ? locales.fr_CA : Object.values(locales).find(({ name }) => name)
  record.defaultname ||= other?.name ?? record.name ?? ''
  for (const language of vimo.cfg.supportedLanguages.system) {
    // An empty text stands there for a language in which the merchant has written nothing.
    const texts = (locales[language] ||= { ...other })
    texts.name ||= other?.name ?? record.defaultname
  }
  return record
}
