import { usePart } from '../parts'
import type { EventMessage } from '../protocol'
import { vimo } from '../vimo'
import type { ScanRequest } from './barcodes'
import { type BatteryWatcher, battery } from './battery'
import type { FileContent, WriteOptions } from './files'
import type { NfcTag } from './nfc'
import type { PushOptions } from './push'
import { askOutside, phoneShell } from './shell'

const loadPush = (): Promise<typeof import('./push')> => import('./push')
const loadFiles = (): Promise<typeof import('./files')> => import('./files')

/** What the client does with the phone's devices, by way of the shell's plug-ins. Without its plug-in a service is silent. */
export const mobile = {
  battery: battery as BatteryWatcher,

  nfc: {
    /** The reader is on, and its tags are heard. */
    _bound: false,
    _onTagCback: {} as Record<string, (tag: NfcTag) => void>,

    /** Hands every tag that the phone reads to the callback, which replaces an earlier one of the same name. */
    listen(name: string, onTag: (tag: NfcTag) => void): void {
      mobile.nfc._onTagCback[name] = onTag
      usePart(
        () => import('./nfc'),
        ({ enable }) => enable(),
      )
    },
  },

  barcodes: {
    /** Reads a code with the camera. */
    scan(request: ScanRequest): void {
      usePart(
        () => import('./barcodes'),
        ({ scan }) => scan(request),
      )
    },
  },

  pushNotifications: {
    /** Sends the token; the root object unless another is given. */
    rootObj: vimo as { _emit: (message: EventMessage) => void },
    /** Ids of the tapped messages that have been handled. */
    _notified: [] as (string | number)[],
    _token: null as string | null,
    _tokenUpdateTimer: undefined as ReturnType<typeof setTimeout> | undefined,

    /** Registers the phone for push messages. */
    init: (options?: PushOptions): void => usePart(loadPush, ({ register }) => register(options)),
    /** Registers the phone and lets a tapped message open its place in the app. */
    start: (): void => usePart(loadPush, ({ onTapped, register }) => register({ onReg() {}, onNotif: onTapped })),

    logEvent: (name: string, data?: object): void => phoneShell()?.push?.logEvent?.(name, data),
    setProp: (key: string, value: string): void => phoneShell()?.push?.setProperty?.(key, value),
    setScreenName: (name: string): void => phoneShell()?.push?.setScreenName?.(name),
  },

  /** Files of the device. A path is taken below the app's own folder unless it begins with "file://". */
  files: {
    /** Calls back with the content, or with null when there is none. */
    read: (path: string, options: { readAs?: FileContent } = {}, done?: (content: unknown) => void): void =>
      usePart(loadFiles, ({ read }) => read(path, options, done)),
    /** Calls back with nothing, or with null when the file could not be written. */
    write: (path: string, data: string | Blob, options: WriteOptions = {}, done?: (failed?: null) => void): void =>
      usePart(loadFiles, ({ write }) => write(path, data, options, done)),
    /** Calls back with true, or with null when the file could not be removed. */
    remove: (path: string, options: object = {}, done?: (removed: true | null) => void): void =>
      usePart(loadFiles, ({ remove }) => remove(path, options, done)),
  },

  ui: {
    hideStatusBar(): void {
      askOutside(() => phoneShell()?.statusBar?.hide())
    },
  },
}

vimo.mobile = mobile

declare module './shell' {
  interface PhoneShell {
    statusBar?: { hide: () => void }
  }
}
declare module '../vimo' {
  interface Root {
    mobile: typeof mobile
  }
}
