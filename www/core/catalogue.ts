import { isOn } from './rules/flags'
import { vimo } from './vimo'

// A live site's menu also lies in prepared files of the content network, which spare the ordering server.

/** After so many milliseconds without the file, the server is asked. */
const patience = 8000

/** What the developers' switches add to a request, so that the server passes its own caches over. */
export function cacheSwitches(menu: 'categories' | 'products'): { dev_opt_no_cache?: true; clearCache?: true } {
  const switches = vimo.devOpts?.[menu]
  return {
    ...(isOn(switches?.disable_server_cache) && { dev_opt_no_cache: true }),
    ...(isOn(switches?.force_server_clearCache) && { clearCache: true }),
  }
}

export const hasCatalogue = (menu: 'categories' | 'products'): boolean =>
  vimo.datas.options.env === 'live' && vimo.env === 'prod' && !isOn(vimo.devOpts?.[menu]?.disable_client_cache)

/** The content of a prepared file; nothing for one that isn't there or can't be read. */
export async function readCatalogue<Content>(
  menu: 'categories' | 'products',
  ...path: (string | number)[]
): Promise<Content | undefined> {
  const address = [vimo.cfg.cdn.customerData, vimo.cfg.site.id, menu, ...path].join('/')
  try {
    const answer = await fetch(`${address}.json`, { signal: AbortSignal.timeout?.(patience) })
    return answer.ok ? ((await answer.json()) ?? undefined) : undefined
  } catch {
    return undefined
  }
}

declare module './records' {
  interface SiteOptions {
    /** "live" once the site is open to customers. */
    env?: string
  }
}
