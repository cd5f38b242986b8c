import { isKiosk } from '../../core/state'
import { vimo } from '../../core/vimo'

/** The ways in which this device can have an order sent to a branch. At a table, the order has to know which one. */
export function possibleModes(branch: string | null): string[] {
  const { inhouse_config } = vimo.datas.cart
  const offered = vimo.modules.system.getAvailableModes({ branch }).map(({ mode }) => mode)
  return offered.filter((mode) => mode !== 'Inhouse' || isKiosk() || !!inhouse_config)
}
