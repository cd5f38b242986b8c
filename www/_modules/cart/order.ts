// What works the order out and shows it beside the page, which loads behind the first screen.
import { changed } from '../../core/changed'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import '../btnsCheck/btnsCheck'
import '../promos/engine'
import './modules/calculate/calculate'
import './modules/side/drawing'
import { followClock } from './modules/update/clock'
import './modules/update/update'

// A phone has this file before it has its stored cart.
until(
  () => vimo.datas.cart,
  { every: 20 },
  () => {
    followClock()
    // Something may have changed before the order gate was there.
    changed()
  },
)
