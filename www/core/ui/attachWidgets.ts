import { $ } from '../dom'
import { askOutside } from '../mobile/shell'
import { vimo } from '../vimo'

/**
 * Brings the widgets inside a freshly inserted fragment to life. The fragment's own elements are left alone. Menus that
 * open under the mouse (`data-hover="dropdown"`) need nothing here: the style sheet opens them.
 */
export function attachWidgets(fragment: JQuery): void {
  fragment.find<HTMLInputElement>('.form-control[placeholder]').each((_, field) => floatLabel(field))
  vimo.ui.uniform.init(fragment)
  vimo.ui.portlets.sortable(fragment)
  bindPhones(fragment)
  fragment.find<HTMLInputElement>('.colorPicker').each((_, field) => pickColour(field))
}

type Host = typeof globalThis & { _kiosk?: { keyboard?: { bind?: (place: JQuery) => void } } }

/** A kiosk has no keys: its host shows a keyboard on the screen for the forms that come into the page, or into a dialog. */
export function offerKeyboard(place: JQuery): void {
  const keyboard = (globalThis as Host)._kiosk?.keyboard
  // The host looks for forms within what it is given.
  const around = place.is('form') ? place.parent() : place
  if (keyboard?.bind && around.find('form').length) askOutside(() => keyboard.bind!(around))
}

/** Keeps a field's placeholder readable as a small label once the field is filled, where it has no label of its own. */
function floatLabel(field: HTMLInputElement): void {
  const group = field.closest('.form-group')
  if (group?.querySelector('.control-label') || field.nextElementSibling?.matches('.floatLabel')) return
  const label = $('<span class="floatLabel" aria-hidden="true"></span>').insertAfter(field)
  label.parent().addClass('withFloatLabel')
  // Read each time: the placeholder follows the language.
  const refresh = (): void => void label.text(field.placeholder)
  refresh()
  field.addEventListener('input', refresh)
  field.addEventListener('focus', refresh)
}

/** Shows marked numbers and, where the build offers a service that places calls, calls them on a click. */
function bindPhones(fragment: JQuery): void {
  const call = vimo.system.asterisk?.call
  if (!call) return
  fragment.find('[vimo-phone]').each((_, element) => {
    const number = element.getAttribute('vimo-phone') ?? ''
    $(element).empty().append('<i class="fa fa-phone" aria-hidden="true"></i> ', document.createTextNode(number))
    if (!element.hasAttribute('vimo-phone-noclick'))
      $(element)
        .off('click.phone')
        .on('click.phone', () => call(number))
  })
}

/** The browser's own colour picker, which knows no colours of three digits. */
function pickColour(field: HTMLInputElement): void {
  const colour = field.value.replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3')
  field.type = 'color'
  field.value = colour
}

declare module '../vimo' {
  interface SystemGroup {
    asterisk?: { call?: (number: string) => void }
  }
}
