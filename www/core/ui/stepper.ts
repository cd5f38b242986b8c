import { $ } from '../dom'
import { classes } from '../markup'

/** A number with buttons for the thumb; the keyboard has its arrows. Its screen lets `step` follow the buttons. A hidden one opens later. */
export const stepper = (attributes: string, cls = '', type: 'number' | 'hidden' = 'number'): string =>
  [
    '<span class="stepper">',
    '<button type="button" class="btn" data-step="-1" tabindex="-1" aria-hidden="true">−</button>',
    `<input type="${type}" inputmode="numeric" class="${classes('form-control', cls)}" ${attributes}>`,
    '<button type="button" class="btn" data-step="1" tabindex="-1" aria-hidden="true">+</button>',
    '</span>',
  ].join('')

/** A press on one of the buttons of a stepper: its field changes as if by the keyboard. */
export function step(button: HTMLElement): void {
  const field = button.parentElement?.querySelector('input')
  if (!field) return
  if (Number(button.dataset.step) > 0) field.stepUp()
  else field.stepDown()
  $(field).trigger('change')
}
