import type { Config, DOMPurify } from 'dompurify'
import { escapeMarkup } from './markup'
import { sharedLoad } from './parts'

let purifier: DOMPurify | undefined

/** Loads the cleaner, which few first screens need. */
export const loadCleaner: () => Promise<void> = sharedLoad(async () => {
  purifier = (await import('dompurify')).default
})

/** Lets formatting, links, pictures and tables through, and nothing that loads or sends something by itself. */
const rules: Config = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
  ADD_ATTR: ['target', 'vimo-lang'],
}

/**
 * Cleans a text from outside that may hold markup by design, such as a description: formatting stays; scripts, event
 * attributes and unsafe addresses go. Until the cleaner has loaded, it gives the bare words and calls `again` once
 * the whole text can be had.
 */
export function cleanMarkup(html: string, again?: () => void): string {
  if (!html.includes('<')) return html
  if (purifier) return purifier.sanitize(html, rules)
  loadCleaner().then(() => purifier && again?.())
  return escapeMarkup(new DOMParser().parseFromString(html, 'text/html').body.textContent ?? '')
}

/** Where a link from outside may lead: to a page of the web or of this site, a telephone or a mailbox; else nowhere. */
export function cleanAddress(address: string): string {
  try {
    // Read as the browser does, which passes blanks and line breaks over.
    const { protocol } = new URL(address, 'https://site.invalid')
    return ['http:', 'https:', 'mailto:', 'tel:'].includes(protocol) ? address : ''
  } catch {
    return ''
  }
}

/**
 * Makes the names of a product, and of all that was chosen for it, safe to insert in place: the server's may hold
 * markup.
 */
export function cleanNames(record: object): void {
  for (const [key, value] of Object.entries(record))
    if (typeof value === 'object' && value) cleanNames(value)
    else if (typeof value === 'string' && /^(default)?name$/.test(key))
      Object.assign(record, { [key]: cleanMarkup(value) })
}
