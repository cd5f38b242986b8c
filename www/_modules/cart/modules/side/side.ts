import { $, type Target } from '../../../../core/dom'
import { afterPictures } from '../../../../core/firstScreen'
import { later } from '../../../../core/late'
import { usePart } from '../../../../core/parts'
import { closeOnBack } from '../../../../core/ui/back'
import { holdTaps } from '../../../../core/ui/still'
import { vimo } from '../../../../core/vimo'
import { modeOf } from '../../rules/contents'
import type { FloatingMembers, SideMembers, SideOptions } from './drawing'

const drawing = (): Promise<typeof import('./drawing')> => import('./drawing')

/** Draws something beside the page. Before a branch is chosen there is nothing to show, and nothing loads. */
function withBranch(draw: (file: Awaited<ReturnType<typeof drawing>>) => void): void {
  if (vimo.datas.cart.branch) afterPictures(() => usePart(drawing, draw))
}

const floatingCart = (): JQuery => $('.floating-cart-container')

/** What had the focus before the cart opened over it. */
let opener: Element | null = null

function setOpen(isOpen: boolean): void {
  const container = floatingCart().toggleClass('cart-open', isOpen)
  container.find('.floating-cart-trigger').attr('aria-expanded', String(isOpen))
  const cart = container.find('.floating-cart')[0]
  if (isOpen) {
    opener = document.activeElement
    // The cart can take the focus once it has begun to show.
    setTimeout(() => container.hasClass('cart-open') && cart?.focus({ preventScroll: true }), 50)
  } else if (cart?.contains(document.activeElement)) {
    // After a tap, nothing had the focus before.
    const next = opener?.isConnected && opener !== document.body ? opener : container.find('.floating-cart-trigger')[0]
    ;(next as HTMLElement | undefined)?.focus({ preventScroll: true })
  }
}

const floatingOwn = {
  close: (): void => setOpen(false),
  show(): void {
    // The cart may open over the list in which the customer is tapping.
    void holdTaps()
    setOpen(true)
    closeOnBack({ isOpen: () => floatingCart().hasClass('cart-open'), close: () => floating.close() })
  },
  isEmpty(): void {
    floatingCart().addClass('empty')
    setOpen(false)
  },
  notEmpty(): void {
    floatingCart().removeClass('empty')
  },
}
const floating: typeof floatingOwn & FloatingMembers = later(floatingOwn, {}, drawing)

const own = {
  /** The button that opens the cart where there is no room for it beside the page. */
  floating,

  /** Draws the cart beside the page, with what the order is for: only where there is none yet, unless it has to. */
  display(options: SideOptions = {}): void {
    const { cart } = vimo.datas
    if (!cart.branch) floating.isEmpty()
    if (!modeOf(cart)) return
    const pane = $('#Pane-Sidebar')
    if (!cart.branch) return void pane.empty()
    // The page leaves room for it from the beginning.
    if (pane.is(':empty')) vimo.spin(pane)
    withBranch(({ display }) => display(options))
  },

  /** Shows the chosen branch in each place for it inside the container. */
  selectedBranch(container: Target = 'body'): void {
    withBranch(({ selectedBranch }) => selectedBranch(container))
  },

  /** Shows the chosen address in each place for it inside the container. */
  selectedAddress(container: Target = 'body'): void {
    withBranch(({ selectedAddress }) => selectedAddress(container))
  },
}

/** The cart beside every page. */
export const side: typeof own & SideMembers = later(own, {}, drawing)
