/** A contactless device that is tied to the prepaid account. */
export interface PrepaidDevice {
  id: string
  type: 'accessCard' | 'NFCDevice'
  /** The customer's name for it. */
  name: string
}
/** A device to activate. */
export interface NewDevice {
  type: PrepaidDevice['type']
  /** What is written on it, or read from it. */
  tag: string
  /** May be empty. */
  actcode: string
  name: string
}
export interface PrepaidBalance {
  balance: number | string
}
/** How a refill goes on, then how it ended: only the end has a `result`. */
export interface PrepaidRefillAnswer {
  /** Processing id. */
  id?: string
  status?: string
  result?: string
  authCode?: string
  message?: string
  code?: string
  /** The form field that is at fault. */
  field?: string
}

declare module '../../../../core/protocol' {
  interface FromServer {
    'account/prepaid/getBalance': PrepaidBalance
  }
  interface Requests {
    'account/prepaid/getBalance': { datas: Record<string, never>; reply: PrepaidBalance }
    'account/prepaid/refill': {
      datas: {
        /** The package's price and the value that it brings: "20|25". */
        pkg: string
        /** Id of the card that pays: any of the wallet. */
        card: string
        cvv: string
        /** The device's position, or an empty text. */
        deviceposition: object | ''
      }
      reply: PrepaidRefillAnswer
    }
    'account/prepaid/listDevices': { datas: Record<string, never>; reply: { devices: PrepaidDevice[] } }
    'account/prepaid/activateDevice': {
      datas: NewDevice
      reply: { activationResult?: { result: string; code?: string } }
    }
  }
}
