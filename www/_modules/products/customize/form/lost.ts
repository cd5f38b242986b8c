import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import { inForms } from '../../modules/single/inForms'
import { settleGroup } from './fillRows'
import { formAround } from './rows'

// Choices whose products haven't come in time. They stay: nobody gets a pizza without its crust because of a slow link.

/** Says in the forms that choices haven't come. */
function miss(elements: JQuery): void {
  const choices = elements.filter('tr, option, a').filter('.ExtraGroupItems *, .inclusionSelection *, .selectButton *')
  choices.attr('data-lost', 'true')
  for (const table of choices.closest('.ExtraGroupItems table').toArray()) settleGroup($(table))
  const { blockAdd } = vimo.modules.products.customizeModal
  for (const form of new Set(formAround(choices).toArray())) blockAdd.init({ e: $(form) })
}

/** Asks again for the choices of a form that haven't come. */
export function askAgain(form: JQuery): void {
  const lost = form.find('[data-lost]').attr('data-lost', 'asked')
  for (const group of lost.closest('.ExtraGroupItems').toArray())
    $(group).find('.loading').toggle(!group.querySelector('[data-rendered="true"]'))
  const ids = lost.toArray().flatMap((one) => one.dataset.id ?? one.dataset.value ?? one.getAttribute('value') ?? [])
  vimo.modules.products.single.load([...new Set(ids)], form.attr('data-id'), true)
}

Object.assign(inForms, { miss })
