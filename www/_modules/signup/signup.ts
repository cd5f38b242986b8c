import { type Late, later } from '../../core/late'
import type { EventMessage } from '../../core/protocol'
import { vimo } from '../../core/vimo'

/** Newcomers who open an account, and guests who turn into customers with one. */
const signup = {
  /** Sends a request for a merchant's script. The client's own requests are typed: `request('signup/…')`. */
  emit(message: Pick<EventMessage, 'action' | 'datas' | 'cback'>): void {
    vimo._emit({ module: 'signup', ...message, cbackNoRetry: true })
  },
}

const pages = (): Promise<unknown> => import('./pages')
vimo.modules.signup = later(signup, { routeEvent: pages }, pages)

declare module '../../core/vimo' {
  /** What joins with the answers and the pages. */
  interface SignupModules {}
  interface Modules {
    signup: typeof signup & Late<SignupModules>
  }
}
