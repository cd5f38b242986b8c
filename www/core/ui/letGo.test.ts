/*
 * Checks with fake timers that the kit keeps its record of a removed dialog while another one is
 * open, and drops it after that one has closed.
 */
import { expect, test, vi } from 'vitest'
import { $ } from '../dom'
import './dialogs'
import './letGo'

const { Constructor: Dialog } = $.fn.modal as unknown as {
  Constructor: { getInstance(element: Element): unknown }
}

test.each([
  ['while it comes', 0],
  ['once it is there', 1000],
])('a dialog that has left the page %s is held no longer', async (_when, delay) => {
  vi.useFakeTimers()
  const open = (): JQuery =>
    $('<div class="modal fade"><div class="modal-dialog"></div></div>').appendTo('body').modal('show')
  const first = open()
  await vi.advanceTimersByTimeAsync(delay)
  first.remove()
  await vi.advanceTimersByTimeAsync(1000)
  const next = open()
  await vi.advanceTimersByTimeAsync(1000)
  // The rest of 1000 ms is over, but the open dialog prevents the disposal.
  expect(Dialog.getInstance(first[0]!)).not.toBeNull()
  next.modal('hide')
  // Covers the slide out and the new rest that follows it.
  await vi.advanceTimersByTimeAsync(3000)
  expect(Dialog.getInstance(first[0]!)).toBeNull()
})
