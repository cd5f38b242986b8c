import { countsZones } from '../../core/rules/delivery'
import { vimo } from '../../core/vimo'

/** A delivery of this site goes by the zones of its branches; without them, every branch sends to every address. */
export const hasZones = (): boolean =>
  countsZones({ options: vimo.datas.options, isShop: vimo.cfg.site.mode === 'retail' })
