import type { EventMessage } from '../protocol'
import { vimo } from '../vimo'
import { pushActions } from './pushActions'
import { phoneShell } from './shell'

/** A push message as the plug-in hands it over. */
export interface PushMessage {
  id?: string | number
  /** The customer tapped it in the phone's tray. */
  wasTapped?: boolean
  /** What a tap on the notice opens, as a record or as its JSON text. */
  onClick?: string | { action?: string; datas?: unknown }
}
export interface PushOptions {
  topic?: string
  /** Gets the token that is known at the time of the registration. */
  onReg?: (token: string | null) => void
  /** Gets every tapped message once. */
  onNotif?: (message: PushMessage) => void
  rootObj?: { _emit: (message: EventMessage) => void }
}

/** The push plug-in of the phone shell. */
export interface PushPlugin {
  /** A phone that hasn't one yet gives nothing, and tells it later as a new one. */
  getToken: (found: (token?: string | null) => void, failed: (error: unknown) => void) => void
  onTokenRefresh: (found: (token: string) => void, failed: (error: unknown) => void) => void
  subscribe: (topic: string) => void
  onMessage: (found: (message: PushMessage) => void, failed: (error: unknown) => void) => void
  logEvent?: (name: string, data?: object) => void
  setProperty?: (key: string, value: string) => void
  setScreenName?: (name: string) => void
}

/** A burst of new tokens is told once, after this long. */
const tokenPause = 500
/** Milliseconds after the app's last start, pause or return in which a tap leads somewhere. */
const tapLife = 20_000

const failed = (error: unknown): void => console.error('push', error)

export function register(options: PushOptions = {}): void {
  const { topic, onReg, onNotif, rootObj = vimo } = options
  const plugin = phoneShell()?.push
  if (!plugin) {
    // Or its shell is slower than the start.
    document.addEventListener('shellready', () => register(options), { once: true })
    return console.log('This device takes no push messages.')
  }
  const state = vimo.mobile.pushNotifications
  state.rootObj = rootObj
  const onToken = (token?: string | null): void => {
    if (!token) return
    state._token = String(token)
    clearTimeout(state._tokenUpdateTimer)
    state._tokenUpdateTimer = setTimeout(sendToken, tokenPause, topic ?? null)
  }
  const steps = [
    () => plugin.onTokenRefresh(onToken, failed),
    () => state._token ?? plugin.getToken(onToken, failed),
    () => plugin.subscribe(topic || vimo.cfg.site.id || 'admin'),
    () => onReg?.(state._token),
    () => plugin.onMessage((message) => onMessage(message, onNotif), failed),
  ]
  for (const step of steps)
    try {
      step()
    } catch (error) {
      failed(error)
    }
}

function sendToken(topic: string | null): void {
  const { rootObj, _token: token } = vimo.mobile.pushNotifications
  const location = vimo.functions.geoLocation._position?.coords ?? false
  rootObj._emit({ module: 'pushNotifications', action: 'tokenUpdate', datas: { topic, token, location } })
}

/** Messages that arrive while the app is open are left to the pages. */
function onMessage(message: PushMessage, onNotif: PushOptions['onNotif']): void {
  const { _notified: handled } = vimo.mobile.pushNotifications
  const { id, wasTapped } = message
  // Those without an id can't be told apart: each is a new one.
  if (!wasTapped || (id && handled.includes(id))) return
  if (id) handled.push(id)
  onNotif?.(message)
}

/** Opens what a tapped message names, if it is one of the places that push messages may open. */
export function onTapped({ onClick }: PushMessage): void {
  if (Date.now() - (vimo.vars.appStatusTime ?? 0) >= tapLife) return
  try {
    const { action, datas } = (typeof onClick === 'string' ? JSON.parse(onClick) : onClick) ?? {}
    pushActions.get(String(action).replace(/^vimo\./, ''))?.(datas)
  } catch (error) {
    console.error('push', error)
  }
}

declare module './shell' {
  interface PhoneShell {
    push?: PushPlugin
  }
}
