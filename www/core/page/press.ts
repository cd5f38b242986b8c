/** Milliseconds after which a press counts as over: where it ended outside the page, nobody tells. */
const longest = 1000

/** What waits for the end of the press that the customer is at. */
let waiting: (() => void)[] | undefined
let ending: ReturnType<typeof setTimeout> | undefined

function letGo(): void {
  const acts = waiting
  waiting = undefined
  for (const act of acts ?? []) act()
}

const endIn = (time: number): void => {
  clearTimeout(ending)
  ending = setTimeout(letGo, time)
}

document.addEventListener(
  'mousedown',
  () => {
    waiting ??= []
    endIn(longest)
  },
  true,
)
// The click comes right behind.
for (const end of ['mouseup', 'dragend']) document.addEventListener(end, () => endIn(0), true)

/**
 * Changes the page once the button that the customer has his finger on has been pressed: pushed away or replaced in the middle of
 * it, the button would miss the press.
 */
export function oncePressed(change: () => void): void {
  if (waiting) waiting.push(change)
  else change()
}
