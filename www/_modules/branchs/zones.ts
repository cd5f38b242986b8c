import { vimo } from '../../core/vimo'
import { countsZones } from '../cart/rules/carriers'

/** A delivery of this site goes by the zones of its branches; without them, every branch sends to every address. */
export const hasZones = (): boolean =>
  countsZones({ options: vimo.datas.options, isShop: vimo.cfg.site.mode === 'retail' })
