import { changed } from '../../core/changed'
import { $ } from '../../core/dom'
import { clocks, timeAt } from '../../core/time/clocks'
import { toggle } from '../../core/ui/visible'
import { vimo } from '../../core/vimo'
import type { BranchRulesHost, BranchStatus, HoursVerdict } from './fcts'

/** The icon beside the branch's name: an information mark, or a warning when something is wrong. */
export function setToggleIcon(ok: boolean): void {
  $('.branchInfosToggle .statusIcon').toggleClass('fa-info', ok).toggleClass('fa-warning', !ok)
  $('.toggleCats .branchMobileWarning').toggle(!ok)
  $('.toggleCategories').toggleClass('alert-danger', !ok)
}

/** Shows that the cart's branch can't be ordered from. */
function markFailure(): void {
  setToggleIcon(false)
  $('.selectedBranch').removeClass('panel-default').addClass('panel-danger text-danger')
}

/** Says why the branch takes no orders, before somebody fills his cart there. */
function markOffline(reason: 'health' | 'offline'): void {
  $(`.branchStatus, .branchStatus .statusOffline, .branchStatus .branchOfflineMsg_${reason}`).show()
  if (reason === 'health') $('#systemMessages .branchHealthFail').show()
  markFailure()
}

/** Takes every mark but those of the hours off again. */
function clearMarks(): void {
  setToggleIcon(true)
  $('.branchStatus, .branchStatus .statusOffline, .branchStatus .branchOfflineMsg').hide()
  $('#systemMessages').find('.branchOffline, .branchHealthFail').hide()
  $('.selectedBranch').removeClass('panel-danger text-danger').addClass('panel-default')
}

/** Shows whether the cart's branch takes an order for its due time, and how long it needs. */
function markHours({ isInHours: isOpen, lead, decision }: HoursVerdict, mode: string | null | undefined): void {
  // Before there is a mode, there are no hours that could be over.
  const isInHours = isOpen || !mode
  // A site without hours never says how long an order takes.
  if (lead !== undefined || !isInHours)
    toggle($('.currentLeadTime'), !!lead)
      .find('b')
      .text(lead ?? '')
  toggle($('.branchOffHours, .offHoursWarning'), !isInHours)
  const opens = isInHours && decision && decision.due < decision.start && decision.start
  toggle($('.opensLater'), !!opens)
    .find('b')
    .text(opens ? vimo.functions.time.ConvertMinutesInTime(opens) : '')
  if (isInHours) return
  const name = $('.closedBranchModeStatus').attr('vimo-lang', `system.fields.mode.${mode}`)
  // With nothing to render, the whole page would be rendered anew.
  if (name.length) vimo.functions.language.parseLocales(name)
}

let clockTimer: ReturnType<typeof setTimeout> | undefined

/** Looks at the chosen branch again every minute; the order buttons are judged anew once the clock alone has changed an answer. */
function followClock(last: BranchStatus): void {
  clearTimeout(clockTimer)
  clockTimer = setTimeout(
    () => {
      const status = vimo.modules.branchs._fcts.checkStatus._init({ isCartBranch: false })
      if (JSON.stringify(status) === JSON.stringify(last)) followClock(last)
      else changed()
    },
    60_000 - (Date.now() % 60_000),
  )
}

/** What the branch rules get from the page. */
export const page: BranchRulesHost = {
  get datas() {
    return vimo.datas
  },
  now(branch) {
    const now = clocks.judging()
    return { now, clock: timeAt(branch, now) }
  },
  log: (entry) => vimo.log('D', entry),
  marks: {
    clear: clearMarks,
    failure: markFailure,
    offline: markOffline,
    hours: markHours,
    judged: followClock,
  },
}
