import { $ } from '../dom'
import { usePart } from '../parts'
import { vimo } from '../vimo'
import type { Field } from './dom'

/** What a masked field must hold. Kinds that aren't here are always valid. */
const tests: Record<string, (value: string, country?: string) => boolean> = {
  url: (value) => vimo.functions.validate.url(value),
  rfid: (value) => vimo.functions.validate.rfid(value),
  email: (value) => vimo.functions.validate.email(value),
  phone: (value, country) => vimo.i18n.phones.isValid(country ?? landOf(value), value),
  zipcode: (value, country = 'CA') =>
    vimo.functions.validate.zipCode(value, vimo.datas.countries?.[country]?.zipcode?.regex ?? ''),
}

/** Where a telephone number is from if its field doesn't say: from here, or else from the customer's own country. */
export function landOf(number: string): string {
  const own = vimo.datas.user?.country
  return !own || vimo.i18n.phones.isValid('CA', number) ? 'CA' : own
}

/** Tells whether the field's value suits its mask: the field's own kind, else the given one. */
export function validateMask(field: Field, mask?: string): boolean {
  const element = $(field as JQuery)
  const kind = (element.attr('mask') || mask || '').toLowerCase()
  if (!Object.hasOwn(tests, kind)) return true
  return tests[kind]!(String(element.val() ?? ''), element.attr('data-country') || undefined)
}

/** A month and a whole year. */
export const fullExpiry = /^(0\d|1[0-2])\/\d{4}$/

let cards: typeof import('./cards') | undefined

/** The file that knows the brands of cards loads with the first field for a card's number. */
export function withCards(use: (known: typeof import('./cards')) => void): void {
  if (cards) return use(cards)
  usePart(
    () => import('./cards'),
    (part) => use((cards = part)),
  )
}

/** A postal code of any country that the client knows: the field of a card doesn't always tell its own. */
function isPostalCode(value: string): boolean {
  const countries = Object.values(vimo.datas.countries ?? {})
  return (
    !countries.length || countries.some(({ zipcode }) => vimo.functions.validate.zipCode(value, zipcode?.regex ?? ''))
  )
}

/** Kinds of which a part may stand in the field while it is typed, but not be sent. */
const whole: Record<string, (value: string) => boolean> = {
  creditcard: (value) => cards?.readCardNumber(value).isValid ?? /^\d{13,19}$/.test(value.replace(/\D/g, '')),
  ccexp: (value) => fullExpiry.test(value),
  cvv: (value) => /^\d{3,4}$/.test(value),
  postalcode: isPostalCode,
}

/**
 * Tells whether the field holds all that its mask asks for. One marked `data-anywhere` takes what is written in countries that
 * the client doesn't know: travellers pay too.
 */
export function isWhole(field: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement): boolean {
  const kind = field.getAttribute('mask') ?? ''
  const isFree = field.dataset.anywhere !== undefined || !Object.hasOwn(whole, kind)
  return validateMask(field) && (isFree || whole[kind]!(field.value))
}

/** The signs with which the current language writes amounts. */
export const moneySigns = (): { dec?: string; thsep?: string } =>
  vimo.datas.locales?.[vimo.cfg.language]?.masks?.money ?? {}

/**
 * An amount as people type it, as a plain number with ".". One or two digits at the end behind "." or "," are
 * cents in every language, so that an amount typed by the habits of another language keeps its size.
 */
export function plainAmount(value: string, dec: string): string {
  const digits = (text: string): string => text.replace(/\D/g, '')
  const cents = /^(.*)[.,](\d{1,2})\s*$/.exec(value)
  if (cents) return `${digits(cents[1]!)}.${cents[2]}`
  const [whole = '', fraction] = value.split(dec)
  return `${digits(whole)}.${fraction || '00'}`
}

/** The value in the form in which it is stored or sent; false for a mask whose value is sent as it stands. */
export function reformatMaskedForSave({ mask, value }: { mask?: string; value: string }): string | false {
  const { dec } = moneySigns()
  if (mask === 'money') return dec ? plainAmount(value, dec) : value
  return mask === 'phone' && vimo.i18n.phones.format('CA', value)
}
