// What works the order out and shows it beside the page, which loads behind the first screen.
import { changed } from '../../core/changed'
import '../btnsCheck/btnsCheck'
import '../promos/engine'
import './modules/calculate/calculate'
import './modules/side/drawing'
import { followClock } from './modules/update/clock'
import './modules/update/update'

followClock()
// Something may have changed before the order gate was there.
changed()
