import { $ } from '../../../../core/dom'
import { focusContent } from '../../../../core/page/place'
import { toggle } from '../../../../core/ui/visible'
import { afterFrame } from '../../../../core/wait'

const mark = 'data-locked'

/** The button that was pressed last. While it is blocked, the page has the focus. */
let pressed: Element | null = null

/** While an order or its payment is on its way, nothing in its form changes. */
export function lock(form: JQuery): void {
  pressed = document.activeElement
  const buttons = form.find('.submitBtn').attr('data-process', 'init')
  form.find(':input').not(':disabled').attr(mark, '').prop('disabled', true)
  label(buttons, true)
  afterFrame(focusContent)
}

/** Whatever was typed is still there, and can be sent. A button that was blocked before is the order gate's business again. */
export function unlock(): void {
  $(`[${mark}]`).removeAttr(mark).prop('disabled', false)
  label($('.submitBtn[data-process="init"]').removeAttr('data-process'), false)
  if (document.activeElement?.matches('body, main')) (pressed as HTMLElement | null)?.focus({ preventScroll: true })
}

/** A button says that what it stands for is under way. */
export function label(buttons: JQuery, isSending: boolean): void {
  toggle(buttons.find('.normalState'), !isSending)
  toggle(buttons.find('.submittingState'), isSending)
}
