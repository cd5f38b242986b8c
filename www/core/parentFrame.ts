import { askOutside } from './mobile/shell'
import { runsAtOnce, usePart } from './parts'
import { isFilled } from './state'
import { vimo } from './vimo'

/** A small message to or from the page that frames the client. */
export interface FrameMessage {
  module: string
  action: string
  datas?: unknown
  /** The message belongs to the kiosk shell. */
  _kiosk?: boolean
}

/** What the framing page offers. */
export interface HostInterface {
  msg: (text: string) => unknown
}
/** What the framing page may call. */
export interface Operations {
  [name: string]: (text: unknown) => void
  msg: (text: unknown) => void
}

export interface MsgApi {
  /** Tells the framing page something. Before the channel is ready, and without such a page, nobody hears it. */
  send: (message: FrameMessage | string) => void
  _child?: Operations
  routeEvent?: (message: FrameMessage) => void
  _main?: HostInterface
}

const page = globalThis as typeof globalThis & {
  iframeApi?: unknown
  parentIFrame?: { scrollTo: (x: number, y: number) => void }
}

const channel = runsAtOnce(() => import('./frameChannel'))

/** Opens the message channel with the page that frames this one. Hardly anybody's page has one around it. */
export function startMsgApi(ready?: (main: unknown) => void): void {
  vimo.msgApi = { send() {} }
  if (window.parent === window && !page.iframeApi) return
  usePart(channel, ({ openChannel }) => {
    openChannel(ready).catch((error) => console.error('parent frame', error))
  })
}

/** The pages that the deployment lets frame the client. Browsers write an origin without a final slash. */
export const hostOrigins = (): string[] =>
  (vimo.cfg.settings?.parentOrigins ?? []).map((origin) => origin.replace(/\/$/, '')).filter((origin) => origin !== '*')

/** The browser tells who frames the page; where it doesn't, the page that led here is taken. Empty when nobody can tell. */
export function parentOrigin(): string {
  const [origin] = location.ancestorOrigins ?? []
  return origin ?? (document.referrer && new URL(document.referrer).origin)
}

/**
 * A page that the deployment doesn't list frames the client: it could have a customer order by taps that he means for something
 * above it.
 */
export function isFramedByStranger(): boolean {
  const [origins, origin] = [hostOrigins(), window.parent !== window && parentOrigin()]
  return Boolean(origins.length && origin) && ![...origins, location.origin].includes(origin as string)
}

/** Tells the framing page whose session this is. */
export function tellSession(): void {
  const { user } = vimo.datas
  const { firstname, lastname, email } = user ?? {}
  const datas = isFilled(user) ? { user: { firstname, lastname, email }, isGuest: false } : { user: null }
  vimo.msgApi.send({ module: 'session', action: 'set', datas })
}

/** What the framing page has said before the site options could tell whether it is possible. */
export const early: FrameMessage[] = []
export const isHostWaiting = (): boolean => early.length > 0

export const parentFrame = {
  /** Asks the host page to scroll to a vertical position of the client's page. */
  scroll(top: number): void {
    askOutside(() => page.parentIFrame?.scrollTo(0, top))
  },
}

vimo.msgApi = { send() {} }
Object.assign(vimo, { startMsgApi, parentFrame })

declare module './config' {
  interface Settings {
    /** The pages that may frame the client and exchange messages with it, each as "https://host" in full. */
    parentOrigins?: string[]
  }
}
declare module './vimo' {
  interface Root {
    msgApi: MsgApi
    startMsgApi: typeof startMsgApi
    parentFrame: typeof parentFrame
  }
}
