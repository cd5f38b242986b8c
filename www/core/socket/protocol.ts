import type { Envelope, EventMessage } from '../protocol'
import type { Datas } from '../vimo'

/** What the link adds to every request before it goes out: the message as the server receives it. */
export interface SentMessage extends Omit<EventMessage, 'cback' | 'cbackNoRetry'> {
  cback?: number | string
  sessionid?: string
  siteID?: string
  version?: string
  mobile: boolean
  device?: { uuid: string; serial?: string; fullid?: string }
  appType?: string
  kiosk?: { id?: string }
}

/** A reply or a push as it arrives. */
export interface ReceivedMessage extends Envelope {
  module: string
  action: string
  datas?: unknown
}

/** The server's control channel: action to payload. */
export interface ControlEvents {
  toastr: { type: 'success' | 'info' | 'warning' | 'error'; message: string; title?: string }
  /** The whole record of system messages by id. */
  messages: Datas['messages']
  ipBanned: undefined
  systemUpdateCompleted: undefined
  exitApp: undefined
  restart: undefined
  disconnect: undefined
  reloadPage: undefined
}
/** One order or notice of the control channel. */
export type ControlEvent = {
  [Action in keyof ControlEvents]: {
    /** The sending server process: only the one that serves the session is heard. */
    pid?: number | string | null
    action: Action
    datas?: ControlEvents[Action]
    /** "restart" and "disconnect" don't wait for an order that is being sent. */
    force?: boolean
  }
}[keyof ControlEvents]

/** Names of the Socket.IO events on both ends. */
export const events = { request: 'user.event', reply: 'user.event.return', control: 'system' } as const

/** The message of a name: what "cart/catering/getQuoteDatas" says travels inside an "event" message of the cart. */
export function messageNamed(name: string, content: object): { module: string; action: string; datas?: unknown } {
  const [module = '', action = '', subAction] = name.split('/')
  return subAction === undefined
    ? { module, action, ...content }
    : { module, action: 'event', datas: { module: action, action: subAction, ...content } }
}

/** The name of a message that has come, and what it says. Some servers wrap an answer to a sub-module, others don't. */
export function opened({ module, action, datas, cback }: ReceivedMessage): Pick<ReceivedMessage, 'cback' | 'datas'> & {
  name: string
} {
  const inner = action === 'event' ? (datas as ReceivedMessage | undefined) : undefined
  return inner?.module && inner.action
    ? { name: `${module}/${inner.module}/${inner.action}`, datas: inner.datas ?? null, cback: cback ?? inner.cback }
    : { name: `${module}/${action}`, datas, cback }
}

/** An e-mail address to verify. */
export interface EmailCheck {
  id: number
  value: string
  options: {
    /** Look the address up among the site's customers. */
    checkdb?: boolean
    /** Ask for a suggestion and a reason. */
    checkmg?: boolean
    onDuplicate?: string
    forceMxCheck?: boolean
  }
}
export interface EmailVerdict {
  result: string
  /** Why an address is invalid. */
  code?: string
  dblookup?: 'found' | 'not_found'
  mgres?: { did_you_mean?: string | null; reason?: string | string[] | null }
  mxCheck?: { deliverable?: string; errorDetail?: string }
  value?: string
}

declare module '../protocol' {
  interface Requests {
    /** The server's clock in milliseconds since the epoch. */
    'core/getTime': { datas: undefined; reply: { time?: number; ttl?: number } }
    'core/getUUID': { datas: undefined; reply: string }
    'core/emailCheck': { datas: EmailCheck; reply: EmailVerdict }
    /** The language code that the signed-in customer chose. No answer. */
    'account/setLanguage': { datas: string }
    'pushNotifications/tokenUpdate': {
      datas: { topic: string | null; token: string; location: Record<string, number> | false }
    }
  }
}
