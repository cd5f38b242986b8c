import { host } from './ahead'

// A browser that couldn't fetch a module keeps that in mind as long as the page is open, and never asks for it again: a lost
// connection would take a screen away for good. So the client imports its files only when they are there.

const files = (host.files ??= {})
const awaited = (host.filesAwaited ??= new Set())

/** Who asks for a file again shares the answer; after a failure he has another try. */
export function fetchOnce(address: string, start: (address: string) => Promise<unknown>): Promise<unknown> {
  files[address] ??= new Promise((resolve, reject) => {
    const ask = (): void => {
      start(address)
        .then(resolve, (error) => {
          delete files[address]
          reject(error)
        })
        .finally(() => awaited.delete(ask))
    }
    awaited.add(ask)
    ask()
  })
  return files[address]
}

/** The network was away: an answer that was on its way may never come, and nobody tells. The first that comes counts. */
export function fetchAgain(): void {
  for (const ask of awaited) ask()
}

/** Settles with what becomes of a link in the head of the page. */
export function addLink(address: string, kind: Partial<HTMLLinkElement>): Promise<unknown> {
  const link = document.createElement('link')
  document.head.append(Object.assign(link, kind, { href: address }))
  return new Promise((resolve, reject) => {
    link.onload = resolve
    link.onerror = () => {
      link.remove()
      reject(new Error(`${address} could not be fetched`))
    }
  })
}

/**
 * Milliseconds without a word of a file after which it counts as lost: its connection may have died while the link to the server
 * lives on.
 */
const patience = 15_000

/** Fetches a file into the browser's store. What an app brings along is there, and can't be fetched. */
async function keepFile(address: string): Promise<void> {
  if (!address.startsWith('http')) return
  const end = new AbortController()
  const timer = setTimeout(() => end.abort(), patience)
  const answer = await fetch(address, { signal: end.signal }).finally(() => clearTimeout(timer))
  if (!answer.ok) throw new Error(`${address}: ${answer.status}`)
  await answer.arrayBuffer()
}

export const fetchFile = (file: string): Promise<unknown> =>
  fetchOnce(file, async (address) => {
    await keepFile(address)
    if (address.endsWith('.css')) await addLink(address, { rel: 'stylesheet' })
  })

// What the page names itself is there, or it wouldn't run.
for (const { src } of globalThis.document?.scripts ?? []) files[src] ??= Promise.resolve()

/** Stands around each import of the built client: `names` are the files that it needs. */
export async function importFetched<Part>(load: () => Promise<Part>, names: string[], importer: string): Promise<Part> {
  await Promise.all(names.map((name) => fetchFile(new URL(name, importer).href)))
  return load()
}
