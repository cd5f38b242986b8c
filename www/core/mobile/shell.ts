import { vimo } from '../vimo'

/** Identity of the phone, as the shell reports it. */
export interface DeviceRecord {
  platform?: string
  manufacturer?: string
  version?: string
  uuid?: string
  serial?: string
  location?: Partial<GeolocationCoordinates>
}

/**
 * The phone app's shell, as the client uses it: the global `phoneShell`, put there by the app before the page's
 * scripts run. Each service that wraps a plug-in declares that plug-in here. Beside them the shell fires four events
 * on the document: "shellready" once, "pause", "resume" and "backbutton".
 */
export interface PhoneShell {
  device?: DeviceRecord
  /** The preferred language of the phone, such as "fr-CA". */
  preferredLanguage?: (found: (language: string) => void, failed: () => void) => void
  exitApp?: () => void
}

/** The shell, or nothing on the web. Plug-ins can be missing: test for each before its use. */
export const phoneShell = (): PhoneShell | undefined => (globalThis as { phoneShell?: PhoneShell }).phoneShell

/**
 * Asks something of what stands around the client: a phone's shell, the host of a kiosk, a framing page. If it fails at that, at
 * once or later, the page goes on.
 */
export function askOutside(ask: () => unknown): void {
  // No error: each would be reported with a picture of the page, and some of this is asked at every touch.
  const note = (error: unknown): void => vimo.log('W', error)
  try {
    Promise.resolve(ask()).catch(note)
  } catch (error) {
    note(error)
  }
}
