import type { MessageOf } from '../../core/protocol'
import { storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'
import { blockDevice } from './deviceBlocked'
import { inactivityTimer } from './inactivity'
import type { SessionAnswer } from './protocol'
import { _signOut } from './signOut'
import { startSession } from './start'

/** The session with the ordering server: who the customer is. */
export const sessions = {
  inactivityTimer,

  routeEvent(message: MessageOf<'sessions'>): void {
    switch (message.action) {
      case 'init':
        return sessions.set(message)
      case 'signout':
        return vimo._signOut()
      case 'userUpdate':
        return
      case 'deviceBlocked':
        return blockDevice(message.datas?.phone)
    }
  },

  /** Applies a session answer. */
  set(_message: { datas: SessionAnswer }): void {},

  /** Keeps the session id for the next start; an empty one makes the following requests go without. */
  saveID(id: string): void {
    vimo.vars.sessionID = id
    vimo.storage.setItem(storeKey('sessionid'), id)
  },
}

vimo.modules.sessions = sessions
vimo._signOut = _signOut
vimo.system.socket.connected = startSession

declare module '../../core/vimo' {
  interface Modules {
    sessions: typeof sessions
  }
  interface Root {
    _signOut: typeof _signOut
  }
  interface Vars {
    sessionID: string | null
    /** Id of the server process that serves the session. */
    svrPID: number | string | null
    /** The server's mark of the latest change of its interface. */
    UIlatestChanges: number
  }
}
