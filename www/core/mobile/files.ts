import { phoneShell } from './shell'

/** How a file is read; as text when not given. */
export type FileContent = 'dataUrl' | 'binary' | 'buffer'
export interface WriteOptions {
  create?: boolean
}

interface FileWriter {
  onwriteend: (() => void) | null
  onerror: ((error: unknown) => void) | null
  write: (data: string | Blob) => void
}
interface WritableEntry extends FileSystemFileEntry {
  createWriter: (made: (writer: FileWriter) => void, failed: (error: unknown) => void) => void
  remove: (done: () => void, failed: (error: unknown) => void) => void
}

/** The file plug-in of the phone shell. */
export interface FilesPlugin {
  /** The root of the device's persistent file system. */
  root: (found: (folder: FileSystemDirectoryEntry) => void, failed: (error: unknown) => void) => void
  /** The entry at an address that begins with "file://". */
  resolve: (address: string, found: (entry: FileSystemEntry) => void, failed: (error: unknown) => void) => void
}

/**
 * Kept as a promise, so that calls made while the root is still being opened wait for the same
 * one.
 */
let root: Promise<FileSystemDirectoryEntry> | undefined

function openRoot(plugin: FilesPlugin): Promise<FileSystemDirectoryEntry> {
  root ??= new Promise((resolve, reject) => plugin.root(resolve, reject))
  // A failure is forgotten, so the next call asks the plug-in again; the callers already waiting
  // still get the rejection.
  root.catch((error) => {
    console.error('files', error)
    root = undefined
  })
  return root
}

/**
 * The options count only for paths below the root: `resolve` takes none.
 */
async function entryAt(path: string, options: { create?: boolean; exclusive?: boolean }): Promise<WritableEntry> {
  const plugin = phoneShell()?.files
  if (!plugin) throw new Error('This device has no files for the client.')
  if (path.startsWith('file://'))
    return new Promise((resolve, reject) => plugin.resolve(path, (entry) => resolve(entry as WritableEntry), reject))
  const folder = await openRoot(plugin)
  return new Promise((resolve, reject) =>
    folder.getFile(path, options, (entry) => resolve(entry as WritableEntry), reject),
  )
}

export async function read(
  path: string,
  { readAs }: { readAs?: FileContent },
  done?: (content: unknown) => void,
): Promise<void> {
  // An empty file gives an empty text, so `null` means failure alone.
  done?.(await content(path, readAs).catch(() => null))
}

async function content(path: string, readAs?: FileContent): Promise<string | ArrayBuffer | null> {
  const entry = await entryAt(path, { create: false })
  const file = await new Promise<File>((resolve, reject) => entry.file(resolve, reject))
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result)
    reader.onerror = () => reject(reader.error)
    if (readAs === 'dataUrl') reader.readAsDataURL(file)
    else if (readAs === 'binary') reader.readAsBinaryString(file)
    else if (readAs === 'buffer') reader.readAsArrayBuffer(file)
    else reader.readAsText(file)
  })
}

export async function write(
  path: string,
  data: string | Blob,
  options: WriteOptions,
  done?: (failed?: null) => void,
): Promise<void> {
  try {
    // `exclusive` comes last, so that no caller can make an existing file an error; `create` may
    // be overridden.
    const entry = await entryAt(path, { create: true, ...options, exclusive: false })
    await new Promise<void>((resolve, reject) =>
      entry.createWriter((writer) => {
        // Both handlers must be set before `write` starts. The promise settles once, so an
        // `onwriteend` after an error changes nothing.
        writer.onwriteend = () => resolve()
        writer.onerror = reject
        writer.write(data)
      }, reject),
    )
  } catch {
    return done?.(null)
  }
  // Stands outside the `try`: an error thrown by `done` itself must not call it a second time with
  // `null`.
  done?.()
}

export async function remove(path: string, _options: object, done?: (removed: true | null) => void): Promise<void> {
  const removed = await entryAt(path, { create: false })
    .then((entry) => new Promise<void>((resolve, reject) => entry.remove(resolve, reject)))
    .then(
      () => true as const,
      () => null,
    )
  done?.(removed)
}

declare module './shell' {
  interface PhoneShell {
    files?: FilesPlugin
  }
}
