import { cleanMarkup, loadCleaner } from '../clean'
import { phoneShell } from '../mobile/shell'
import { vimo } from '../vimo'
import { afterOrders, reloadAfterOrders, showMessages } from './control'
import type { ControlEvent } from './protocol'

/** Ends the wait of an order to reconnect. */
let forgetOrder: (() => void) | undefined

/** Whom a customer calls who is shut out: at least by name. */
const support = (): string => vimo.cfg.supportPhone || vimo.datas.siteInfos?.phone || vimo.cfg.site.name

/** Does what the server has ordered, or shows what it has to say. */
export function obey(event: ControlEvent): void {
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
