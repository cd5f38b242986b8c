import { isSaidAhead } from '../../core/ahead'
import { visitorLeaves } from '../../core/customer'
import { fetchAgain } from '../../core/fetched'
import { usePart } from '../../core/parts'
import { isDriven } from '../../core/phantom'
import { request } from '../../core/request'
import { afterOrders } from '../../core/socket/control'
import { messageNamed } from '../../core/socket/protocol'
import { currentRoute, isOutdated } from '../../core/state'
import { vimo } from '../../core/vimo'
import { catchingUp } from '../system/outage'
import type { SessionStart } from './protocol'

/** Position attempts after which a phone's session starts without a position. */
const attempts = 3
/** Milliseconds after which it does so anyhow: indoors a phone may need longer than a customer waits. */
const patience = 4000

/** Counts the connections: the start of a session stops once its connection isn't the latest any more. */
let connection = 0
/** The phone has told no position once: later connections don't wait for one. */
let withoutPosition = false

/** The sessions of customers who have left, until the server is known to have heard of it. */
const ended = new Set<string>()

/** Milliseconds that the server has for its first answer; at each further try it has twice the time. */
const answerPatience = 10_000
let tries = 0
let nextTry: ReturnType<typeof setTimeout> | undefined

/** The server has answered: it needn't be asked again, nor told of the sessions that have ended. */
export function answered(): void {
  ended.clear()
  clearTimeout(nextTry)
  tries = 0
}

/**
 * Who may still need the session of a customer who leaves, and hears of that while the page knows him. True: he ends it himself,
 * by `dropSession`.
 */
export const heirs: ((sessionid: string) => boolean)[] = []

/** Ends a session that isn't the page's own any more. */
export function dropSession(id: string): void {
  ended.add(id)
  vimo._socket._emitSend(messageNamed('sessions/signout', {}), id)
}

/**
 * Gives the session up for a new one. A link that seems to be up may be dead, so the id is forgotten in any case and the
 * server is told again at the next connection, which is opened at once.
 */
export function renewSession(isNeeded = false): void {
  const { sessionID } = vimo.vars
  if (sessionID && !isNeeded) ended.add(sessionID)
  if (!isNeeded) request('sessions/signout', undefined)
  vimo.modules.sessions.saveID('')
  vimo._socket.renew()
}

/** Ends the session of a customer who leaves: whoever comes next gets his own. */
export function endSession(): void {
  const { sessionID } = vimo.vars
  const isNeeded = !!sessionID && heirs.some((takes) => takes(sessionID))
  visitorLeaves()
  renewSession(isNeeded)
  vimo.functions.language.forgetChoice()
}

/** What the server sends by itself once a connection has its session. */
export const heldRecords = (): unknown[] => {
  const { branchs, options } = vimo.datas
  return [options, branchs, vimo.modules.promos._datas.promos[vimo.cfg.site.id]]
}

/** The page has missed what the server has told meanwhile. */
function catchUp(former: unknown[]): void {
  fetchAgain()
  usePart(catchingUp, ({ catchUp }) => catchUp(former))
}

/** Opens or resumes the session; runs at every connection. */
export function startSession(): void {
  if (vimo.vars.isBehind) catchUp(heldRecords())
  for (const id of ended) dropSession(id)
  const own = ++connection
  // What is said without a link waits for the next one, which starts a session itself.
  const isOver = (): boolean => own !== connection || !vimo.socket?.connected
  const start = (): void => {
    clearTimeout(limit)
    connection++
    send()
  }
  const goWithout = (): void => {
    if (isOver()) return
    withoutPosition = true
    start()
  }
  const locate = (failures: number): void => {
    if (isOver()) return
    if (withoutPosition || !isPositionMissing()) return start()
    if (failures === attempts) return goWithout()
    let answered = false
    // A watched position answers again with every later fix: only the first answer counts.
    vimo.functions.geoLocation.getPosition(() => {
      if (answered) return
      answered = true
      setTimeout(() => locate(failures + 1), 100)
    })
  }
  const limit = setTimeout(goWithout, patience)
  locate(0)
}

/** Without a session nobody can order. A new connection also leads past one that is dead. */
function askAgain(): void {
  if (!vimo.socket?.connected) return
  vimo.log('W', 'The server has not opened a session, connecting anew.')
  tries++
  vimo._socket.renew()
}

function isPositionMissing(): boolean {
  const { geoLocation } = vimo.functions
  return vimo.cfg.mobile && !geoLocation.disabled && !geoLocation._position?.coords && !isDriven()
}

let isLeaving = false
/** The session of this page has ended in another tab. */
export function startAnew(): void {
  // Without a network there would be no page at all.
  if (isLeaving || !navigator.onLine) return
  isLeaving = true
  afterOrders(() => location.reload())
}

function send(): void {
  const { cfg, datas, functions, vars } = vimo
  if (isOutdated()) return startAnew()
  const start: SessionStart = {
    sessionid: vars.sessionID,
    siteID: cfg.site.id,
    platform: cfg.mobile ? 'mobileApp' : 'web',
  }
  const { branch, mode } = datas.cart
  if (branch && mode) Object.assign(start, { lastOnline: vars._lastSocketLoss, branch, mode, hash: currentRoute() })
  if (vars.device) {
    start.device = { ...vars.device, appFQDN: cfg.app.appName }
    const coords = functions.geoLocation._position?.coords
    if (coords) start.device.location = coords
  }
  if (!isSaidAhead(start)) request('sessions/init', start)
  clearTimeout(nextTry)
  nextTry = setTimeout(askAgain, answerPatience * 2 ** tries)
  vimo.system.phantom.call({ action: 'status', step: 'session_init' })
}
