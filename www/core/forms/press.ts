/** What waits for the end of the press that the customer is at. */
let waiting: (() => void)[] | undefined

function letGo(): void {
  const acts = waiting
  waiting = undefined
  for (const act of acts ?? []) act()
}

document.addEventListener('mousedown', () => void (waiting = []), true)
for (const end of ['mouseup', 'dragend']) document.addEventListener(end, letGo, true)

/**
 * Shows something at a field that is left, once the button for which it is left has been pressed: pushed away in the
 * middle of it, the button would miss the press.
 */
export function oncePressed(show: () => void): void {
  if (waiting) waiting.push(show)
  else show()
}
