/*
 * Checks that restoring a cart line matches groups by number only among those of the form itself,
 * not among those of a form nested in it.
 */
import { expect, test } from 'vitest'
import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import { openMenu, product } from '../../fixture'
import './form'

test('a drink is put back among the drinks, also when the salad before it has choices of its own by then', () => {
  openMenu()
  const [salad, oil, bread, water] = [1, 2, 3, 4].map((number) => product(number).id)
  const group = (row: number, choices: unknown[], inside = ''): string =>
    `<div class="itemInclusionsGroup" data-group="${row}"><select class="inclusionSelection"><option value="choose_option"></option>${choices
      .map((id) => `<option value="${id}"></option>`)
      .join('')}</select><div class="inclusionCustomizationArea">${inside}</div></div>`
  // Two groups have the number 1 here: the bread inside the salad's own form, which comes first in
  // the document, and the water of the product. A plain search for group 1 would find the bread.
  document.body.innerHTML = `<div id="customizeProductModal" data-id="${product(5).id}">${group(0, [salad], group(0, [oil]) + group(1, [bread]))}${group(1, [water])}</div>`
  const line = { id: product(5).id, inclusions: [{ id: salad }, { id: water }] }
  vimo.modules.products.customizeModal.checkBindFields.init(line as never)
  const chosen = $<HTMLSelectElement>('select').toArray()
  expect(chosen.map(({ value }) => value)).toEqual([salad, 'choose_option', 'choose_option', water])
})
