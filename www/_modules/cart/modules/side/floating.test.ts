import { expect, test, vi } from 'vitest'
import { openPage, put } from '../../../../core/forms/fixture'
import { vimo } from '../../../../core/vimo'

test('the Escape key closes the floating cart, unless it is for a dialog over it', async () => {
  openPage()
  const close = vi.fn()
  vimo.modules.cart = { side: { floating: { close } } } as never
  await import('./floating')
  vimo.modules.cart.side.floating.init({})
  put('<div class="modal"><button id="inside"></button></div>')
  const press = (place: Element): unknown =>
    place.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  press(document.getElementById('inside')!)
  expect(close).not.toHaveBeenCalled()
  press(document.body)
  expect(close).toHaveBeenCalledOnce()
})
