// Helpers that no first screen needs. A file that needs an answer of one at once imports it.
import './functions/cron'
import './functions/emailCheck'
import './functions/featureTests'
import './functions/tables'
import './ui/capslock'
import '../plugins/vimoTables'
import '../plugins/vimoToggle'
