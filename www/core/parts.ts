import { vimo } from './vimo'

/** Loads a part of the client that few customers need; a lost connection gets a second chance. */
export async function fetchPart<Part>(load: () => Promise<Part>): Promise<Part> {
  try {
    return await load()
  } catch {
    await new Promise((resolve) => setTimeout(resolve, 1000))
    return load()
  }
}

/** Opens a dialog that such a part holds; one that can't be had says so. */
export async function openPart<Part>(load: () => Promise<Part>, open: (part: Part) => void): Promise<void> {
  const part = await fetchPart(load).catch((error: Error) => {
    vimo.log('E', `A part of the client could not be loaded: ${error.message}`)
    vimo.toastr('error', '<span vimo-lang="system.unavailable.dialog"></span>')
  })
  if (part) open(part)
}
