import { runsAtOnce, tellingMyself, usePart } from '../parts'
import { isKioskInUse } from '../state'
import { vimo } from '../vimo'
import { until } from '../wait'
import type { ControlEvent } from './protocol'

/** Milliseconds before what couldn't be fetched is tried again. */
const patience = 5000

const orders = runsAtOnce(() => import('./orders'))

/** The server's orders and notices on its control channel. */
export function onControl(event: ControlEvent): void {
  // A process that no longer serves this session has no say; before the first answer no process is known.
  if (String(event.pid ?? '') !== String(vimo.vars.svrPID ?? '')) return
  vimo.system.socket.systemevent(event)
  if (vimo.env === 'dev') vimo.log('I', ['system event', event.action, event.datas])
  usePart(orders, ({ obey }) => obey(event))
}

/** What shows the server's messages may still be on its way. Nobody has asked for it, nor is it given up. */
export function showMessages(force?: boolean): void {
  const shown: unknown = tellingMyself(() => vimo.layout.messages.process(force))
  if (shown instanceof Promise) shown.catch(() => setTimeout(showMessages, patience, force))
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
