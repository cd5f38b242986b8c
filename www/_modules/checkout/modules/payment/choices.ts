import { $ } from '../../../../core/dom'
import { escapeMarkup, icon } from '../../../../core/markup'

/** What each way to pay is known by. */
const symbols: Record<string, string> = {
  balance: 'money',
  card: 'credit-card',
  cash: 'money',
  giftcard: 'gift',
  loyalty: 'star',
  new: 'plus',
  paypal: 'paypal',
  stored: 'credit-card',
  stripe: 'credit-card',
}

/**
 * Shows the entries of a select as rows, so that all ways to pay are in sight and a tap away. The select stays what is
 * read and sent; the rows follow it.
 */
export function showAsRows(select: JQuery<HTMLSelectElement>): void {
  const field = select.get(0)
  if (!field || select.closest('[hidden]').length) return
  const rows = $('<div class="payChoices" role="group"></div>').attr('aria-labelledby', 'paymentMethodLabel')
  select.siblings('.payChoices').remove()
  select.addClass('asRows').attr({ tabindex: -1, 'aria-hidden': 'true' }).after(rows)
  const draw = (): void => {
    const focused = rows.find(':focus').val()
    const entries = [...field.options].filter(({ value }) => value)
    rows.html(
      entries
        .map((entry) => {
          const { disabled, selected, value, text } = entry
          const symbol = icon(symbols[entry.dataset.type ?? value] ?? 'credit-card')
          return `<button type="button" class="btn payChoice" value="${escapeMarkup(value)}" aria-pressed="${selected}"${disabled ? ' disabled' : ''}>${symbol} <span>${escapeMarkup(text)}</span></button>`
        })
        .join(''),
    )
    if (focused)
      rows
        .find<HTMLElement>(`[value="${$.escapeSelector(String(focused))}"]`)
        .get(0)
        ?.focus()
  }
  rows.on('click', '.payChoice', ({ currentTarget }) => {
    if (select.val() !== currentTarget.value) select.val(currentTarget.value).trigger('change')
  })
  select.off('.rows').on('change.rows', draw)
  // Cards come and go, and the texts follow the language.
  new MutationObserver(draw).observe(field, { childList: true, subtree: true, characterData: true })
  draw()
}
