/*
 * Walks through three groups of inclusions with the previous and next buttons and checks after
 * each step which group shows and which buttons are disabled. Group 0 starts with a choice, the
 * others without one, so both ways of opening the next button are covered.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import { pageInclusions } from './paging'

const choice = '7af76c9d-ffcc-4a38-aff7-c6caaec450c1'

test('groups of inclusions that show one at a time lead on from a choice, also from one that was made before', () => {
  vi.useFakeTimers()
  openSite({ isUUID: (id: string) => id === choice })
  // Where two options are marked as selected, the later one wins, so the chosen product beats the
  // placeholder.
  const group = (row: number, chosen = ''): string =>
    `<div class="itemInclusionsGroup" data-group="${row}"><select class="inclusionSelection" name="product.inclusions.groups[${row}].selected"><option value="choose_option" disabled selected></option><option value="${choice}" ${chosen}></option></select></div>`
  document.body.innerHTML = `<div class="productPage"><div id="form"><div class="itemInclusions">${group(0, 'selected')}${group(1)}${group(2)}</div></div>
    <div class="inclusionsPages"><button class="prev"></button><button class="next"></button></div></div>`
  pageInclusions($('#form'), 'p', {
    id: 'p',
    inclusions: { splitToPage: { enabled: '1' }, groups: [{}, {}, {}] },
  } as never)
  // The groups are hidden and the buttons bound only after a timeout of 100 ms.
  vi.advanceTimersByTime(100)
  const state = (): unknown[] => [
    $('.itemInclusionsGroup')
      .toArray()
      .findIndex(({ style }) => style.display !== 'none'),
    ...['.prev', '.next'].map((button) => $(button).prop('disabled')),
  ]
  expect(state()).toEqual([0, true, false])
  $('.next').trigger('click')
  expect(state()).toEqual([1, false, true])
  // Setting the value fires no event; the next button is judged anew on change.
  $('[data-group="1"] select').val(choice).trigger('change')
  expect(state()).toEqual([1, false, false])
  $('.next').trigger('click')
  // Group 2 is the last, so next stays disabled whatever it holds.
  expect(state()).toEqual([2, false, true])
  $('.prev').trigger('click')
  expect(state()).toEqual([1, false, false])
})
