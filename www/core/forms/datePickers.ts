import { $, type Target } from '../dom'
import { openPart } from '../parts'
import { inside } from './dom'

const wrappers = '.datepicker, .datetimepicker'

/** The date inputs of a picker's wrapper, or the input itself. */
export const dateInputs = (element: JQuery): JQuery<HTMLInputElement> =>
  element.find('input[type="text"]').add(element.filter('input')) as JQuery<HTMLInputElement>

function open(input: HTMLInputElement | undefined): void {
  if (!input || input.disabled) return
  void openPart(
    () => import('./picker'),
    ({ openPicker }) => openPicker(input),
  )
}

/** Date inputs open their picker on a click, or on the keys that open a list. The picker loads when it is first needed. */
export function datePickers(fragment?: Target): void {
  inside<HTMLInputElement>(fragment, 'input[type="text"]')
    .filter((_, input) => Boolean(input.closest(wrappers)))
    .attr('aria-haspopup', 'dialog')
    .each((_, input) => {
      $(input)
        .off('.picker')
        .on('keydown.picker', (event) => {
          if (![' ', 'ArrowDown'].includes(event.key)) return
          event.preventDefault()
          open(input)
        })
        .closest(wrappers)
        .off('.picker')
        .on('click.picker', ({ currentTarget }) => open(dateInputs($(currentTarget))[0]))
    })
}
