/**
 * What the client and the ordering server say to each other. Each module declares its messages in its `protocol.ts`;
 * the client and the demo server import the same types.
 */

/** Messages that the server sends unasked or answers to a module: "module/action" to payload. */
export interface FromServer {}
/** Requests of the client: "module/action" to payload and reply. */
export interface Requests {}

/** What a message of the server may carry beside its payload. */
export interface Envelope {
  /** The callback id of the request that this answers. */
  cback?: number | string
  /** The server's clock when it sent the message: a date text or milliseconds since the epoch. */
  time?: number | string
  /** The server node that serves the session, in a session answer. */
  nodename?: string
  /** The module that has asked, in the answer to a branch search. */
  refModule?: string
}

type Message<Name, Datas> = Name extends `${infer Module}/${infer Action}`
  ? Envelope & { module: Module; action: Action; datas: Datas }
  : never
type AnyMessage = { [Name in keyof FromServer]: Message<Name, FromServer[Name]> }[keyof FromServer]
/** The messages that the `routeEvent` of one module gets: a union that a switch on `action` narrows. */
export type MessageOf<Module extends string> = Extract<AnyMessage, { module: Module }>

/** The payload of a request, by its "module/action" name. */
export type DatasOf<Name extends keyof Requests> = Requests[Name] extends { datas: infer Datas } ? Datas : undefined
/** The reply to a request, by its "module/action" name. */
export type ReplyOf<Name extends keyof Requests> = Requests[Name] extends { reply: infer Reply } ? Reply : undefined

/** A request as a module hands it to the link, which adds the session, site, version and device. */
export interface EventMessage {
  module: string
  action: string
  datas?: unknown
  /** Takes every reply to the request; the link puts an id in its place. */
  cback?: ((datas: never, time?: number | string) => void) | number | string
  /** Don't send again after a reconnection: for requests that charge or create something. */
  cbackNoRetry?: boolean
}
