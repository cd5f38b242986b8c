import { vimo } from './vimo'

/** A small message to or from the page that frames the client. */
export interface FrameMessage {
  module: string
  action: string
  datas?: unknown
  /** The message belongs to the kiosk shell. */
  _kiosk?: boolean
}

export interface MsgApi {
  send: (message: FrameMessage | string) => void
}

/** Sets up the message channel with the parent frame; without one, what is sent goes nowhere. */
export function startMsgApi(_ready?: (main: unknown) => void): void {
  vimo.msgApi = { send: () => {} }
}

export const parentFrame = {
  /** Asks the host page to scroll to a vertical position of the client's page. */
  scroll(top: number): void {
    const host = globalThis as { parentIFrame?: { scrollTo: (x: number, y: number) => void } }
    host.parentIFrame?.scrollTo(0, top)
  },
}

startMsgApi()
Object.assign(vimo, { startMsgApi, parentFrame })

declare module './vimo' {
  interface Root {
    msgApi: MsgApi
    startMsgApi: typeof startMsgApi
    parentFrame: typeof parentFrame
  }
}
