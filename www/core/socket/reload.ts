const key = 'vimo.reloads'

/** Counts the reloads of this tab; a new tab begins with the shortest delay again. */
function count(change?: number): number {
  try {
    if (change !== undefined) sessionStorage.setItem(key, String(change))
    return Number(sessionStorage.getItem(key))
  } catch {
    return 0
  }
}

/** Reloads a page that lacks a part of itself; each further try in a row waits twice as long, up to a minute. */
export function reloadLater(): void {
  const tries = count()
  count(tries + 1)
  setTimeout(() => location.reload(), Math.min(2000 * 2 ** tries, 60_000))
}

export function reloadWorked(): void {
  if (count()) count(0)
}
