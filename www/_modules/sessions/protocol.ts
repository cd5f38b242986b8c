import type { GeoIp } from '../../core/config'
import type { CustomerRecord } from '../../core/records'

/** What the client says of itself at every connection. */
export interface SessionStart {
  /** The kept session id, which the server resumes; none on a first start and on a kiosk. */
  sessionid: string | null
  siteID: string
  platform: 'mobileApp' | 'web'
  /** With a branch and a mode in the cart: device time in milliseconds of the last loss of the connection. */
  lastOnline?: number | null
  branch?: string
  mode?: string
  /** The page's route without its "#!/". */
  hash?: string
  /** The phone shell's device record with the app's identifier and the position. */
  device?: Record<string, unknown>
}

/** Who the customer is, as the server knows it. */
export interface SessionAnswer {
  /** The server process that serves the session. */
  pid?: number | string
  /** Marks the latest change of the server's interface. */
  UIlatestChanges?: number
  geoip?: GeoIp
  sessionid: string
  signedIn?: boolean
  /** Absent when nobody is signed in. */
  user?: CustomerRecord
}

declare module '../../core/protocol' {
  interface Requests {
    /** Answered by the message "sessions/init", then by the pushes that start the page. */
    'sessions/init': { datas: SessionStart }
    'sessions/signout': { datas: undefined }
  }
  interface FromServer {
    'sessions/init': SessionAnswer
    'sessions/signout': undefined
    /** The fields of the customer record that changed. */
    'sessions/userUpdate': Partial<CustomerRecord>
    'sessions/deviceBlocked': { phone?: string } | undefined
  }
}
