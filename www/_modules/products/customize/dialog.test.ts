/*
 * Checks that a tap on the add button is remembered while a menu still waits for its drink. Each
 * case opens the dialog on fake timers, taps the button, sees that nothing is built yet, then lets
 * the drink come, come disabled, or come after the dialog was closed. The calls to the spied item
 * builder tell the outcome: one or none.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../../core/dom'
import '../../../core/functions/objects'
import '../../../core/functions/time'
import type { ProductRecord } from '../../../core/records'
import { vimo } from '../../../core/vimo'
import { nextTask } from '../../../core/wait'
import { openMenu, product } from '../fixture'
import { products } from './form/form'

const [menu, drink] = [product(1), product(2)]
const dialog = (): JQuery => $('#customizeProductModal')

beforeEach(() => {
  vi.useFakeTimers()
  openMenu()
  // Only the class `show` is kept of the real plugin, since the dialog's code reads that class to
  // decide whether the remembered tap still counts.
  $.fn.modal = function (this: JQuery, step: string) {
    return this.toggleClass('show', step === 'show')
  } as never
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** The product that the dialog waits for has come. */
function receive(item: ProductRecord): void {
  vimo.datas.products[item.id] = item
  products.single._parseReceived({ datas: { item } })
}

/** Lets the page work for a second. */
async function work(): Promise<void> {
  // Advancing fake timers is synchronous, so promise callbacks run only at the await; what they
  // schedule then falls into the second half.
  vi.advanceTimersByTime(500)
  await nextTask()
  vi.advanceTimersByTime(500)
}

test.each<[string, () => void, number]>([
  ['is added once its drink has come', () => receive(drink), 1],
  ['isn’t added when its drink can’t be had', () => receive({ ...drink, enabled: { enabled: '0' } as never }), 0],
  [
    'isn’t added when its dialog was closed meanwhile',
    () => {
      dialog().modal('hide')
      receive(drink)
    },
    0,
  ],
])('a menu whose add button is tapped before all of it is there %s', async (_case, goOn, times) => {
  const add = vi.spyOn(products.addToCart.build, 'item').mockReturnValue(undefined as never)
  const inclusions = { enabled: '1', groups: [{ items: [drink.id] }] }
  vimo.datas.products[menu.id] = { ...menu, inclusions } as never
  products.customizeModal.mapProduct.show({ id: menu.id })
  const button = (): HTMLElement | undefined => dialog().find('.addFromModal')[0]
  // Steps by single milliseconds so that the tap comes as soon as the button exists; the limit
  // ends the loop if it never does.
  for (let waited = 0; !button() && waited < 1000; waited++) vi.advanceTimersByTime(1)
  button()!.click()
  await work()
  expect(add).not.toHaveBeenCalled()
  goOn()
  await work()
  expect(add).toHaveBeenCalledTimes(times)
})
