import { isDriven } from '../../core/phantom'
import { request } from '../../core/socket'
import { vimo } from '../../core/vimo'
import type { SessionStart } from './protocol'

/** Position attempts after which a phone's session starts without a position. */
const attempts = 3
/** Milliseconds after which it does so anyhow. */
const patience = 10_000

/** The connection whose session is being started: one that has gone meanwhile asks for nothing more. */
let connection = 0
/** The phone has told no position once: later connections don't wait for one. */
let withoutPosition = false

/** Opens or resumes the session; runs at every connection. */
export function startSession(): void {
  connection++
  locate(connection, Date.now(), 0)
}

function locate(started: number, since: number, failures: number): void {
  if (started !== connection) return
  const { geoLocation } = vimo.functions
  const wanted = vimo.cfg.mobile && !geoLocation.disabled && !geoLocation._position?.coords && !isDriven()
  if (!wanted || withoutPosition) return send()
  if (failures >= attempts || Date.now() - since >= patience) {
    withoutPosition = true
    return send()
  }
  let answered = false
  // A watched position answers again with every later fix: only the first answer counts.
  geoLocation.getPosition(() => {
    if (answered) return
    answered = true
    setTimeout(() => locate(started, since, failures + 1), 100)
  })
}

function send(): void {
  const { cfg, datas, functions, vars } = vimo
  const start: SessionStart = {
    sessionid: vars.sessionID,
    siteID: cfg.site.id,
    platform: cfg.mobile ? 'mobileApp' : 'web',
  }
  const { branch, mode } = datas.cart
  if (branch && mode)
    Object.assign(start, { lastOnline: vars._lastSocketLoss, branch, mode, hash: location.hash.replace(/^#!\//, '') })
  if (vars.device) {
    start.device = { ...vars.device, appFQDN: cfg.app.appName }
    const coords = functions.geoLocation._position?.coords
    if (coords) start.device.location = coords
  }
  request('sessions/init', start)
  vimo.system.phantom.call({ action: 'status', step: 'session_init' })
}
