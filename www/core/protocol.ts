/**
 * What the client and the ordering server say to each other. Each module declares its messages in its `protocol.ts`;
 * the client and the demo server import the same types.
 */

/**
 * Messages that the server sends unasked or answers to a module: "cart/save" to payload. That of a sub-module bears the
 * name of its parent too: "cart/catering/quoteClosed".
 */
export interface FromServer {}
/** Requests of the client, named in the same way: payload and reply. */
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

/** The name by which a message calls its taker: the last part of "cart/catering". */
type OwnName<Receiver> = Receiver extends `${string}/${infer Sub}` ? Sub : Receiver
type MessageTo<Receiver extends string, Name, Datas> = Name extends `${Receiver}/${infer Action}`
  ? Action extends `${string}/${string}`
    ? never // The sub-module's.
    : Envelope & { module: OwnName<Receiver>; action: Action; datas: Datas }
  : never
/** The messages to one module ("cart") or sub-module ("cart/catering"): a union that a switch on `action` narrows. */
export type MessageOf<Receiver extends string> = {
  [Name in keyof FromServer]: MessageTo<Receiver, Name, FromServer[Name]>
}[keyof FromServer]

/** The payload of a request, by its name. */
export type DatasOf<Name extends keyof Requests> = Requests[Name] extends { datas: infer Datas } ? Datas : undefined
/** The reply to a request, by its name. */
export type ReplyOf<Name extends keyof Requests> = Requests[Name] extends { reply: infer Reply } ? Reply : undefined

/** A request as a module hands it to the link, which adds the session, site, version and device. */
export interface EventMessage {
  module: string
  action: string
  datas?: unknown
  /** Takes every reply to the request; the link puts an id in its place. */
  cback?: ((datas: never, time?: number | string) => void) | number | string
  /** The module that takes the answer, where several ask the same. */
  refModule?: string
  /** Don't send again after a reconnection: for requests that charge or create something. */
  cbackNoRetry?: boolean
}
