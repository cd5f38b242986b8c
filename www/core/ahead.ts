import type { Config } from './config'
import { pause } from './wait'

// What the head of the page has done while the system script was on its way.

export const host = globalThis as {
  /** The files of the client that have been fetched, or are on their way, by their addresses. */
  files?: Record<string, Promise<unknown>>
  /** What asks once more for each file that is on its way. */
  filesAwaited?: Set<() => void>
  filesAhead?: Record<string, Promise<unknown>>
  /** The data sets that come behind the first screen, which shows nothing of them. */
  lateSets?: string[]
  /** The address of the merchant's style sheet. */
  ownStyles?: string
  /** Opens the session over the link, once. */
  startSession?: () => void
  /** Sends a message over the link as long as the system script hasn't taken it over. */
  sendAhead?: (event: string, message: { datas?: unknown }) => void
  /** The content of that message. */
  saidAhead?: unknown
  /** The timer that loads the page anew when a file of the first screen doesn't come. */
  startLimit?: number
}

// The system script begins to run: the server answers while a slow phone is busy with it.
host.startSession?.()

/** The address of the merchant's own style sheet: the same one each time, so that it is fetched once. */
export function ownStyles({ assets, cdn, mobile, site }: Config): string {
  const developing = site.env === 'develop'
  const stamp = (!developing && assets?.hashes?.overridecss) || Date.now()
  host.ownStyles ??= `${!mobile && developing ? '' : cdn.userContent}/${site.id}/override.css?_=${stamp}`
  return host.ownStyles
}

/**
 * Whoever has chosen a branch and a mode before, or comes by a link that names them, goes on to the menu, as do links to a
 * category.
 */
export function startsWithMenu(cart: { branch?: string | null; mode?: string | null } | undefined): boolean {
  const link = new URLSearchParams(location.search)
  const { branch, mode } = { ...cart, ...Object.fromEntries(link) }
  return link.has('category') || Boolean(branch && mode)
}

/** The data sets that the first screens show something of: what things cost, and where the branches are. */
export const firstSets = {
  menu: ['taxes.json'],
  start: ['countries.json', 'states_CA.json', 'states_US.json', 'taxes.json'],
}

/** Milliseconds for which a file that is fetched ahead is waited for: then its reader asks for it himself. */
const patience = 3000

/** The content of such a file, once; nothing for any other, and for one that can't be read. */
export function takeAhead<Content>(address: string): Promise<Content | undefined> | undefined {
  const file = host.filesAhead?.[address]
  if (!file) return undefined
  delete host.filesAhead![address]
  return Promise.race([file as Promise<Content>, pause(patience).then(() => undefined)])
}

/** Tells whether the head of the page has sent the server just this content (`saidAhead`). */
export function isSaidAhead(content: object): boolean {
  const { saidAhead } = host
  delete host.saidAhead
  return JSON.stringify(saidAhead) === JSON.stringify(content)
}
