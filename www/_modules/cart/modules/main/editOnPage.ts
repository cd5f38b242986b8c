import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import type { CartPart } from '../../protocol'
import { groupsOf } from '../../rules/parts'
import { unitsOf } from '../../rules/stock'

/** Whoever waits for the product, or for what can be chosen for it, gives up after so many milliseconds. */
const patience = 15_000

/** Opens a line of the cart among the products of its category, with all that was chosen for it. */
export function editOnPage(crow: number, irow: number): void {
  const item = vimo.datas.cart.customers[crow]?.items[irow]
  const category = item?.divisionid
  if (!item || !category) return
  const route = `#!/category/${category}`
  vimo.log(`cart.main, edit an item, goto ${route}`)
  location.hash = route
  const name = CSS.escape(`category_${category}_product_${item.id}`)
  const button = (): HTMLElement | null => document.querySelector(`[name="${name}"]`)
  until(button, { every: 500, route, limit: patience }, () => {
    if (vimo.modules.categories.pageSelectionMethod(category) === 'buttons') button()!.click()
    // Then the button of the form changes the line in place of adding another.
    const offer = (): void =>
      void $('.addFromModal').attr({ 'data-action': 'update', crow, irow }).data('line', item).text('UPDATE')
    if (item.customized) choose(groupsOf(item.extras).flat(), route, offer)
  })
}

/** Chooses each extra once its row is there. */
function choose(extras: CartPart[], route: string, offer: () => void): void {
  const missing = new Set(extras.filter(({ selected }) => selected === 'true'))
  const chooseNext = (): boolean => {
    for (const extra of missing) {
      const row = $('.customizeModalWrapper tr[data-id]').filter((_, { dataset }) => dataset.id === extra.id)
      if (!row.length) continue
      chooseRow(row.first(), extra)
      missing.delete(extra)
    }
    return !missing.size
  }
  until(chooseNext, { every: 500, route, limit: patience }, offer)
}

function chooseRow(row: JQuery, { side, qty }: CartPart): void {
  const halves = row.find('.moonboys')
  if (halves.length)
    halves
      .find('[data-half]')
      .filter((_, { dataset }) => dataset.half === side)
      .trigger('click')
  else row.trigger('click')
  const field = row.find('[data-field="qty"]')
  if (field.length) field.val(unitsOf(qty)).trigger('change')
  else if (unitsOf(qty) === 2) row.find('[data-modifier="double"]').trigger('click')
}
