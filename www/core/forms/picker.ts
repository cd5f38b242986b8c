import '../../styles/picker.scss'
import { createPopper, type Instance } from '@popperjs/core'
import type { Dayjs } from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat'
import { Calendar, type Options } from 'vanilla-calendar-pro'
import { $ } from '../dom'
import { textOf } from '../markup'
import { dateLocale, dayjs } from '../time/dates'
import { closeOnBack } from '../ui/back'
import { vimo } from '../vimo'
import { callAt } from './callAt'
import { dateInputs } from './datePickers'
import { fireChange } from './dom'

/** What is known of one date input. */
interface Picker {
  input: HTMLInputElement
  withTime: boolean
  format: string
  min?: Dayjs
  max?: Dayjs
  /** The date that the input shows, which its format may not tell whole. */
  picked?: { text: string; date: Dayjs }
}
// Dates are read in the format of their field.
dayjs.extend(customParseFormat)

const pickers = new WeakMap<HTMLInputElement, Picker>()

const day = 'YYYY-MM-DD'
const relative: Record<string, number> = { today: 0, now: 0, yesterday: -1, tomorrow: 1 }

/** The moment that a relative limit means; undefined for what names another picker. */
function moment(limit: string): Dayjs | undefined {
  const days = /^[+-]\d+$/.test(limit) ? Number(limit) : Object.hasOwn(relative, limit) ? relative[limit] : undefined
  return days === undefined ? undefined : dayjs().add(days, 'day')
}

function pickerOf(input: HTMLInputElement): Picker {
  const withTime = Boolean(input.closest('.datetimepicker'))
  const picker: Picker = pickers.get(input) ?? {
    input,
    withTime,
    format: input.dataset.format || (withTime ? `${day} HH:mm` : day),
  }
  pickers.set(input, picker)
  for (const [name, side] of [
    ['lowerthan', 'max'],
    ['greaterthan', 'min'],
  ] as const) {
    const limit = moment(input.dataset[name] ?? '')
    if (!limit) continue
    picker[side] = withTime ? limit.startOf('minute') : limit.startOf('day')
    input.dataset[name] = ''
  }
  return picker
}

function dateOf({ input, picked, format }: Picker): Dayjs | undefined {
  if (picked?.text === input.value) return picked.date
  const date = input.value ? dayjs(input.value, format) : undefined
  return date?.isValid() ? date : undefined
}

/** The pickers that a limit names: the page may lack them. */
function linked({ input }: Picker, name: 'lowerthan' | 'greaterthan'): Picker[] {
  try {
    const selector = input.dataset[name]
    return selector ? dateInputs($(selector)).get().map(pickerOf) : []
  } catch {
    return []
  }
}

/** Writes a date into the input, within its limits, and tells everybody who depends on it. */
function pick(picker: Picker, wanted: Dayjs): void {
  const { input, min, max, format } = picker
  const date = min && wanted.isBefore(min) ? min : max && wanted.isAfter(max) ? max : wanted
  const text = date.format(format)
  if (text === input.value) return
  input.value = text
  picker.picked = { text, date }
  for (const later of linked(picker, 'lowerthan')) limit(later, 'min', date)
  for (const earlier of linked(picker, 'greaterthan')) limit(earlier, 'max', date)
  fireChange(input)
  callAt(input.dataset.onchange, input)
}

/** Sets a limit; a date beyond it moves to it. */
function limit(picker: Picker, side: 'min' | 'max', date: Dayjs): void {
  picker[side] = date
  const shown = dateOf(picker)
  if (shown && (side === 'min' ? shown.isBefore(date) : shown.isAfter(date))) pick(picker, date)
}

const text = (name: string): string => vimo.functions.language.getLocale(`forms.calendar.${name}`)

function calendarOptions(picker: Picker, choose: (day: string) => void): Options {
  const { min, max } = picker
  const date = dateOf(picker)
  const shown = date ?? (min?.isAfter(dayjs()) ? min : max?.isBefore(dayjs()) ? max : dayjs())
  return {
    locale: vimo.cfg.language.replace('_', '-'),
    firstWeekday: 0,
    selectedTheme: 'light',
    dateMin: (min?.format(day) ?? '1900-01-01') as Options['dateMin'],
    dateMax: (max?.format(day) ?? '2199-12-31') as Options['dateMax'],
    selectedDates: date ? [date.format(day)] : [],
    selectedMonth: shown.month() as Options['selectedMonth'],
    selectedYear: shown.year(),
    enableDateToggle: false,
    labels: {
      application: text('title'),
      navigation: text('navigation'),
      arrowPrev: { month: text('previousMonth'), year: text('previousYears') },
      arrowNext: { month: text('nextMonth'), year: text('nextYears') },
      month: text('month'),
      months: text('months'),
      year: text('year'),
      years: text('years'),
      week: text('week'),
      dates: text('dates'),
    },
    onClickDate({ context }) {
      if (context.selectedDates[0]) choose(context.selectedDates[0])
    },
  }
}

let close = (): void => {}

/** Opens the calendar of a date input, under it; on a small screen the style sheet puts it at the bottom. */
export function openPicker(input: HTMLInputElement): void {
  close()
  // Some formats name the month.
  dayjs.locale(dateLocale(vimo.cfg.language))
  const picker = pickerOf(input)
  if (!input.value && input.dataset.greaterthan === undefined) pick(picker, dayjs())
  const popup = $<HTMLElement>(`<div class="datePopup" role="dialog"><div class="datePopupCalendar"></div></div>`).attr(
    'aria-label',
    text('title'),
  )
  const time = $<HTMLInputElement>('<input type="time" class="form-control" required>').attr('aria-label', text('time'))
  const withTime = (date: Dayjs): Dayjs => {
    const [hour = 0, minute = 0] = String(time.val() || '0:0')
      .split(':')
      .map(Number)
    return date.hour(hour).minute(minute)
  }
  const write = (date: Dayjs): void => {
    pick(picker, picker.withTime ? withTime(date) : date)
    time.val(dateOf(picker)?.format('HH:mm') ?? '')
  }
  if (picker.withTime) {
    time.val((dateOf(picker) ?? dayjs()).format('HH:mm')).on('change', () => {
      const date = dateOf(picker) ?? dayjs()
      // Where today is too early, the time waits for its day.
      if (input.value || !picker.min?.isAfter(withTime(date))) write(date)
    })
    const done = $(`<button type="button" class="btn btn-primary">${textOf('forms.calendar.done')}</button>`)
    done.on('click', () => {
      // Who is done without a choice agrees with what is shown: today, at that time.
      if (!input.value) write(dayjs())
      close()
    })
    popup.append($('<div class="datePopupTime"></div>').append(time, done))
  }
  // Inside a dialog, which keeps the focus to itself, the calendar belongs to the dialog.
  popup.appendTo($(input).closest('.modal').add(document.body).last())
  vimo.functions.language.parseLocales(popup)
  const calendar = new Calendar(
    popup.find('.datePopupCalendar')[0]!,
    calendarOptions(picker, (chosen) => {
      write(dayjs(chosen))
      if (!picker.withTime) close()
    }),
  )
  calendar.init()
  const popper = createPopper(input, popup[0]!, { placement: 'bottom-start', strategy: 'fixed' })
  close = closer(input, popup, calendar, popper)
  closeOnBack({ isOpen: () => popup[0]!.isConnected, close, isOfPage: true })
  ;(popup.find('[data-vc-date-selected] button, [data-vc-date-today] button')[0] ?? popup.find('button')[0])?.focus()
}

/** What closes the open calendar: Escape, turning to something beside it, or the choice itself. */
function closer(input: HTMLInputElement, popup: JQuery, calendar: Calendar, popper: Instance): () => void {
  const listening = new AbortController()
  const end = (): void => {
    close = () => {}
    listening.abort()
    popper.destroy()
    calendar.destroy()
    popup.remove()
  }
  const back = (): void => {
    end()
    input.focus()
  }
  const beside = ({ target }: Event): void => {
    if (!popup[0]!.contains(target as Node)) end()
  }
  const options = { capture: true, signal: listening.signal }
  document.addEventListener('pointerdown', beside, options)
  document.addEventListener('focusin', beside, options)
  document.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape') return
      event.stopPropagation()
      back()
    },
    options,
  )
  return back
}
