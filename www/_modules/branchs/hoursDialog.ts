/*
 * Builds the modal that lists the opening hours of a branch for one ordering mode, followed by the
 * dates that have their own windows. Opening it runs `hoursOf`, which takes branch and mode from
 * the call or else from the cart, and looks up the mode's settings. `weekView` then turns the days
 * into ready texts and flags, so the templates only print and decide nothing. All that is marked
 * as today rests on a single reading of the judging clock, in the branch's own time.
 */
import { dialog } from '../../core/page/dialog'
import { type DayHours, dateOf, isAllDay, spanOf, specialOf, type TimeSpan } from '../../core/rules/hours'
import { addTemplates, render, template } from '../../core/templates'
import { clocks, timeAt } from '../../core/time/clocks'
import type { ZoneTime } from '../../core/time/timeZones'
import { vimo } from '../../core/vimo'
import { modeOf } from './fcts'
import { announcedRows, timeOfDay } from './hours'

/**
 * Both tables share this cell, so weekday rows and special rows must each carry `open` and
 * `allDay`. An empty `open` list prints the closed label. Inside the list, `allDay` comes from the
 * row around it, since a range has only `start` and `end`.
 */
const hours = /* html */ `
<td>
  {{#open}}<div>{{#allDay}}<span vimo-lang="branchs.hours.labels.allday"></span>{{/allDay}}{{^allDay}}{{start}} – {{end}}{{/allDay}}</div>{{/open}}
  {{^open}}<span class="text-muted" vimo-lang="branchs.hours.labels.closed"></span>{{/open}}
</td>`

/** The dialog of a branch's hours in one mode. */
const openHours = (): string =>
  vimo.layout.modal({
    id: 'openHours',
    title:
      '<span vimo-lang="checkout.businessHours"></span>{{#mode}} – <span vimo-lang="system.fields.mode.{{mode}}"></span>{{/mode}}',
    closeBtn: { label: '<span vimo-lang="system.close"></span>' },
    body: /* html */ `
<table class="table businessHours">
  <tbody>
    {{#openHours}}
    <tr{{#today}} class="todays_hours"{{/today}}>
      <th scope="row"><span vimo-lang="promos.info.availability.days.{{day}}"></span>{{#special}} *{{/special}}</th>${hours}
    </tr>
    {{/openHours}}
  </tbody>
</table>
{{^openHours.length}}<p vimo-lang="branchs.hours.labels.closed"></p>{{/openHours.length}}
{{#specialHours.length}}
<h4 vimo-lang="branchs.hours.special.title"></h4>
<table class="table businessHours">
  <tbody>
    {{#specialHours}}
    <tr{{#today}} class="todays_hours"{{/today}}><th scope="row">{{date}}</th>${hours}</tr>
    {{/specialHours}}
  </tbody>
</table>
{{/specialHours.length}}`,
  })

addTemplates('cart', { main: { openHours } })

declare module '../../core/templates' {
  interface CartMainTemplates {
    openHours: typeof openHours
  }
}

/** Shows the week of a branch in a mode, and the dates that have hours of their own. */
export const showHours = dialog({ markup: hoursOf })

function hoursOf(vars: { branch?: string | null; mode?: string | null } = {}): string {
  const { branchs, cart } = vimo.datas
  const mode = vars.mode ?? cart.mode
  const branch = branchs[vars.branch ?? cart.branch ?? '']
  const settings = modeOf(branch, mode)
  if (settings && !settings.hours) {
    vimo.log('W', `Mode has no hours; set to empty array; ${JSON.stringify(settings)} ${JSON.stringify(branch)}`)
    settings.hours = []
  }
  // A weekday without hours may come as null.
  const now = timeAt(branch, clocks.judging())
  // A null day becomes an empty entry and isn't filtered out, because the position in the list is
  // the weekday: dropping Monday would show Tuesday's hours under Monday. Without settings the
  // list is empty, and the dialog shows the closed text in place of rows.
  const view = {
    mode,
    ...weekView(
      now,
      (settings?.hours ?? []).map((day) => day ?? {}),
    ),
  }
  return render('openHours', () => template.cart.main.openHours(), view)
}

interface TimeRange {
  start: string
  end: string
}
interface DayView {
  /**
   * Position in the mode's hours, 0 for Sunday; it also completes the locale path of the day's
   * name.
   */
  day: number
  allDay: boolean
  open: TimeRange[]
  today: boolean
  /** Windows of the schedule that today's date has of its own. */
  special: number
}
interface SpecialView {
  date: string
  today: boolean
  allDay: boolean
  open: TimeRange[]
}

const rangeText = ({ start, end }: TimeSpan): TimeRange => ({ start: timeOfDay(start), end: timeOfDay(end) })

function weekView(now: ZoneTime, hours: DayHours[]): { openHours: DayView[]; specialHours: SpecialView[] } {
  const date = dateOf(now)
  return {
    openHours: hours.map((entry, day) => {
      // A day whose status isn't "open" gets no spans, whatever rows it has, and so reads as
      // closed. If one of three spans covers the whole day, `allDay` holds for the row and the
      // list is cut to one entry.
      const spans = entry.status === 'open' ? announcedRows(entry).map(spanOf) : []
      const allDay = spans.some(isAllDay)
      return {
        day,
        allDay,
        // One entry is enough to say "all day" once.
        open: spans.slice(0, allDay ? 1 : undefined).map(rangeText),
        today: day === now.weekday,
        special: specialOf(entry, date)?.length ?? 0,
      }
    }),
    specialHours: hours
      .flatMap((entry) => Object.keys(entry.special ?? {}).map((day) => [day, specialOf(entry, day) ?? []] as const))
      .sort(([one], [other]) => one.localeCompare(other))
      .flatMap(([day, windows]) =>
        windows.map((window) => {
          // Each window makes a row of its own, so a date with two windows is listed twice. A
          // window that isn't open keeps its row with an empty list, which prints as closed.
          const span = spanOf(window)
          const open = window.status === 'open' ? [rangeText(span)] : []
          return { date: day, today: day === date, allDay: isAllDay(span), open }
        }),
      ),
  }
}
