/*
 * Supplies what a list of branches needs for its rows: a short text of today's hours, the state of
 * each branch, and the buttons that choose one. The functions are joined to the shared `branchs`
 * module on loading, which is why `./branchs` is imported for its effect, and other code reaches
 * them there. The hours text comes from the schedule, while the painted state comes from
 * `checkStatus`.
 */
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { icon, textOf } from '../../core/markup'
import type { BranchRecord } from '../../core/records'
import {
  counts,
  type DayHours,
  dateOf,
  type HoursWindow,
  isAllDay,
  rowsOf,
  spanOf,
  specialOf,
  type TimeSpan,
} from '../../core/rules/hours'
import { clocks, timeAt } from '../../core/time/clocks'
import { vimo } from '../../core/vimo'
import './branchs'
import { modeOf } from './fcts'
import { windowsToShow } from './hours'

/**
 * Either `label` or `lang` is filled, not both: a finished text leaves the path empty, and an
 * empty text needs the path.
 */
export interface HoursLabel {
  cls: 'success' | 'danger'
  /** Locale path, when there is no label. */
  lang: string
  label: string
  status: boolean
}

/** The rows of a weekday that count. */
const weeklyRows = (day: DayHours): HoursWindow[] => rowsOf(day).filter(counts)

/** The short hours of a row in a list of branches. */
function branchOpenHours({ b, mode }: { b: BranchRecord; mode?: string | null }): HoursLabel {
  const status = vimo.modules.branchs.functions.branchIsOpen({ b, mode })
  // Starts as the answer for a closed branch and is returned as it stands if the mode has no entry
  // for today's weekday.
  const label: HoursLabel = { cls: 'danger', lang: 'branchs.hours.labels.closed', label: '', status }
  const today = timeAt(b, clocks.showing())
  const day = modeOf(b, mode ?? vimo.datas.cart.mode)?.hours?.[today.weekday]
  if (!day) return label
  const special = specialOf(day, dateOf(today))
  const windows = windowsToShow(weeklyRows(day), special)
  const first = (special ?? day.rows)?.[0]
  // Windows of the date itself take the place of the weekly rows. "All day" is said only if the
  // day's first window is also the first one to show, compared as the same object; otherwise the
  // windows are listed one per line.
  if (first && first === windows[0] && isAllDay(spanOf(first))) label.label = textOf('branchs.hours.labels.allday')
  else label.label = windows.map((window) => timeRange(spanOf(window))).join('<br>')
  // A branch that has been open since yesterday evening may have no hours of today to show.
  label.lang = label.label ? '' : status ? 'cart.selectedBranch.hours.current.open' : 'branchs.hours.labels.unavailable'
  // The colour follows the status and not the text. A branch open since last night with no windows
  // today has an empty label, the path for "open" and the class "success".
  if (status) label.cls = 'success'
  return label
}

function timeRange({ start, end }: TimeSpan): string {
  const { ConvertMinutesInTime } = vimo.functions.time
  return `${ConvertMinutesInTime(start)} / ${ConvertMinutesInTime(end)}`
}

export const rowHours = join(vimo.modules.branchs.functions, { branchOpenHours })

/** Paints the row of a branch in a list of branches. */
function updateSelectionItem(id: string): void {
  const row = $('.branchSelectionItem').filter((_, item) => item.dataset.id === id)
  // Without a row for this branch in the page, the status isn't worked out at all.
  const status = row.length > 0 && branchs._fcts.checkStatus._init({ branch: id })
  if (!status) return
  // The first failing check wins: a branch that is both offline and outside its hours is shown as
  // offline.
  const [state, text] = !status.isEnabled
    ? ['danger', 'disabled']
    : !status.isOn
      ? ['danger', 'offline']
      : !status.isInHours
        ? ['warning', 'offHours']
        : ['', '']
  row.attr('data-health', vimo.datas.branchs[id]!.health ?? '')
  const message = row.find('.ChooseBranchRowStatusMessage').toggleClass('hidden', !text)
  if (text) vimo.layout.outContent(message, `${icon('warning')} ${textOf(`branchs.status.${text}`)}`)
  else message.empty().removeAttr('data-loaded')
  row
    .find('.ChooseBranchRow')
    .removeClass('well alert alert-danger alert-success alert-warning')
    .addClass(state ? `alert alert-${state}` : 'well')
}

/** Binds every button that chooses a branch. */
function bindSelectBind(): void {
  // Taking off the namespaced handler first lets this run again after a list is redrawn: one click
  // still selects once, and other click handlers on the buttons stay.
  $('.branchSelect')
    .off('click.branchSelect')
    .on('click.branchSelect', ({ currentTarget }) => {
      // The data is read from the button itself, as the click may have landed on an element inside
      // it.
      const { branchid, zoneid } = currentTarget.dataset
      if (branchid) branchs.branchSelect(branchid, zoneid)
      $('.modal.show').modal('hide')
    })
}

const branchs: typeof vimo.modules.branchs = join(vimo.modules.branchs, { updateSelectionItem, bindSelectBind })

declare module '../../core/vimo' {
  interface BranchHours {
    branchOpenHours: typeof branchOpenHours
  }
  /** What lists of branches need. */
  interface BranchRows {
    updateSelectionItem: typeof updateSelectionItem
    bindSelectBind: typeof bindSelectBind
  }
}
