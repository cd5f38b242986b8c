// Helpers that no first screen needs. A file that needs an answer of one at once imports it.
import { followPage } from './followPage'
import './functions/cron'
import './functions/emailCheck'
import './functions/featureTests'
import './functions/keyboard'
import './functions/language/lists'
import './functions/outside'
import './functions/tables'
import './ui/adProbe'
import './ui/capslock'
import './ui/consoleBanner'
import './ui/messages'
import './ui/viewPort'
import '../plugins/vimoTables'
import '../plugins/vimoToggle'

followPage()
