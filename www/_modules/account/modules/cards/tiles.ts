/*
 * Connects freshly drawn tiles with what they do: choose, add, refill or delete a card. It has to
 * run after each drawing, since the buttons inside the tiles are new then, while the places around
 * them stay. Deleting takes two steps: the bin or a long press opens the question in the tile, and
 * its confirm button calls `deleteCard`.
 */
import { $ } from '../../../../core/dom'
import { account } from '../../account'
import type { ListOptions } from './cards'

/** Milliseconds that a finger rests on a tile to delete its card. */
const longPress = 600

/** What the customer does with the tiles of his cards. */
export function bindTiles(places: JQuery, { onClick, onAddSuccess }: ListOptions): void {
  const tileOf = (element: Element): JQuery => $(element).closest('.cardElement')
  const openAdding = (): void => account.cards.add.modal(undefined, { onSuccess: onAddSuccess })
  const askToDelete = (tile: JQuery): void => {
    // Closes a question open on another tile, so that one at most shows.
    places.find('.deleteCardOverlay').attr('hidden', '')
    tile.find('.deleteCardOverlay').removeAttr('hidden').find('.deleteCardCancelBtn').trigger('focus')
  }
  const keep = (tile: JQuery): void => {
    tile.find('.deleteCardOverlay').attr('hidden', '')
    tile.find('.deleteCardBtn').trigger('focus')
  }

  // This button and the places outlive a drawing. Without `off`, a second drawing would make one
  // click act twice.
  $('.addCardBtn').off('.wallet').on('click.wallet', openAdding)
  places.off('.wallet').on('click.wallet', '.cardElement', ({ currentTarget }) => {
    const { id = '' } = currentTarget.dataset
    if (id === 'new') account.cards.add.modal()
    else onClick?.(id, $(currentTarget))
  })
  // The tile itself doesn't count as clicked.
  places.find('.cardTools, .deleteCardOverlay').on('click', (event) => event.stopPropagation())
  // Bound to the buttons themselves: clicks stop at `.cardTools`, so a handler delegated to the
  // places would not hear them.
  places.find('.refillCardBtn').on('click', ({ currentTarget }) => {
    account.balanceRefill.show({ giftCard: tileOf(currentTarget).attr('data-id') })
  })
  places.find('.deleteCardBtn').on('click', ({ currentTarget }) => askToDelete(tileOf(currentTarget)))
  places.find('.deleteCardCancelBtn').on('click', ({ currentTarget }) => keep(tileOf(currentTarget)))
  places.find('.deleteCardConfirmBtn').on('click', ({ currentTarget }) => {
    account.cards.deleteCard(tileOf(currentTarget))
  })
  if (onClick || $('[name="checkout.cc.select"]').length)
    places
      .find('.cardFace')
      .attr({ role: 'button', tabindex: 0 })
      .on('keydown', (event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return
        // Keeps the space bar from scrolling the page.
        event.preventDefault()
        // The click bubbles up to the places, so keys take the same way as the mouse.
        event.currentTarget.click()
      })
  // Comes after the `off` above, which would remove these handlers too.
  bindLongPress(places, askToDelete)
}

/**
 * Lifting or moving the finger within 600 ms cancels the timer; after that `isHeld` tells
 * `touchend` to suppress the click.
 */
function bindLongPress(places: JQuery, act: (tile: JQuery) => void): void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isHeld = false
  places
    .on('touchstart.wallet', '.cardElement:not([data-id="new"])', ({ currentTarget }) => {
      isHeld = false
      timer = setTimeout(() => {
        isHeld = true
        act($(currentTarget))
      }, longPress)
    })
    .on('touchmove.wallet touchcancel.wallet', () => clearTimeout(timer))
    .on('touchend.wallet', (event) => {
      clearTimeout(timer)
      // Letting go would press what has appeared under the finger.
      if (isHeld) event.preventDefault()
      isHeld = false
    })
}
