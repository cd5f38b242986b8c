// Inclusions that are chosen by buttons. The hidden list beside them holds the choice.

/** Makes a button the only active one among its own, with a check mark. */
export function activate(button: JQuery, others: JQuery): void {
  others.removeClass('active').attr('aria-pressed', 'false').find('i').removeClass('fa-check')
  button.addClass('active').attr('aria-pressed', 'true').find('i').addClass('fa-check')
}

/** The buttons of a group. What is chosen there may have groups of its own inside it. */
const buttonsIn = (group: JQuery): JQuery =>
  group.find('a[data-value], button[value]').filter((_, one) => one.closest('.InclusionGroupItems') === group[0])

const productOf = (button: HTMLElement): string | null =>
  button.getAttribute('data-value') ?? button.getAttribute('value')

/** Marks the button of what the list of a group holds. */
export function markInclusion(group: JQuery): void {
  const buttons = buttonsIn(group)
  const value = group.find<HTMLSelectElement>('.inclusionSelection')[0]?.value
  activate(
    buttons.filter((_, one) => productOf(one) === value),
    buttons,
  )
}

/** Chooses an inclusion by its button. */
export function pressInclusion(button: JQuery): void {
  const group = button.closest('.InclusionGroupItems')
  const value = productOf(button[0]!)
  const select = group.find('.inclusionSelection').first()
  if (value) select.val(value)
  markInclusion(group)
  if (value) select.trigger('change')
}

/**
 * With buttons there is always a choice: the first that can be had, until the customer makes another. What belongs to an
 * extra is left to him.
 */
export function keepInclusion(group: JQuery): void {
  const buttons = buttonsIn(group)
  if (!buttons.length) return
  const { value } = group.find<HTMLSelectElement>('.inclusionSelection')[0] ?? {}
  const open = buttons.not('.disabled[data-rendered="true"]')
  const isHeld = open.is((_, one) => productOf(one) === value)
  if (isHeld || !open.length || group.closest('.extraInclusionsArea').length) markInclusion(group)
  else pressInclusion(open.first())
}
