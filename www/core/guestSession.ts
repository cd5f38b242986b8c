// A guest's session ends with his page. Once he has ordered, it stays that of his tab instead: he follows his order with it when he
// loads the page anew, whatever other tabs have begun meanwhile.

const key = (site: string): string => `vimo.${site}.guestSession`

/** The session that a guest of the site goes on with in this tab. */
export function guestSession(site: string): string | undefined {
  try {
    const [until, id] = (sessionStorage.getItem(key(site)) ?? '').split(' ')
    return Number(until) > Date.now() ? id : undefined
  } catch {
    return undefined
  }
}

/** Keeps it until then; without an id it ends with the page. */
export function keepGuestSession(site: string, id?: string | null, until = 0): void {
  try {
    sessionStorage.setItem(key(site), id ? `${until} ${id}` : '')
  } catch {}
}
