/*
 * Checks that showSummary unticks the parts that a reopened cart line excludes, by drawing the
 * summary into a small page and reading the state of its rows.
 */
import { expect, test } from 'vitest'
import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import { openMenu, product } from '../../fixture'
import '../../../categories/summaryTemplate'
import { showSummary } from './ordering'

test('what a customer has left out of a line is still left out when he opens it again', () => {
  openMenu()
  const [nuts, cream] = [product(2), product(3)]
  const itemSummary = { enabled: '1' as const, items: [nuts, cream].map(({ id }) => ({ id })) }
  const cake = product(1, { itemSummary })
  for (const one of [cake, nuts, cream]) vimo.datas.products[one.id] = one
  // The data-id must equal the id passed to showSummary, and the panel must exist, or no rows are
  // drawn.
  document.body.innerHTML = `<div class="categoryWrapper"><div class="customizeModalWrapper" data-id="${cake.id}"></div>
    <div id="itemSummary"><div class="included"></div></div></div>`
  showSummary($('.categoryWrapper'), cake.id, { excluded: [nuts.id] })
  const rows = $('.summary-item').toArray()
  expect(rows.map(({ dataset }) => [dataset.id, dataset.checked])).toEqual([
    [nuts.id, 'false'],
    [cream.id, 'true'],
  ])
})
