/**
 * Shows places, or hides them, where nothing but their own `style` hides them. The library's way has the browser
 * compute the styles of each that shows, to learn whether a style sheet hides it too.
 */
export function toggle(places: JQuery, isShown: boolean): JQuery {
  for (const { style } of places.toArray())
    if ((style.display === 'none') === isShown) style.display = isShown ? '' : 'none'
  return places
}

/** Greys buttons out that can still be reached, or no longer: a screen reader says too that nothing comes of them. */
export const greyOut = (buttons: JQuery, isOff: boolean): JQuery =>
  buttons.toggleClass('disabled', isOff).attr('aria-disabled', isOff ? 'true' : null)
