import type { CountryRecord } from '../datasets'
import { $, type Target } from '../dom'
import { partsOf } from '../functions/phones'
import { textOf } from '../markup'
import { oncePressed } from '../page/press'
import { usePart } from '../parts'
import { vimo } from '../vimo'
import { until } from '../wait'
import { masked } from './binding'
import { fireChange, inside } from './dom'
import { fullExpiry, isWhole, landOf, moneySigns, plainAmount, withCards } from './masks'
import { status } from './status'

type Input = JQuery<HTMLInputElement>
interface Place {
  /** The country of fields that don't name their own. */
  country: string
  desktop: boolean
}

/** The customer's country, else the last active one of the data set. */
function place(countries: Record<string, CountryRecord>): Place {
  const active = Object.keys(countries).filter((code) => Number(countries[code]?.actif) === 1)
  return {
    country: vimo.datas.user?.country || active.at(-1) || 'CA',
    desktop: !vimo.cfg.mobile && !navigator.userAgent.includes('Mobile'),
  }
}

/** Keeps every other character out, whether it is typed, pasted or dropped. */
function accept(field: Input, unwanted: RegExp): void {
  field.on('beforeinput.mask', (event) => {
    const { data, dataTransfer, isComposing } = event.originalEvent as InputEvent
    // The words that a phone's keyboard composes can't be refused, only corrected when they stand.
    if (isComposing || patterns?.hasPattern(event.currentTarget)) return
    const text = data ?? dataTransfer?.getData('text') ?? ''
    const wanted = text.replace(unwanted, '')
    if (wanted === text) return
    event.preventDefault()
    if (wanted) insertText(event.currentTarget, wanted)
  })
}

function insertText(input: HTMLInputElement, text: string): void {
  const { selectionStart: start, selectionEnd: end, value, maxLength } = input
  const from = start ?? value.length
  const to = end ?? value.length
  const room = maxLength < 0 ? text.length : maxLength - value.length + to - from
  input.setRangeText(text.slice(0, Math.max(0, room)), from, to, 'end')
  input.dispatchEvent(new Event('input', { bubbles: true }))
  // The browser tells nobody of a change that the page has made.
  $(input)
    .off('.inserted')
    .one('blur.inserted', () => fireChange(input))
}

/** Runs after each change of the text, but not within a word that is being composed: rewriting it would double it. */
function whenTyped(field: Input, act: (input: HTMLInputElement, action?: string) => void): void {
  field.on('input.mask compositionend.mask', ({ currentTarget, originalEvent }) => {
    const { isComposing, inputType } = (originalEvent ?? {}) as Partial<InputEvent>
    if (!isComposing) act(currentTarget, inputType)
  })
}

/** Writes a value, when it differs, and leaves the caret where it is, or at the end. */
function rewrite(input: HTMLInputElement, value: string): void {
  const { value: before, selectionStart: caret } = input
  if (before === value) return
  input.value = value
  if (caret !== null && caret < before.length && input === document.activeElement) input.setSelectionRange(caret, caret)
}

/** Digits alone, also after the events that bring text past the keys. */
function digitsOnly(field: Input, events = 'compositionend.mask'): void {
  accept(field, /\D/g)
  field.on(events, ({ currentTarget: input }) => rewrite(input, input.value.replace(/\D/g, '')))
}

/** Says what is wrong with the field when it is left, and takes it back as soon as that is mended or gone. */
function checkWhenLeft(field: Input, message?: string, whenGood?: (input: HTMLInputElement) => void): void {
  const judge = (input: HTMLInputElement): void => {
    // The server's verdict on this very value says more than the check does.
    const judged = input.getAttribute('vimo-emailCheck-address') === input.value && input.dataset.inputStatus
    if (!input.value || judged) return
    if (status.check(input) && isWhole(input)) whenGood?.(input)
    else if (message) status.set(input, 'error', textOf(message))
  }
  field
    .on('blur.mask', ({ currentTarget }) => oncePressed(() => judge(currentTarget)))
    .on('input.mask', ({ currentTarget: input }) => {
      const { inputStatus, fault } = input.dataset
      if (inputStatus === 'error' && !fault && (!input.value || isWhole(input))) status.clear(input)
    })
}

let patterns: typeof import('./pattern') | undefined

/**
 * Gives the field a mask of the pattern language: "9" a digit, "A" a letter, "?" begins the optional tail. Where the
 * mask can't be had, the field takes what is typed; the next binding tries again.
 */
function pattern(field: Input, mask?: string | ((value: string) => string)): void {
  // At once where it can be: what fills in an address writes the postal code right after its country.
  if (patterns) return patterns.setPattern(field[0]!, mask)
  usePart(
    () => import('./pattern'),
    (part) => {
      patterns = part
      part.setPattern(field[0]!, mask)
    },
  )
}

/** The keyboard that a phone shows, unless the field asks for another. */
function keyboard(field: Input, inputmode: string): void {
  if (!field.attr('inputmode')) field.attr({ inputmode })
}

/**
 * A card's expiry while it is typed: "5" becomes "05/20", which waits for the last two digits of the year. Who types the
 * whole year after that isn't left with a year long past.
 */
export function cardExpiry(typed: string, deleting = false): { value: string; wrong: boolean } {
  let value = typed
    .replace(deleting ? /^(?=[2-9])/ : /^(?=[2-9]|1\/)/, '0')
    .replace(/^(\d\d)(?=\d)/, '$1/')
    .replace(/(\/.*)\//, '$1')
    .replace(/^(\d\d\/20)20$/, '$1')
  const wrongMonth = /^\d\d/.test(value) && Number(value.slice(0, 2)) > 12
  if (!deleting && /^\d\d$/.test(value)) value += '/20'
  return { value, wrong: wrongMonth || (value.length === 7 && !fullExpiry.test(value)) }
}

function showExpiry(input: HTMLInputElement, wrong: boolean): void {
  status.clear(input)
  if (wrong) status.set(input, 'error', textOf('forms.errors.expiry'))
}

/** Shows the amount as the current language writes it. */
function showMoney(input: HTMLInputElement): void {
  const { dec, thsep } = moneySigns()
  if (!dec || !/\d/.test(input.value)) return
  rewrite(input, vimo.functions.financial.format_number(plainAmount(input.value, dec), 2, dec, thsep))
}

let following = false
/** Amounts on the page change their signs with the language. */
function followLanguage(): void {
  if (following) return
  following = true
  vimo.functions.language.onChange(() =>
    inside<HTMLInputElement>('body', '[mask="money"]').each((_, one) => showMoney(one)),
  )
}

const kinds: Record<string, (field: Input, place: Place) => void> = {
  int(field) {
    keyboard(field, 'numeric')
    digitsOnly(field)
  },
  money(field) {
    accept(field, /[^\d.,\s]/g)
    field.on('change.mask', ({ currentTarget }) => showMoney(currentTarget))
    if (field[0] !== document.activeElement) showMoney(field[0]!)
    followLanguage()
  },
  ccexp(field) {
    field.attr('maxlength', 7)
    keyboard(field, 'numeric')
    accept(field, /[^\d/]/g)
    whenTyped(field, (input, action) => {
      const { value, wrong } = cardExpiry(input.value, action?.startsWith('delete'))
      rewrite(input, value)
      showExpiry(input, wrong)
    })
    field.on('change.mask', ({ currentTarget: input }) => {
      rewrite(input, input.value.replace(/^(\d\d\/)(?!20$)(\d\d)$/, '$120$2'))
      showExpiry(input, Boolean(input.value) && !fullExpiry.test(input.value))
    })
  },
  email(field) {
    checkWhenLeft(field)
  },
  phone(field, { country: usual, desktop }) {
    const own = field.attr('data-country')
    const rules = vimo.datas.countries![own || usual]
    // In a country that the site doesn't list, numbers are written in their own way, and may be shorter.
    const isForeign = !rules
    // The number of an office may have been kept with an extension.
    const [, extension] = partsOf(String(field.val() ?? ''))
    field.attr({ minlength: isForeign ? null : 10, maxlength: isForeign || extension ? null : 15 })
    accept(field, /\D/g)
    const mask = `${rules?.phonemask || '1(999) 999-9999'}${extension ? ' x99999' : ''}`
    if (desktop) pattern(field, isForeign ? undefined : mask)
    checkWhenLeft(field, 'forms.errors.phone', (input) =>
      rewrite(input, vimo.i18n.phones.format(own || landOf(input.value), input.value)),
    )
  },
  phonext(field) {
    keyboard(field, 'tel')
    accept(field, /\D/g)
    pattern(field, '1(999) 999-9999? x99999')
  },
  creditcard(field, { desktop }) {
    keyboard(field, 'numeric')
    if (desktop) accept(field, /\D/g)
    // Browsers may fill in the number with its blanks.
    else digitsOnly(field.attr({ maxlength: 23 }), 'change.mask')
    withCards(({ numberPattern }) => desktop && pattern(field, numberPattern))
    checkWhenLeft(field, 'forms.errors.creditcard')
  },
  cvv(field) {
    field.attr({ minlength: 3, maxlength: 4 })
    keyboard(field, 'numeric')
    digitsOnly(field)
    checkWhenLeft(field, 'forms.errors.cvv')
  },
  postalcode: zipCode,
  zipcode: zipCode,
}

function zipCode(field: Input, { country, desktop }: Place): void {
  const own = field.attr('data-country') || country
  const { mask, minlength = 5, maxlength = 5 } = vimo.datas.countries![own]!.zipcode ?? {}
  const letters = mask?.includes('A') ?? true
  field.attr({ minlength, maxlength, inputmode: letters ? 'text' : 'numeric', autocapitalize: 'characters' })
  if (desktop) {
    accept(field, /[^a-z\d]/gi)
    pattern(field, mask)
  }
  field.on('blur.mask', ({ currentTarget: input }) => rewrite(input, input.value.toUpperCase().trim()))
}

const zipName = 'address.zipcode'

/** The postal code of an address goes by the country that is chosen there, whatever the customer's own is. */
function followCountry(zip: Input): void {
  const country = String(zip.closest('form, body').find('[name="address.country"]').val() ?? '')
  const rules = vimo.datas.countries?.[country]?.zipcode
  if (rules) zip.attr({ mask: rules.mask_name ?? '', 'data-country': country })
}

/**
 * Binds the masks and the upper-case fields of the fragment, as soon as the countries data set is here. Binding again
 * replaces what the field had before.
 */
export function bindMasks(fragment?: Target): void {
  const fields = inside<HTMLInputElement>(fragment, masked)
  const countries = (): typeof vimo.datas.countries => vimo.datas.countries
  if (fields.length)
    until(
      () => Object.keys(countries() ?? {}).length,
      { every: 100 },
      () => bind(fields, place(countries()!)),
    )
}

function bind(fields: Input, place: Place): void {
  fields.off('.mask').each((_, element) => {
    const field = $(element)
    if (field.attr('caps') === 'true')
      whenTyped(field.attr('autocapitalize', 'characters'), (input) => rewrite(input, input.value.toUpperCase()))
    if (element.name === zipName) followCountry(field)
    const kind = field.attr('mask') ?? ''
    try {
      if (Object.hasOwn(kinds, kind)) kinds[kind]!(field, place)
    } catch {
      // A field that can't be bound (its country is unknown, say) stays as it is; the others go on.
    }
  })
}
