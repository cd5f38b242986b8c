import { takeAhead } from './ahead'
import { mend } from './mend'
import { isOn } from './rules/flags'
import { vimo } from './vimo'

// A live site's menu also lies in prepared files of the content network, which spare the ordering server.

/** A network that has given no sign of a file after so many milliseconds has failed: the server is asked. */
const patience = 3000
/** How many milliseconds a file may take from its first sign to its end. */
const filePatience = 8000
/** After a failure no file is tried for so many milliseconds: the server is asked at once. */
const rest = 60_000
let restsUntil = 0

/** What the developers' switches add to a request, so that the server passes its own caches over. */
export function cacheSwitches(menu: 'categories' | 'products'): { dev_opt_no_cache?: true; clearCache?: true } {
  const switches = vimo.devOpts?.[menu]
  return {
    ...(isOn(switches?.disable_server_cache) && { dev_opt_no_cache: true }),
    ...(isOn(switches?.force_server_clearCache) && { clearCache: true }),
  }
}

export const hasCatalogue = (menu: 'categories' | 'products'): boolean =>
  vimo.datas.options.env === 'live' &&
  vimo.env === 'prod' &&
  !isOn(vimo.devOpts?.[menu]?.disable_client_cache) &&
  Date.now() >= restsUntil

/** Files that this page has read. Who asks for one again has heard that it may have changed: the browser's copy won't do. */
const known = new Set<string>()

/** The content of a prepared file; nothing for one that isn't there or can't be read. */
export async function readCatalogue<Content>(
  menu: 'categories' | 'products',
  ...path: (string | number)[]
): Promise<Content | undefined> {
  const address = [vimo.cfg.cdn.customerData, vimo.cfg.site.id, menu, ...path].join('/')
  const ahead = takeAhead<Content>(`${address}.json`)
  const file = ahead && (await ahead)
  if (file) {
    known.add(address)
    return mend(file, 0)
  }
  const stop = new AbortController()
  let timer = setTimeout(() => stop.abort(), patience)
  try {
    const cache = known.has(address) ? 'no-cache' : 'default'
    known.add(address)
    const answer = await fetch(`${address}.json`, { signal: stop.signal, cache })
    clearTimeout(timer)
    timer = setTimeout(() => stop.abort(), filePatience)
    return answer.ok ? (mend(await answer.json(), 0) ?? undefined) : undefined
  } catch (error) {
    // A file that can't be read says nothing of the others.
    if (!(error instanceof SyntaxError)) restsUntil = Date.now() + rest
    return undefined
  } finally {
    clearTimeout(timer)
  }
}

declare module './records' {
  interface SiteOptions {
    /** "live" once the site is open to customers. */
    env?: string
  }
}
