import { vimo } from '../vimo'
import { phoneShell } from './shell'

export interface NfcTag {
  /** The tag's bytes, or its serial number where the reader gives one. */
  id: number[] | string
  serialNumber?: number[] | string
  /** The id as hexadecimal text. */
  serial?: string
}

type Tag = Omit<NfcTag, 'serial'>
type Listen = (onTag: (tag: Tag) => void, done: () => void, failed: (error: unknown) => void) => void

/** The NFC plug-in of the phone shell. */
export interface NfcPlugin {
  isEnabled: (found: (enabled: boolean) => void) => void
  showSettings: () => void
  /** Stops offering a tag to other phones. */
  unshare: (done: () => void, failed: (error: unknown) => void) => void
  /** Hears tags that hold records. */
  onNdefTag: Listen
  /** Hears all other tags. */
  onTag: Listen
  toHex: (id: NfcTag['id']) => string
}

const recheck = 100
const buzz = 100

let enabling = false

/** Turns the reader on, unless it is on or about to be. While NFC is off, the phone's settings are open for it. */
export function enable(): void {
  const reader = phoneShell()?.nfc
  if (!reader || enabling || vimo.mobile.nfc._bound) return
  enabling = true
  const whenOn = (asked: boolean): void =>
    reader.isEnabled((on) => {
      if (on) return bind(reader)
      if (!asked) reader.showSettings()
      setTimeout(whenOn, recheck, true)
    })
  whenOn(false)
}

function bind(reader: NfcPlugin): void {
  const listen = (): void => {
    const failed = (error: unknown): void => {
      console.error('nfc', error)
      reader.showSettings()
    }
    reader.onNdefTag(onTag, () => {}, failed)
    reader.onTag(onTag, () => {}, failed)
    vimo.mobile.nfc._bound = true
    enabling = false
  }
  // A phone that shares nothing refuses to stop sharing.
  reader.unshare(listen, listen)
}

function onTag(found: Tag): void {
  const id = found.serialNumber || found.id
  const tag: NfcTag = { ...found, id, serial: phoneShell()?.nfc?.toHex(id) }
  navigator.vibrate?.(buzz)
  for (const hear of Object.values(vimo.mobile.nfc._onTagCback))
    try {
      hear(tag)
    } catch (error) {
      vimo.log('E', error)
    }
}

declare module './shell' {
  interface PhoneShell {
    nfc?: NfcPlugin
  }
}
