/*
 * Drives the kit's own dialogs and checks what hasty use leaves behind: shades, the `modal-open`
 * class on the body and the focused element. Importing `./dialogs` changes the prototype that
 * those dialogs share. Slides end asynchronously, so the tests wait for an event or a state before
 * they look.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../dom'
import './dialogs'

const open = (): JQuery =>
  $('<div class="modal fade"><div class="modal-dialog"></div></div>').appendTo('body').modal('show')
/**
 * The key goes to the body, outside the dialog, so it takes the window's capturing listener to
 * hand it on.
 */
const press = (key: string): boolean =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))

// Dialogs of the test before are merely cut off from the page here; the next `show` clears them
// away.
beforeEach(() => {
  document.body.innerHTML = ''
})

test.each([
  ['the Escape key', () => press('Escape')],
  ['its button', () => $('.modal').modal('hide')],
])('a dialog that slides in is closed by %s', async (_name, close) => {
  const hidden = vi.fn()
  open().on('hidden.bs.modal', hidden)
  // The dialog still slides in, so its `hide` is put off until `shown.bs.modal`.
  close()
  await vi.waitFor(() => expect(hidden).toHaveBeenCalledOnce())
  expect($('.modal-backdrop, .modal-open')).toHaveLength(0)
})

test.each([0, 50])('a dialog that another one replaces after %i ms leaves nothing behind', async (delay) => {
  const first = open()
  await new Promise((resolve) => setTimeout(resolve, delay))
  first.remove()
  const shown = vi.fn()
  open().on('shown.bs.modal', shown)
  await vi.waitFor(() => expect(shown).toHaveBeenCalledOnce())
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect([$('.modal').length, $('.modal-backdrop').length, document.body.className]).toEqual([1, 1, 'modal-open'])
})

test('who begins to type while a dialog slides in stays at his field; the next time the dialog has the keyboard', async () => {
  const dialog = open().append('<input>')
  const field = dialog.find('input')
  const moved = vi.fn()
  const shown = vi.fn()
  dialog.on('shown.bs.modal', shown)
  field.on('blur', moved).trigger('focus')
  await vi.waitFor(() => expect(shown).toHaveBeenCalledOnce())
  // The blur count matters: a focus that left and came back would pass the first check alone.
  expect([document.activeElement, moved.mock.calls.length]).toEqual([field[0], 0])
  dialog.modal('hide')
  await vi.waitFor(() => expect(dialog.css('display')).toBe('none'))
  // `show` turns `autofocus` on again, which the `focusin` at the field had turned off.
  dialog.modal('show')
  await vi.waitFor(() => expect(document.activeElement).toBe(dialog[0]))
})

test('the second tap of two leaves open what the first one has opened, a later one beside it closes it', async () => {
  const shown = vi.fn()
  const dialog = open().on('shown.bs.modal', shown)
  await vi.waitFor(() => expect(shown).toHaveBeenCalledOnce())
  const tap = (): void => {
    for (const type of ['mousedown', 'click']) dialog[0]!.dispatchEvent(new MouseEvent(type, { bubbles: true }))
  }
  // Within 500 ms of `show`, the mousedown is stopped before the kit sees it.
  tap()
  expect(dialog.is('.show')).toBe(true)
  const now = performance.now()
  // Moves the clock past those 500 ms without a real wait.
  vi.spyOn(performance, 'now').mockReturnValue(now + 1000)
  tap()
  await vi.waitFor(() => expect(dialog.is('.show')).toBe(false))
})

test('who closes a dialog over another one has the page below both still locked, and the keyboard in the other one', async () => {
  const hidden = vi.fn()
  const below = open()
  await vi.waitFor(() => expect(document.activeElement).toBe(below[0]))
  const above = open().on('hidden.bs.modal', hidden)
  await vi.waitFor(() => expect(document.activeElement).toBe(above[0]))
  above.modal('hide')
  await vi.waitFor(() => expect(hidden).toHaveBeenCalledOnce())
  expect(document.body.className).toBe('modal-open')
  const outside = $('<button>').appendTo('body')
  // The trap of the lower dialog, activated again on `hidden.bs.modal`, pulls the focus back.
  outside[0]!.focus()
  expect(document.activeElement).toBe(below[0])
})

test('a dialog that opens behind another one takes nothing that is typed there', async () => {
  // The height of 1060 keeps this one on top although the other opens later.
  const cover = open().css('z-index', 1060).append('<input name="password">')
  await vi.waitFor(() => expect(document.activeElement).toBe(cover[0]))
  const field = cover.find('input')[0]!
  field.focus()
  const shown = vi.fn()
  const behind = open()
    .append('<input name="name">')
    .on('shown.bs.modal', () => behind.find('input')[0]!.focus())
  // Registered after the listener in `./dialogs`, so it runs once that one has given the focus
  // back.
  document.addEventListener('shown.bs.modal', shown, { once: true })
  await vi.waitFor(() => expect(shown).toHaveBeenCalledOnce())
  expect(document.activeElement).toBe(field)
  behind.find('input')[0]!.focus()
  expect(cover[0]!.contains(document.activeElement)).toBe(true)
})

test('a dialog that the kit lets go once it has left the page takes neither the lock nor the keyboard from the next one', async () => {
  const first = open()
  await vi.waitFor(() => expect(document.activeElement).toBe(first[0]))
  first.remove()
  const next = open()
  await vi.waitFor(() => expect(document.activeElement).toBe(next[0]))
  // Opening `next` has already cleared `first` away, so its shade and trap are no longer in play.
  first.modal('dispose')
  expect([$('.modal-backdrop').length, document.body.className]).toEqual([1, 'modal-open'])
  $('<button>').appendTo('body')[0]!.focus()
  expect(document.activeElement).toBe(next[0])
})
