import { $ } from '../dom'
import { join } from '../late'
import { render, template } from '../templates'
import { vimo } from '../vimo'

/** Warns below a password field while caps lock is on. */
function capslock(field: Element | JQuery): void {
  $(field as JQuery)
    .off('.capslock')
    .on('keydown.capslock keyup.capslock mousedown.capslock', (event) => {
      const isOn = (event.originalEvent as KeyboardEvent | undefined)?.getModifierState?.('CapsLock') ?? false
      const group = $(event.currentTarget).closest('.form-group')
      if (isOn === group.find('.poppy').length > 0) return
      $('.poppy').remove()
      if (!isOn) return
      group.append(render('poppy', () => template.system.poppy()))
      vimo.functions.language.parseLocales(group.find('.poppy').show())
    })
    .on('blur.capslock', () => $('.poppy').remove())
}

join(vimo.functions, { capslock })

declare module '../vimo' {
  interface Functions {
    capslock: typeof capslock
  }
}
