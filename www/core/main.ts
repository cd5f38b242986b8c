// The system script: the root object, the run-time library, then the feature modules.
import './ahead'
import './vimo'
import './templates'
import './dom'
import './basics'
import './functions/arrays'
import './functions/objects'
import './functions/validate'
import './functions/json'
import './functions/strings'
import './functions/numbers'
import './functions/time'
import './functions/screenshot'
import './functions/financial'
import './functions/phones'
import './functions/language'
import './logs'
import './phantom'
import './datasets'
import './functions/cookies'
import './time/serverClock'
import './socket'
import './socket/hooks'
import './mobile/network'
import './layout'
// The menu is next for nearly everybody.
import './catalogue'
import './names'
import './ui/kit'
import './ui/back'
import './ui/scroll'
import './templates/builders'
import './templates/root'
import './templates/base'
import './templates/nav'
import './templates/notices'
import './ui/widgets'
import './ui/logo'
import './ui/nav'
import './ui/overlays'
import './ui/notifications'
import './forms'
import './functions/errorTracker'
import './functions/geolocation'
import './mobile/mobile'
import './parentFrame'
import '../_modules/system/system'
import '../_modules/sessions/sessions'
import '../_modules/branchs/branchs'
import '../_modules/cart/cart'
import '../_modules/downtime/downtime'
import '../_modules/battery/battery'
import '../_modules/account/account'
import '../_modules/categories/categories'
import '../_modules/checkout/checkout'
import '../_modules/complements/complements'
import '../_modules/home/home'
import '../_modules/loyalty/loyalty'
import '../_modules/orders/orders'
import '../_modules/products/customize/builder/productBuilder'
import '../_modules/products/products'
import '../_modules/promos/promos'
import '../_modules/signin/signin'
import '../_modules/signup/signup'
import '../_modules/stats/stats'
import '../_modules/account/template'
import '../_modules/checkout/template'
import '../_modules/products/template'
import '../themes/default'
import './start'
import { fetchFirstScreen } from '../_modules/system/ahead'
import { fetchAfterwards } from './firstScreen'
import { later } from './late'
import { vimo } from './vimo'
import { nextTask } from './wait'

// The start has been a long task already.
void nextTask().then(fetchFirstScreen)

// Icons that only merchants' templates and the server's messages name.
fetchAfterwards(() => import('../styles/moreIcons.scss'))

/**
 * Kept under a name because it is used twice, for the fetch in advance and for the late member
 * `forms`. A module is evaluated once however often it is imported, so it does not matter which of
 * the two asks first.
 */
const dueTimes = (): Promise<unknown> => import('./functions/timeSelection')
// This may stand before `later` registers `forms`: an `import()` does not evaluate its module
// until the synchronous code here has run, so the late value is in place first and can't overwrite
// the real one.
fetchAfterwards(dueTimes)

/**
 * Shared by members of `vimo.functions`, of the root object and of `vimo.layout`, so fetching it
 * for one of them brings the code of the others too.
 */
const rest = (): Promise<unknown> => import('./rest')
// One by one, because scripts from outside keep helpers of their own here, and look whether they are there.
later(vimo.functions, {
  // Loaders are handed over uncalled; a call here would start the download during the start.
  btnsCheck: () => import('../_modules/cart/order'),
  capslock: rest,
  cron: rest,
  emailCheck: rest,
  featureTests: rest,
  forms: dueTimes,
  keyboard: rest,
  tables: rest,
})
later(vimo, { _consoleMsg: rest, sortObject: rest })
// Added beside the members that `./layout` assigned during the imports above; neither name is
// among those.
later(vimo.layout, { messages: rest, resizeViewPort: rest })
// Whole modules are late here, not single members. The imports above leave these out, and each has
// a loader of its own, so fetching one does not ask for the others.
later(vimo.modules, {
  bugs: () => import('../_modules/bugs/bugs'),
  inhouse: () => import('../_modules/inhouse/inhouse'),
  shipping: () => import('../_modules/shipping/shipping'),
})
fetchAfterwards(rest)
