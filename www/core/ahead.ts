import { pause } from './wait'

// Files that the head of the page has read while the system script was on its way.

const host = globalThis as { filesAhead?: Record<string, Promise<unknown>> }

/** Whoever has waited so many milliseconds for a file that is fetched ahead asks for it himself. */
const patience = 3000

/** The content of such a file, once; nothing for any other, and for one that can't be read. */
export function takeAhead<Content>(address: string): Promise<Content | undefined> | undefined {
  const file = host.filesAhead?.[address]
  if (!file) return undefined
  delete host.filesAhead![address]
  return Promise.race([file as Promise<Content>, pause(patience).then(() => undefined)])
}
