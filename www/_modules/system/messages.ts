import type { EventMessage, MessageOf } from '../../core/protocol'

export type Message = MessageOf<'system'>
/** A request of this module; the reply goes to the callback. */
export interface Request {
  action: string
  datas?: EventMessage['datas']
  cback?: (datas: never) => void
}
