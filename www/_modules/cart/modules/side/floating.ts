import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { names, within } from '../../names'
import './template'

const cart = (): JQuery => $('.floating-cart-container')

/** Puts the floating cart on the page, once. */
function init(view: object): void {
  if (cart().length) return
  const text = (): string => template.cart.side.layout.floating.base()
  vimo.layout.outContent('body', render('floatingCart', text, view), true)
  if (template._themes[vimo.cfg.site.theme]?.settings.elements.floatCart?.always) cart().removeClass('hidden-lg')
  const { floating } = vimo.modules.cart.side
  cart()
    .on('click', ({ target, currentTarget }) => {
      if (target === currentTarget) floating.close()
    })
    .on('click', '.floating-cart-trigger', ({ currentTarget: trigger, detail }) => {
      // A finger leaves no focus behind that would keep the button lit; the keyboard goes on from there.
      if (detail) trigger.blur()
      if (cart().hasClass('cart-open')) floating.close()
      else floating.show()
    })
    // The page behind it lies in the shade: the keyboard goes round in the cart.
    .on('keydown', (event) => {
      if (event.key !== 'Tab' || !cart().hasClass('cart-open')) return
      const stops = cart().find<HTMLElement>('button:enabled, a[href]').toArray()
      const shown = stops.filter((stop) => stop.getClientRects().length)
      if (event.shiftKey) shown.reverse()
      if (document.activeElement !== shown.at(-1)) return
      event.preventDefault()
      shown[0]!.focus()
    })
  $('body').on('keydown', ({ key, target }) => {
    // A dialog over the cart closes by itself.
    if (key === 'Escape' && !target.closest('.modal')) floating.close()
  })
  cart().find(within('next')).attr(names.emulatedHash, '#!/cart')
}

const qty = {
  /** The pending step of the motion with which a new count comes in. */
  _timer: null as ReturnType<typeof setTimeout> | null,

  /** Shows how many units there are. */
  set(count: number): void {
    const { floating } = vimo.modules.cart.side
    clearTimeout(qty._timer ?? undefined)
    cart().attr('data-qty', count)
    if (!count) return floating.isEmpty()
    floating.notEmpty()
    const numbers = cart().find('ul.count')
    const [shown, next] = numbers.children().toArray()
    const then = (pause: number, step: () => void): void => {
      qty._timer = setTimeout(step, pause)
    }
    numbers.addClass('update-count')
    $(next!).text(count)
    then(100, () => {
      $(shown!).text(count)
      then(50, () => {
        numbers.removeClass('update-count')
        then(30, () => {
          qty._timer = null
          $(next!).text(count + 1)
        })
      })
    })
  },

  /** Adds to the count that shows. */
  update(added: number): void {
    qty.set((Number(cart().attr('data-qty')) || 0) + added)
  },
}

const members = { init, qty }
join(vimo.modules.cart.side.floating, members)

export type FloatingMembers = typeof members
