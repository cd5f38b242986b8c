import { cleanMarkup, loadCleaner } from '../clean'
import { phoneShell } from '../mobile/shell'
import { tellingMyself } from '../parts'
import { isKioskInUse } from '../state'
import { vimo } from '../vimo'
import { until } from '../wait'
import type { ControlEvent } from './protocol'

/** Milliseconds before what couldn't be fetched is tried again. */
const patience = 5000

/** Ends the wait of an order to reconnect. */
let forgetOrder: (() => void) | undefined

/** Whom a customer calls who is shut out: at least by name. */
const support = (): string => vimo.cfg.supportPhone || vimo.datas.siteInfos?.phone || vimo.cfg.site.name

/** The server's orders and notices on its control channel. */
export function onControl(event: ControlEvent): void {
  // A process that no longer serves this session has no say; before the first answer no process is known.
  if (String(event.pid ?? '') !== String(vimo.vars.svrPID ?? '')) return
  vimo.system.socket.systemevent(event)
  if (vimo.env === 'dev') vimo.log('I', ['system event', event.action, event.datas])
  switch (event.action) {
    case 'toastr':
      return toast(event.datas)
    case 'exitApp':
      return phoneShell()?.exitApp?.()
    case 'messages':
      vimo.datas.messages = event.datas ?? {}
      showMessages(true)
      return
    case 'restart':
    case 'disconnect':
      vimo.log('L', `RECEIVED ${event.action}${event.force ? ' (FORCED)' : ''} FROM SERVER.`)
      // A second order takes the place of one that still waits: one new connection serves both.
      forgetOrder?.()
      if (event.force) reopen()
      else forgetOrder = afterOrders(reopen)
      return
    case 'reloadPage':
      vimo.log('L', 'RECEIVED reloadPage FROM SERVER.')
      reloadAfterOrders()
      return
    case 'ipBanned':
      alert(vimo.functions.language.getLocale('system.ipBanned').replace('%support%', support))
      return location.reload()
    case 'systemUpdateCompleted':
      return
    default:
      vimo.system.socket.event(event)
  }
}

/** What shows the server's messages may still be on its way. Nobody has asked for it, nor is it given up. */
export function showMessages(force?: boolean): void {
  const shown: unknown = tellingMyself(() => vimo.layout.messages.process(force))
  if (shown instanceof Promise) shown.catch(() => setTimeout(showMessages, patience, force))
}

/** The words may hold formatting; a page that can't load the cleaner shows them bare. */
function toast(datas: Extract<ControlEvent, { action: 'toastr' }>['datas']): void {
  if (!datas) return
  const { type } = datas
  const title = datas.title ?? ''
  const message = datas.message ?? ''
  const show = (): void => {
    if (title) vimo.toastr(type, cleanMarkup(title), cleanMarkup(message))
    else vimo.toastr(type, cleanMarkup(message))
  }
  if (/</.test(title + message)) loadCleaner().then(show)
  else show()
}

/** Runs the step once no order is being sent: at once when none is. Returns what ends the wait early. */
export function afterOrders(then: () => void): () => void {
  const busy = (): boolean =>
    Boolean(vimo.datas.sendingOrder) || (Boolean(vimo.vars.app) && Boolean(vimo.datas.processingorders?.length))
  return until(() => !busy(), { every: 1000 }, then)
}

/** Milliseconds that somebody has to finish his order at a kiosk. */
const kioskPatience = 900_000

/** Loads the page anew once nobody loses an order by it. */
export function reloadAfterOrders(): void {
  const reload = (): void => void afterOrders(() => location.reload())
  until(() => !isKioskInUse(), { every: 1000, limit: kioskPatience }, reload, reload)
}

/** Closes the connection and opens it again; an app client leaves its last answers the time to go out. */
function reopen(): void {
  const [closing, opening] = vimo.vars.app ? [2000, 1000] : [0, 600]
  const close = (): void => {
    vimo.socket?.disconnect()
    setTimeout(() => vimo.socket?.connect(), opening)
  }
  if (closing) setTimeout(close, closing)
  else close()
}
