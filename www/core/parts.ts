import { isKioskInUse } from './state'
import { completeStyles } from './styles'
import { vimo } from './vimo'
import { nextTask, pause } from './wait'

// Parts of the client that few customers need are files of their own, which load when they are first used.

type Load = () => Promise<unknown>
const running = new WeakMap<Load, Promise<unknown>>()
const loaded = new WeakSet<Load>()
export const isLoaded = (load: Load): boolean => loaded.has(load)

const immediate = new WeakSet<Load>()
/** Marks a part that waits for neither texts nor styles of the later screens: it does without them, or shows nothing. */
export function runsAtOnce<Part extends Load>(load: Part): Part {
  immediate.add(load)
  return load
}

/**
 * The texts of all screens but the first ones. Parts wait for them, or they would have nothing to say. Those that have waited go
 * on in a task each.
 */
let texts: Promise<unknown> | undefined
export function awaitTexts(loading: Promise<unknown>): void {
  texts = loading.finally(() => (texts = undefined))
}

/**
 * Loads a part; a lost connection gets a second chance. Who asks again meanwhile shares the load, so that what waits
 * for it happens in the order of asking. It runs no sooner than its styles are there: from then on, anybody can have it
 * show something.
 */
export function fetchPart<Part>(load: () => Promise<Part>): Promise<Part> {
  const present = running.get(load) as Promise<Part> | undefined
  if (present) return present
  const isImmediate = immediate.has(load)
  const styles = isImmediate ? undefined : completeStyles()
  const loading = (styles ? styles.then(load) : load())
    .catch(() => pause(1000).then(load))
    .then(async (part) => {
      if (!isImmediate) await texts?.then(nextTask)
      loaded.add(load)
      return part
    })
    .finally(() => running.delete(load))
  running.set(load, loading)
  return loading
}

/**
 * Runs what a part holds, where nobody waits for it: a failure is for the log alone. What can't be had for a moment, as while the
 * server restarts, is used when it comes: an order can't leave before the page has caught up with an outage. Each further try
 * waits twice as long.
 */
export function usePart<Part>(load: () => Promise<Part>, use: (part: Part) => void, wait = 2000): void {
  fetchPart(load)
    .then(use, (error) => {
      setTimeout(usePart, wait, load, use, wait * 2)
      throw error
    })
    .catch((error: Error) => vimo.log('E', `A part of the client could not be used: ${error.message}`))
}

/** The site has been updated since the page came: the files that it knows are gone, and another try won't bring them. */
async function isReplaced(): Promise<boolean> {
  try {
    const { headers, status } = await fetch(import.meta.url, { method: 'HEAD', cache: 'no-store' })
    return status < 500 && !headers.get('content-type')?.includes('javascript')
  } catch {
    return false
  }
}

/**
 * Loads the new release where nothing is lost by it: between two pages, and never under an order that is being sent, or made at a
 * kiosk. A guest would have to say once more who he is, so he decides himself.
 */
function loadRelease(): void {
  const { cart, processingorders, sendingOrder } = vimo.datas
  if (sendingOrder || processingorders?.length || cart.guest || isKioskInUse()) return
  vimo.modules.cart.saveNow()
  location.reload()
}

/** A page has failed to open: the new release may have it. Who can't have that at once gets it between two pages. */
export async function openInRelease(isHere: () => boolean): Promise<void> {
  if (!(await isReplaced())) return
  if (isHere()) loadRelease()
  addEventListener('hashchange', loadRelease)
}

/** Opens what the customer has asked for and a part holds; one that can't be had says so. */
export async function openPart<Part, Result>(
  load: () => Promise<Part>,
  open: (part: Part) => Result,
): Promise<Awaited<Result> | undefined> {
  let part: Part
  try {
    part = await fetchPart(load)
  } catch (error) {
    vimo.log('E', `A part of the client could not be loaded: ${(error as Error).message}`)
    vimo.toastr('error', '<span vimo-lang="system.unavailable.dialog"></span>')
    if (!(await isReplaced())) return undefined
    vimo.system.systemUpdateCompleted()
    addEventListener('hashchange', loadRelease)
    return undefined
  }
  return await open(part)
}

let toldByCaller = false
export const isToldByCaller = (): boolean => toldByCaller

/** Calls a member that may load late. When it can't, the caller gets the error, not the customer. */
export function tellingMyself<Result>(call: () => Result): Result {
  toldByCaller = true
  try {
    return call()
  } finally {
    toldByCaller = false
  }
}

/** A load that everybody who asks for it shares. It settles in any case; after a failure the next call tries again. */
export function sharedLoad(load: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | undefined
  return () =>
    (running ??= load().catch(() => {
      running = undefined
    }))
}
