import { $ } from '../../core/dom'
import { vimo } from '../../core/vimo'
import type { HoursVerdict } from './fcts'

/** The icon beside the branch's name: an information mark, or a warning when something is wrong. */
export function setToggleIcon(ok: boolean): void {
  $('.branchInfosToggle .statusIcon').toggleClass('fa-info', ok).toggleClass('fa-warning', !ok)
  $('.toggleCats .branchMobileWarning').toggle(!ok)
  $('.toggleCategories').toggleClass('alert-danger', !ok)
}

/** Shows that the cart's branch can't be ordered from. */
export function markFailure(): void {
  setToggleIcon(false)
  $('.selectedBranch').removeClass('panel-default').addClass('panel-danger text-danger')
}

/** Shows that the branch has lost its point of sale. */
export function markHealthFailure(): void {
  $('.branchStatus, .branchStatus .statusOffline, .branchStatus .branchOfflineMsg_health').show()
  $('#systemMessages .branchHealthFail').show()
  markFailure()
}

/** Takes every mark but those of the hours off again. */
export function clearMarks(): void {
  setToggleIcon(true)
  $('.branchStatus, .branchStatus .statusOffline, .branchStatus .branchOfflineMsg').hide()
  $('#systemMessages').find('.branchOffline, .branchHealthFail').hide()
  $('.selectedBranch').removeClass('panel-danger text-danger').addClass('panel-default')
}

/** Shows whether the cart's branch takes an order for its due time, and how long it needs. */
export function markHours({ isInHours, lead }: HoursVerdict, mode: string | null | undefined): void {
  // A site without hours never says how long an order takes.
  if (lead !== undefined || !isInHours)
    $('.currentLeadTime')
      .toggle(!!lead)
      .find('b')
      .text(lead ?? '')
  $('.branchOffHours, .offHoursWarning').toggle(!isInHours)
  if (isInHours || !mode) return
  const name = $('.closedBranchModeStatus').attr('vimo-lang', `system.fields.mode.${mode}`)
  // With nothing to render, the whole page would be rendered anew.
  if (name.length) vimo.functions.language.parseLocales(name)
}
