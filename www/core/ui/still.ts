import { $ } from '../dom'
import { pause } from '../wait'

/** Milliseconds in which a dialog slides in, and in which a finger that is on its way arrives. */
const [arrival, reach] = [300, 150]

/**
 * What has just come, or moves by itself, takes no taps until the view is still: they were meant for what had been there.
 * A scroll by hand goes on in the place given.
 */
export async function holdTaps(
  moving: Promise<unknown> = pause(arrival),
  place: Element = document.body,
): Promise<void> {
  const shield = $('<div class="tapShield" aria-hidden="true"></div>').appendTo(place as HTMLElement)
  await moving
  await pause(reach)
  shield.remove()
}
