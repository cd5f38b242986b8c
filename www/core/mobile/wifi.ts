import { $ } from '../dom'
import { network, noWifi } from './network'
import { phoneShell } from './shell'

/** One network that a scan of the plug-in found. */
export interface WifiNetwork {
  SSID: string
}

/** The wifi plug-in of the phone shell. */
interface WifiPlugin {
  isEnabled: (found: (enabled: boolean) => void, failed: (error: unknown) => void) => void
  /** The name of the joined network in quotes, or "0x" when there is none. */
  getCurrentSSID: (found: (name: string) => void, failed: (error: unknown) => void) => void
  startScan: (started: (answer: string) => void, failed: (error: unknown) => void) => void
  getScanResults: (found: (networks: WifiNetwork[]) => void, failed: (error: unknown) => void) => void
}

/** Finds out which network the phone has joined, and which others there are. */
export function readWifi(tell: () => void): void {
  const wifi = phoneShell()!.wifi!
  const status = network._status
  const failed = (error: unknown): void => console.error('wifi', error)
  const scanned = (networks: WifiNetwork[]): void => {
    status.wifi.networks = networks.filter((one) => one.SSID)
    status.wifi.current = status.wifi.networks.find((one) => one.SSID === network._ssid) ?? {}
    network._scanning = false
    tell()
  }
  const scanFailed = (error: unknown): void => {
    network._scanning = false
    failed(error)
  }
  const named = (name: string): void => {
    status.wifi.enabled = Boolean(name) && name !== '0x'
    if (!status.wifi.enabled) return tell()
    network._ssid = name.replace(/^"|"$/g, '')
    $('.currentSSID').text(network._ssid)
    network._scanning = true
    wifi.startScan((answer) => {
      if (answer === 'OK') wifi.getScanResults(scanned, scanFailed)
    }, scanFailed)
  }
  wifi.isEnabled((enabled) => {
    if (enabled) {
      status.wifi.enabled = true
      wifi.getCurrentSSID(named, failed)
    } else {
      status.wifi = noWifi()
      tell()
    }
  }, failed)
}

declare module './shell' {
  interface PhoneShell {
    wifi?: WifiPlugin
  }
}
