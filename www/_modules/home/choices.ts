// What follows the start screen until branch and mode are chosen, here or at a kiosk.
import './boxes'
import './branchMap'
import './kioskPage'
import './modePage'
import './modules/namePrompt/namePrompt'
import './results'
import { join } from '../../core/late'
import { vimo } from '../../core/vimo'

/** Forgets everything that was chosen and ordered, and loads the page anew. For merchants' scripts. */
function clearSelectedDatas(): void {
  const { cart } = vimo.modules
  cart.empty()
  Object.assign(vimo.datas.cart, { mode: null, branch: null, duetime: null })
  cart.saveNow()
  location.hash = '#!/home'
  location.reload()
}

join(vimo.modules.home, { clearSelectedDatas })

declare module '../../core/vimo' {
  interface HomeModules {
    clearSelectedDatas: typeof clearSelectedDatas
  }
}
