import { $, type Target } from '../dom'
import { vimo } from '../vimo'
import { callAt } from './callAt'
import { datePickers } from './datePickers'
import { fireChange, freshId, holds, inside } from './dom'

const ticked = 'fa-check-square-o'
const empty = 'fa-square-o'

function showTick(icon: JQuery, on: boolean): void {
  icon.toggleClass(ticked, on).toggleClass(empty, !on).attr('aria-checked', String(on))
}

const valuesIn = (box: JQuery): JQuery<HTMLInputElement> => box.find<HTMLInputElement>('input[type="hidden"]')

function toggleCheckbox(icon: JQuery): void {
  if (icon.hasClass('disabled')) return
  const on = !icon.hasClass(ticked)
  showTick(icon, on)
  const group = icon.closest('.form-group-type-checkbox')
  const cell = icon.closest('td, th')
  const box = group.length ? group : cell.length ? cell : icon.closest('.input-group')
  valuesIn(box).each((_, input) => {
    input.value = on ? '1' : '0'
    fireChange(input)
  })
  if (icon.closest('th').length)
    $<HTMLInputElement>('input[type="hidden"][data-check-extra]')
      .filter((_, input) => input.value === '0')
      .each((_, input) => void $(input).closest('td, th').find('.checkbox.fa').first().trigger('click'))
}

/** Icon checkboxes: an icon, and the hidden input that holds "1" or "0". */
function checkboxes(fragment?: Target): void {
  inside(fragment, '.checkbox.fa')
    .off('.checkbox')
    .on('click.checkbox', ({ currentTarget }) => toggleCheckbox($(currentTarget)))
    .on('keydown.checkbox', (event) => {
      if (event.key !== ' ') return
      event.preventDefault()
      toggleCheckbox($(event.currentTarget))
    })
    .attr({ role: 'checkbox', tabindex: 0 })
    .each((_, element) => {
      const icon = $(element)
      const values = valuesIn(icon.closest('.form-group-type-checkbox, .availability_table td, .availability_table th'))
      const show = (): void => showTick(icon, values.length ? values.val() === '1' : icon.hasClass(ticked))
      // A record that fills the form changes the value without a click.
      values.off('.checkbox').on('change.checkbox', show)
      show()
      if (icon.hasClass('disabled')) icon.attr('aria-disabled', 'true')
    })
}

/** Shows the states of the chosen country only. A choice among them stands, so that binding again changes nothing. */
function showStates(country: HTMLSelectElement): void {
  const states = $(country).closest('form').find<HTMLSelectElement>('[data-onselect-type="states"]')
  const shown = states.find(`.select-state-${$.escapeSelector(country.value)}`)
  states.find('optgroup').not(shown).prop('disabled', true).hide()
  shown.prop('disabled', false).show()
  for (const state of states.get()) {
    if (shown.is(state.selectedOptions[0]?.parentElement ?? [])) continue
    $(state).val(shown.find('option').first().val() ?? '')
    if (state.dataset.value) state.dataset.value = state.value
  }
}

/** Selects that hide and show other elements, and the country select that rules the state select of its form. */
function selectChange(fragment?: Target): void {
  inside<HTMLSelectElement>(fragment, 'select[data-hideonchange]')
    .off('.hide')
    .on('change.hide', ({ currentTarget: select }) => {
      $(select.dataset.hideonchange!).hide()
      const chosen = [...select.options].find(({ value }) => value === select.value)
      if (chosen?.dataset.showwhentrue) $(chosen.dataset.showwhentrue).show()
    })
  inside<HTMLSelectElement>(fragment, 'select[data-onselect-type="countries"]')
    .off('.states')
    .on('change.states', ({ currentTarget }) => showStates(currentTarget))
    .each((_, country) => showStates(country))
}

const keepChoice = ({ currentTarget }: { currentTarget: EventTarget | null }): void => {
  const select = currentTarget as HTMLSelectElement
  select.dataset.value = select.value
}

/** Makes each select show its `data-value`, which from then on follows the customer's choice. */
function setSelectsValues(fragment?: Target): void {
  inside<HTMLSelectElement>(fragment, 'select[data-value]')
    // Captured, to run before other listeners, which may bind the fields anew.
    .each((_, select) => select.addEventListener('change', keepChoice, true))
    .off('.value')
    .on('change.value', keepChoice)
    .each((_, select) => {
      if (select.value !== select.dataset.value) $(select).val(select.dataset.value!)
    })
}

/** Lists of tags that can be chosen; the list carries the names of the chosen ones. */
function tagsBtns(fragment?: Target): void {
  const write = (list: HTMLElement): void => {
    const names = $(list)
      .children('.selected')
      .map((_, item) => item.getAttribute('data-tag-name') ?? '')
    list.dataset.selectedTags = names.get().join(',')
  }
  inside(fragment, '.field_Tags').each((_, list) => {
    write(list)
    const buttons = $(list).find('button')
    buttons
      .each((_, button) => void button.setAttribute('aria-pressed', String($(button).closest('li').is('.selected'))))
      .off('.tag')
      .on('click.tag', ({ currentTarget: button }) => {
        const on = $(button).closest('li').toggleClass('selected').is('.selected')
        $(button).toggleClass('btn-primary', on).toggleClass('btn-default', !on).attr('aria-pressed', String(on))
        write(list)
        callAt(list.getAttribute('data-onClick') ?? undefined, button)
      })
  })
}

/** Groups of buttons of which one is chosen; a hidden input holds its value. */
function yesno(fragment?: Target): void {
  inside(fragment, '.yesno, .selectbtns').each((_, group) => {
    const input = $(group).find<HTMLInputElement>('input[type="hidden"]')
    const buttons = $(group).find<HTMLButtonElement>('button')
    const choose = (button?: HTMLButtonElement): void => {
      buttons.each((_, one) => {
        const chosen = one === button
        $(one)
          .toggleClass('active', chosen)
          .attr('aria-pressed', String(chosen))
          .find('.fa')
          .toggleClass('fa-check', chosen)
      })
      if (button?.dataset.showwhentrue) $(button.dataset.showwhentrue).show()
      if (button?.dataset.hidewhentrue) $(button.dataset.hidewhentrue).hide()
    }
    const show = (): void => choose(buttons.get().find(({ value }) => value === input.val()))
    input.off('.choice').on('change.choice', show)
    buttons.off('.choice').on('click.choice', ({ currentTarget: button }) => {
      if (input.val() === button.value) return choose(button)
      input.val(button.value)
      fireChange(input[0])
    })
    show()
  })
}

/** Lets the postal code and the state of an address follow its country. */
function zipCodes(fragment?: Target): void {
  inside<HTMLSelectElement>(fragment, '[name="address.country"]')
    .off('.zipcode')
    .on('change.zipcode', ({ currentTarget: country }) => {
      const address = $(country).closest('form, body')
      const zip = address.find<HTMLInputElement>('[name="address.zipcode"]')
      const rules = vimo.datas.countries?.[country.value]?.zipcode
      if (!zip.length || !rules) return
      const value = String(zip.val())
      const moved = zip.attr('data-country') !== country.value
      if (value && moved && !vimo.functions.validate.zipCode(value, rules.regex ?? '')) {
        zip.val('')
        vimo.forms.status.clear(zip)
      }
      const state = address.find<HTMLSelectElement>('[name="address.state"]')
      state.find('optgroup[data-country]').hide()
      state.val('SELECT').each((_, element) => fireChange(element))
      vimo.forms.bindFields.bindMasks()
    })
}

/** Ties labels to their controls, for screen readers and for a click on the label. */
function labels(fragment?: Target): void {
  inside<HTMLLabelElement>(fragment, '.form-group > label.control-label:not([for])').each((_, label) => {
    const control = $(label.parentElement!).find<HTMLElement>('input:not([type="hidden"]), select, textarea').first()
    if (control.length) label.htmlFor = freshId(control[0]!)
    else $(label).next().find('.btn-group, .checkbox.fa, .field_Tags').attr('aria-labelledby', freshId(label))
  })
}

/** Names the fields of a table by the headings of their row and their column, for screen readers. */
function headings(fragment?: Target): void {
  const control = 'input:not([type="hidden"]), select, textarea, .btn-group, .checkbox.fa, .field_Tags'
  inside<HTMLTableCellElement>(fragment, '.table-stripped tbody td').each((_, cell) => {
    const field = $(cell).find(control).first()
    const [row, column] = [$(cell).parent().children(), $(cell).closest('table').find('thead tr').first().children()]
    const names = [row[0], column[cell.cellIndex]].filter(
      (name) => name?.hasChildNodes() && !$(name).find(control).length,
    )
    if (field.length && names.length) field.attr('aria-labelledby', names.map((name) => freshId(name!)).join(' '))
  })
}

/** What a mask or the upper case rules. */
export const masked = '[mask], input[caps="true"], [name="address.zipcode"]'

/** A fragment without any of these has nothing to bind. */
const anyField = 'input, select, textarea, .field_Tags'

/** Gives the fields of a fragment, or of the whole page, the behaviour that their markup asks for. */
function all(fragment?: Target): void {
  if (!holds(fragment, anyField)) return
  yesno(fragment)
  // The states to choose from are those of the country that the record names.
  setSelectsValues(fragment)
  selectChange(fragment)
  if (holds(fragment, masked)) vimo.forms.bindFields.bindMasks(fragment)
  checkboxes(fragment)
  zipCodes(fragment)
  tagsBtns(fragment)
  datePickers(fragment)
  labels(fragment)
  headings(fragment)
}

/** An older name of `yesno`. */
function selectbtns(fragment?: Target): void {
  console.warn('vimo.forms.bindFields.selectbtns is deprecated: use vimo.forms.bindFields.yesno')
  yesno(fragment)
}

type Binder = (fragment?: Target) => void
type BinderName =
  | 'all'
  | 'checkboxes'
  | 'datePickers'
  | 'selectChange'
  | 'setSelectsValues'
  | 'tagsBtns'
  | 'yesno'
  | 'zipCodes'
  | 'selectbtns'

/** What attaches behaviour to fields, all of it or one kind at a time. */
export const bindFields: Record<BinderName, Binder> = {
  all,
  checkboxes,
  datePickers,
  selectChange,
  setSelectsValues,
  tagsBtns,
  yesno,
  zipCodes,
  selectbtns,
}
