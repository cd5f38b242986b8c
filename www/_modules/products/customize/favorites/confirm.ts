import { $ } from '../../../../core/dom'
import { icon, textOf } from '../../../../core/markup'
import { vimo } from '../../../../core/vimo'

const question = /* html */ `
<div class="favoriteConfirm">
  <div class="alert alert-warning">${icon('warning')} ${textOf('system.confirm.undone.no')}</div>
  <div class="btn-group">
    <button type="button" class="btn btn-primary" data-apply="confirmation" vimo-lang="system.yes"></button>
    <button type="button" class="btn btn-default" data-dismiss="confirmation" vimo-lang="system.no"></button>
  </div>
</div>`

/** Asks beside the button before it does what can't be undone. */
export function confirmRemoval(button: HTMLElement, act: () => void): void {
  const place = $(button).popover({
    html: true,
    placement: 'left',
    title: () => vimo.functions.language.getLocale('system.confirm.supprimer'),
    content() {
      const content = $(question.trim())
      vimo.functions.language.parseLocales(content)
      content.on('click', 'button', (event) => {
        event.preventDefault()
        event.stopPropagation()
        $(button).popover('hide')
        if (event.currentTarget.dataset.apply) act()
      })
      return content[0]!
    },
  })
  // The question stands at the end of the page: the keyboard would pass all the rest on its way there.
  place.on('shown.bs.popover', () => $('.favoriteConfirm [data-dismiss]').trigger('focus'))
  place.on('hide.bs.popover', () => {
    if (document.activeElement?.closest('.popover')) button.focus()
  })
}
