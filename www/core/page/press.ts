/** Milliseconds after which a press counts as over: where it ended outside the page, nobody tells. */
const longest = 1000

let isPressing = false
let ending: ReturnType<typeof setTimeout> | undefined
/** What waits for the end of the press that the customer is at. */
const waiting: (() => void)[] = []

function letGo(): void {
  isPressing = false
  for (const act of waiting.splice(0)) act()
}

const endIn = (time: number): void => {
  clearTimeout(ending)
  ending = setTimeout(letGo, time)
}

const begin = (): void => {
  isPressing = true
  endIn(longest)
}
document.addEventListener('mousedown', begin, true)
// The click comes right behind. What it does to the page itself waits for nothing.
for (const end of ['mouseup', 'dragend']) document.addEventListener(end, () => endIn(0), true)
document.addEventListener('click', () => void (isPressing = false), true)

/**
 * Changes the page once the button that the customer has his finger on has been pressed: pushed away or replaced in the middle of
 * it, the button would miss the press.
 */
export function oncePressed(change: () => void): void {
  if (isPressing) waiting.push(change)
  else change()
}
