import type { Target } from './dom'
import { request } from './request'
import { template } from './templates'
import { vimo } from './vimo'

const standard = '[a-f\\d]{8}-[a-f\\d]{4}-[1-5][a-f\\d]{3}-[89ab][a-f\\d]{3}-[a-f\\d]{12}'
/** The form of the ids of older records. */
const legacy = '[a-f\\d]{12}-[1-5][a-f\\d]{3}-[a-f\\d]{4}-[89ab][a-f\\d]{3}-[a-f\\d]{8}'
const wholeId = new RegExp(`^(?:${standard}|${legacy})$`, 'i')

/** True for the id of a server record. */
export const isUUID = (value: unknown): boolean => Boolean(value) && wholeId.test(String(value).trim())

export const uuid = {
  validate: isUUID as typeof isUUID,

  /** Every record id that the text of a value names, each once. */
  list(value: unknown): string[] {
    const text = (typeof value === 'string' ? value : (JSON.stringify(value) ?? '')).toLowerCase()
    const found = [standard, legacy].flatMap((form) => text.match(new RegExp(form, 'g')) ?? [])
    return [...new Set(found)]
  },

  /** Asks the server for a new id. */
  generate(callback: (id: string) => void): void {
    request('core/getUUID', undefined, callback)
  },
}

const symbols = '!$%&*()-_=+[{]};:@#~|,<.>?'

/** Uniform in [0, 1). */
const random = (): number => crypto.getRandomValues(new Uint32Array(1))[0]! / 2 ** 32
/** A random whole number from 0 to `most`. */
const upTo = (most: number): number => Math.round(random() * most)

export const password = {
  /** A random text of letters and digits, with symbols among them unless declined. */
  generate(length = 10, withSymbols = true): string {
    const size = length || 10
    const characters = Array.from({ length: size }, () => {
      const letter = String.fromCharCode(97 + Math.floor(random() * 26))
      return random() < 0.5 ? letter.toUpperCase() : letter
    })
    const scatter = (draw: () => string): void => {
      for (let count = upTo(size - 1) + 1; count > 0; count--) characters[upTo(size - 1)] = draw()
    }
    scatter(() => String(upTo(9)))
    if (withSymbols) scatter(() => symbols[upTo(symbols.length - 1)]!)
    return characters.join('')
  },
}

/** Milliseconds since the page started, with their fraction; false without such a timer. */
const millis = (): number | false => (vimo.cfg.millisAvailable ? performance.now() : false)

/** Fills an element with the system's spinner. */
function spin(target: Target, small = false): void {
  const places =
    typeof target === 'string' ? document.querySelectorAll(target) : 'nodeType' in target ? [target] : target.toArray()
  for (const place of places) {
    place.innerHTML = template.system.spinner.rect1()
    if (small)
      for (const spinner of place.querySelectorAll<HTMLElement>('.spinner')) spinner.style.marginInline = 'auto'
  }
}

/** The part of a path after its last slash. */
export const basename = (path: string): string => path.slice(path.lastIndexOf('/') + 1)
/** The part of a path up to its last slash, with it. */
export const dirname = (path: string): string => path.slice(0, path.lastIndexOf('/') + 1)

const textOperations = {
  ucfirst(this: string): string {
    return this.charAt(0).toUpperCase() + this.slice(1)
  },
  insertAt(this: string, position: number, text: string): string {
    return this.slice(0, position) + text + this.slice(position)
  },
  RemoveDuplicates(this: string): string {
    return this.replace(/[^\w\s]/g, '').replace(/([\s\S])\1{2,}/gi, (run) => run.slice(-2))
  },
  leftPad(this: string, width = 2, pad = '0'): string {
    return this.padStart(width, pad)
  },
}
for (const [name, value] of Object.entries(textOperations))
  Object.defineProperty(String.prototype, name, { configurable: true, writable: true, value })

const members = { isUUID, uuid, password, millis, spin }
type Members = typeof members
Object.assign(vimo, members)
const page = globalThis as { locales?: unknown }
page.locales ??= ''
Object.assign(globalThis, { basename, dirname })

declare module './vimo' {
  interface Root extends Members {}
}
declare global {
  interface String {
    /** The text with its first character in upper case. */
    ucfirst(): string
    /** The text with another inserted at a position; a negative one counts from the end. */
    insertAt(position: number, text: string): string
    /** The text without special characters, and with no character more than twice in a row. */
    RemoveDuplicates(): string
    /** The text padded on the left to a width. */
    leftPad(width?: number, pad?: string): string
  }
}
