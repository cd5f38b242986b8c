import { askOutside } from '../../core/mobile/shell'

/** The application around an ordering kiosk, as far as orders need it. */
interface KioskHost {
  kioskType?: string
  kioskID?: string
  /** The card terminal beside the screen. */
  payment?: { cfg?: { enabled?: boolean }; messages?: { prepareCard?(): unknown; followInstructions?(): unknown } }
  balance?: { cfg?: { enabled?: boolean } }
  printer?: { print?(ticket: { datas: { text: string } }): unknown }
}

/** Only on kiosks. */
export const kioskHost = (): KioskHost | undefined => (globalThis as { _kiosk?: KioskHost })._kiosk

/** Cards are read by the terminal beside the kiosk. */
export const hasTerminal = (): boolean => Boolean(kioskHost()?.payment?.cfg?.enabled)

/** Has the host tell the customer what he does at the terminal. */
export function tellTerminal(message: 'prepareCard' | 'followInstructions'): void {
  if (hasTerminal()) askOutside(() => kioskHost()?.payment?.messages?.[message]?.())
}
