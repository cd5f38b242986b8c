import { changed } from '../../core/changed'
import { forgetCustomer } from '../../core/customer'
import { $ } from '../../core/dom'
import type { Cart } from '../../core/records'
import { drop, ofCustomer, ofGuest } from '../../core/rules/ownership'
import { currentRoute, isFilled, needsSignin } from '../../core/state'
import { vimo } from '../../core/vimo'
import { endSession } from './start'

const tell = (module: string, action: string): void => vimo.msgApi.send({ module, action })

/** Hands a kiosk that nobody touches back to the next customer. */
export const inactivityTimer = {
  _t: undefined as ReturnType<typeof setTimeout> | undefined,

  /** Starts the idle time anew; runs at every touch. */
  set(): void {
    vimo.mobile.ui.hideStatusBar()
    arm()
    tell('session', 'timerSet')
  },

  /** Resets the page for the next customer; by force even while the present one watches his order leave. */
  _do(force?: boolean): void {
    const { datas, modules } = vimo
    const { cart } = datas
    vimo.mobile.ui.hideStatusBar()
    if (!force && datas.sendingOrder && currentRoute() === 'checkout') {
      tell('screensaver', 'pause')
      vimo.log('L', 'Inactivity timer: an order is being sent, stop.')
      // Once the order has gone through, nobody may touch the page again: the timer goes on.
      return arm()
    }
    tell('screensaver', 'resume')
    tell('session', 'inactive')
    const dropsBranch = Boolean(cart.branch) && Object.keys(datas.branchs).length > 1
    const dropsMode = Boolean(cart.mode) && modules.system.getAvailableModes().length > 1
    drop(cart, ofCustomer | ofGuest)
    vimo.vars.sessionStarted = Date.now()
    // The question for a name stays for the next customer, without what this one has begun to answer.
    $('#kioskaskAnonymousInfosModal input').val('')
    $('.modal.show').modal('hide')
    if (datas.user?.id || hasTraces(cart) || dropsBranch || dropsMode) {
      if (dropsBranch || dropsMode) Object.assign(cart, { mode: null, branch: null } satisfies Partial<Cart>)
      clearPageData()
      vimo.log('L', 'Inactivity timer: signOut.')
      vimo._signOut()
    } else {
      // A sign-in or an order may still be under way.
      endSession()
      forgetCustomer()
      openFirstPage()
    }
  },
}

/** Whoever has taken all dishes out again may still leave companions, promo codes and his seat. */
const hasTraces = ({ code_promo, customers, seatingNumber }: Cart): boolean =>
  !vimo.modules.cart.isEmpty() || customers.length > 1 || isFilled(code_promo) || Boolean(seatingNumber)

function arm(): void {
  const minutes = Number(vimo.cfg.kiosk?.inactivityTimer)
  if (!minutes) return
  vimo.log('L', 'resetting inactivity timer')
  clearTimeout(inactivityTimer._t)
  inactivityTimer._t = setTimeout(() => inactivityTimer._do(), minutes * 60_000)
}

function openFirstPage(): void {
  if (needsSignin()) {
    // The page is drawn anew, without what he has begun to type.
    if (location.hash === '#!/signin') return void vimo.modules.signin.load()
    clearPageData()
    vimo.log('L', 'Inactivity timer: Login is mandatory and user is not logged-in, redirect to #!/signin')
    location.hash = '#!/signin'
  } else {
    const home = `#!/${vimo.modules.home.redirect(true) || 'home'}`
    if (location.hash === home) return
    clearPageData()
    vimo.log('L', 'Inactivity timer: home.redirect().')
    if (!vimo.modules.home.redirect()) location.hash = home
  }
  changed()
}

/** What the former customer looked at. */
function clearPageData(): void {
  vimo._logHistory.length = 0
  vimo._pagesHistory = []
  // Without its products, the list of what has been loaded would hide them from the next customer.
  Object.assign(vimo.datas, { products: {}, divisions_index: {} })
  $('.productPage').remove()
}
