import type { CountryRecord } from '../datasets'
import { $ } from '../dom'
import { vimo } from '../vimo'
import { until } from '../wait'
import { type Fragment, inside } from './dom'
import { moneySigns, plainAmount } from './masks'
import { status } from './status'

type Input = JQuery<HTMLInputElement>
interface Place {
  /** The country of fields that don't name their own. */
  country: string
  phonemask: string
  desktop: boolean
}

/** The customer's country, else the last active one of the data set. */
function place(countries: Record<string, CountryRecord>): Place {
  const active = Object.keys(countries).filter((code) => Number(countries[code]?.actif) === 1)
  const country = vimo.datas.user?.country || active.at(-1) || 'CA'
  return {
    country,
    phonemask: countries[country]?.phonemask || '1(999) 999-9999',
    desktop: !vimo.cfg.mobile && !navigator.userAgent.includes('Mobile'),
  }
}

/** Keeps every other character out, whether it is typed, pasted or dropped. */
function accept(field: Input, unwanted: RegExp): void {
  field.on('beforeinput.mask', (event) => {
    const { data, dataTransfer } = event.originalEvent as InputEvent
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
}

/** Writes a value without moving the caret, when it differs. */
function rewrite(input: HTMLInputElement, value: string): void {
  if (input.value === value) return
  const caret = input.value.length === value.length ? input.selectionStart : null
  input.value = value
  if (caret !== null) input.setSelectionRange(caret, caret)
}

/** Gives the field a mask of the pattern language: "9" a digit, "A" a letter, "?" begins the optional tail. */
function pattern(field: Input, mask?: string): void {
  const element = field[0]!
  import('./pattern').then(
    ({ setPattern }) => setPattern(element, mask),
    // Without the mask the field takes what is typed; the next binding tries again.
    () => {},
  )
}

/**
 * A card's expiry while it is typed: "5" becomes "05/20", which waits for the last two digits of the year. Who types the
 * whole year after that isn't left with a year long past.
 */
export function cardExpiry(typed: string, deleting = false): { value: string; wrong: boolean } {
  let value = /^[2-9]/.test(typed) ? `0${typed}` : typed
  value = value
    .replace(/^(\d\d)(?=\d)/, '$1/')
    .replace(/(\/.*)\//, '$1')
    .replace(/^(\d\d\/20)20$/, '$1')
  const wrongMonth = /^\d\d/.test(value) && Number(value.slice(0, 2)) > 12
  if (!deleting && /^\d\d$/.test(value)) value += '/20'
  return { value, wrong: wrongMonth || (value.length === 7 && !/^\d\d\/\d{4}$/.test(value)) }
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
    accept(field, /\D/g)
  },
  money(field) {
    accept(field, /[^\d.,\s]/g)
    field.on('change.mask', ({ currentTarget }) => showMoney(currentTarget))
    if (field[0] !== document.activeElement) showMoney(field[0]!)
    followLanguage()
  },
  ccexp(field) {
    field.attr('maxlength', 7)
    accept(field, /[^\d/]/g)
    field
      .on('input.mask', (event) => {
        const input = event.currentTarget
        const action = (event.originalEvent as InputEvent | undefined)?.inputType
        const { value, wrong } = cardExpiry(input.value, action?.startsWith('delete'))
        rewrite(input, value)
        status.clear(input)
        if (wrong) status.set(input, 'error')
      })
      .on('change.mask', ({ currentTarget: input }) => {
        rewrite(input, input.value.replace(/^(\d\d\/)(?!20$)(\d\d)$/, '$120$2'))
      })
  },
  email(field) {
    field.on('blur.mask', ({ currentTarget }) => void (currentTarget.value && status.check(currentTarget)))
  },
  phone(field, { country, phonemask, desktop }) {
    field.attr({ minlength: 10, maxlength: 15 })
    accept(field, /\D/g)
    if (desktop) pattern(field, phonemask)
    field.on('blur.mask', ({ currentTarget: input }) => {
      if (input.value && status.check(input)) rewrite(input, vimo.i18n.phones.format(country, input.value))
    })
  },
  phonext(field) {
    accept(field, /\D/g)
    pattern(field, '1(999) 999-9999? x99999')
  },
  creditcard(field, { desktop }) {
    accept(field, /\D/g)
    if (desktop) pattern(field, '9999-9999-9999-9999')
    else field.attr({ inputmode: 'numeric', minlength: 16, maxlength: 16 })
  },
  postalcode: zipCode,
  zipcode: zipCode,
}

function zipCode(field: Input, { country, desktop }: Place): void {
  const own = field.attr('data-country') || country
  const { mask, minlength = 5, maxlength = 5 } = vimo.datas.countries![own]!.zipcode ?? {}
  const letters = mask?.includes('A') ?? true
  field.attr({ minlength, maxlength, inputmode: letters ? 'text' : 'numeric', autocapitalize: 'characters' })
  if (desktop) accept(field, /[^a-z\d]/gi)
  pattern(field, desktop ? mask : undefined)
  field.on('blur.mask', ({ currentTarget: input }) => rewrite(input, input.value.toUpperCase().trim()))
}

/**
 * Binds the masks and the upper-case fields of the fragment, as soon as the countries data set is here. Binding again
 * replaces what the field had before.
 */
export function bindMasks(fragment?: Fragment): void {
  const fields = inside<HTMLInputElement>(fragment, '[mask], input[caps="true"]')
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
      field.on('input.mask', ({ currentTarget }) => rewrite(currentTarget, currentTarget.value.toUpperCase()))
    const kind = field.attr('mask') ?? ''
    try {
      if (Object.hasOwn(kinds, kind)) kinds[kind]!(field, place)
    } catch {
      // A field that can't be bound (its country is unknown, say) stays as it is; the others go on.
    }
  })
}
