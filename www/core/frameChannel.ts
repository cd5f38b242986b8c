import { connect, WindowMessenger } from 'penpal'
import { mask } from './mask'
import { askOutside } from './mobile/shell'
import {
  early,
  type FrameMessage,
  type HostInterface,
  hostOrigins,
  type MsgApi,
  type Operations,
  parentOrigin,
  tellSession,
} from './parentFrame'
import { receiver } from './receiver'
import { hasOptions } from './state'
import { vimo } from './vimo'
import { until } from './wait'

/** A frame-messaging library: takes the client's operations and gives those of the framing page. */
type FrameLibrary = (operations: Operations, options: { debug: boolean }) => Promise<HostInterface>

const page = globalThis as typeof globalThis & {
  /** The frame-messaging library that a hosting page brings along. */
  iframeApi?: FrameLibrary
  _kiosk?: { msgApi?: { routeEvent: (message: FrameMessage) => unknown } }
}

/** Opens the channel, if the framing page is one that the client talks to. */
export async function openChannel(ready?: (main: unknown) => void): Promise<void> {
  const library = frameLibrary()
  if (!library) return
  const api: MsgApi = { send, routeEvent, _child: { msg: (text) => routeEvent(parse(text)) } }
  vimo.msgApi = api
  api._main = await library(api._child!, { debug: false })
  try {
    ready?.(api._main)
  } finally {
    api.send({ module: 'system', action: 'init' })
    // On a slow phone the session begins before the channel, and the first page opens.
    if (vimo.datas.user) tellSession()
    const hash = vimo._pagesHistory?.at(-1)?.data
    if (hash) api.send({ module: 'system', action: 'hashChanged', datas: { hash } })
  }
}

/**
 * The library that leads to the framing page: the hosting page's own, else the client's. None for a page that the
 * deployment doesn't list, since whoever hears the channel gets the customer's name and can change his cart.
 */
function frameLibrary(): FrameLibrary | undefined {
  const origins = hostOrigins()
  const framed = window.parent !== window
  if (page.iframeApi) return !framed || origins.includes(parentOrigin()) ? page.iframeApi : undefined
  if (!framed || !origins.length) return undefined
  const messenger = new WindowMessenger({ remoteWindow: window.parent, allowedOrigins: origins })
  return (methods) => connect<{ msg: HostInterface['msg'] }>({ messenger, methods }).promise
}

/** Whatever the framing page makes of a message, the client goes on. */
async function send(message: FrameMessage | string): Promise<void> {
  try {
    await vimo.msgApi._main?.msg(typeof message === 'string' ? message : write(message))
  } catch (error) {
    console.error('parent frame', error)
  }
}

/** A message that has gone to the server too bears the session's id and more that is nobody else's business. */
const write = ({ module, action, datas }: FrameMessage): string => JSON.stringify({ module, action, datas })

function parse(text: unknown): FrameMessage {
  try {
    return JSON.parse(text as string)
  } catch {
    return text as FrameMessage
  }
}

/** Hands a message of the framing page to the kiosk shell or to the module that it names. */
function routeEvent(message: FrameMessage): void {
  console.log('FRAME EVENT', mask(message))
  if (!message?._kiosk && !hasOptions()) {
    const deliver = (): void => early.splice(0).forEach(route)
    if (early.push(message) === 1) until(hasOptions, { every: 20 }, deliver)
  } else route(message)
}

function route(message: FrameMessage): void {
  try {
    if (message?._kiosk) return askOutside(() => page._kiosk?.msgApi?.routeEvent(message))
    const take = receiver(vimo, message?.module, 'routeMsg') ?? receiver(vimo.modules, message?.module, 'routeMsg')
    if (take) take(message)
    else console.warn('Unrouted FRAME EVENT', mask(message))
  } catch (error) {
    vimo.log('E', error)
  }
}
