// What works the order out and shows it beside the page, which loads behind the first screen.
import { changed } from '../../core/changed'
import { vimo } from '../../core/vimo'
import { nextTask, until } from '../../core/wait'
import '../btnsCheck/btnsCheck'
import '../promos/engine'
import './modules/calculate/calculate'
import './modules/side/drawing'
import { followClock } from './modules/update/clock'
import './modules/update/update'

// A phone has this file before it has its stored cart. To run the file is a long task by itself.
until(
  () => vimo.datas.cart,
  { every: 20 },
  async () => {
    await nextTask()
    followClock()
    // Something may have changed before the order gate was there.
    changed()
  },
)
