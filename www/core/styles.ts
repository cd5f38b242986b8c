import { pause } from './wait'

/** Milliseconds for which late files wait for the styles: an order without them is better than none. */
const patience = 5000
let loading: Promise<void> | undefined
let isOver = false

/**
 * Fetches the styles of all but the first page of the menu. The page names their file, but not as a style sheet, so that the
 * browser loads the first dishes before it. Gives what there still is to wait for.
 */
export function completeStyles(): Promise<void> | undefined {
  const sheet = isOver ? null : document.querySelector<HTMLLinkElement>('#restOfStyles')
  if (!sheet) return undefined
  loading ??= Promise.race([fetchSheet(sheet), pause(patience)]).then(() => {
    isOver = true
  })
  return loading
}

async function fetchSheet(sheet: HTMLLinkElement): Promise<void> {
  // After an update of the site it is gone for good.
  for (let wait = 1000; !(await enable(sheet)); wait *= 2) {
    sheet.rel = ''
    await pause(wait)
  }
}

function enable(sheet: HTMLLinkElement): Promise<boolean> {
  return new Promise((resolve) => {
    sheet.onload = () => resolve(true)
    sheet.onerror = () => resolve(false)
    sheet.rel = 'stylesheet'
  })
}
