import { changed } from '../../core/changed'
import { forgetCustomer, hasAccount } from '../../core/customer'
import { afterContent } from '../../core/firstScreen'
import { shownSession } from '../../core/mask'
import { mend } from '../../core/mend'
import { merge } from '../../core/merge'
import { tellSession } from '../../core/parentFrame'
import { usePart } from '../../core/parts'
import type { MessageOf } from '../../core/protocol'
import type { CustomerRecord } from '../../core/records'
import { request } from '../../core/request'
import { routed } from '../../core/routed'
import { ofCustomer, ofGuest, pick } from '../../core/rules/ownership'
import { isOutdated, storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'
import { withParts } from '../account/fcts'
import { isSigningIn } from '../signin/underWay'
import { inactivityTimer } from './inactivity'
import { _signOut } from './signOut'
import { answered, startAnew, startSession } from './start'

/** Days for which the session id is kept. */
const keptFor = 30

type Answer = MessageOf<'sessions'> & { action: 'init' }

/** The session with the ordering server: who the customer is. */
const sessions = {
  inactivityTimer,

  routeEvent: routed<'sessions'>({
    init(_datas, message) {
      sessions.set(message)
    },
    signout() {
      // A tab that has slept hears of it when the next customer may be there.
      if (isOutdated()) startAnew()
      else vimo._signOut()
    },
    userUpdate(changes) {
      if (!vimo.datas.user) return
      mend(merge(vimo.datas.user, changes))
      if (location.hash === '#!/account') vimo.modules.account.base.show.redraw()
      changed()
    },
    deviceBlocked(datas) {
      usePart(
        () => import('./deviceBlocked'),
        ({ blockDevice }) => blockDevice(datas?.phone),
      )
    },
  }),

  /** Applies a session answer. */
  set(message: Answer): void {
    const { cfg, vars } = vimo
    const answer = message.datas
    // The server is asked again by and by.
    if (!answer?.sessionid) return vimo.log('W', 'The server has answered without a session.')
    answered()
    if (joinOtherTab(answer.sessionid)) return
    vimo.socketStatus = 'Connected'
    vimo._socket.isOnline()
    vimo.mobile.ui.hideStatusBar()
    if (answer.pid !== undefined && answer.pid !== vars.svrPID) {
      if (answer.UIlatestChanges !== undefined) vars.UIlatestChanges = answer.UIlatestChanges
      vars.svrPID = answer.pid
    }
    if (answer.geoip) cfg.user.geoip = answer.geoip
    const isOther = answer.sessionid !== vars.sessionID
    if (isOther)
      vimo.log(
        'L',
        `sessions.set datas.sessionid!=vars.sessionID, ${shownSession(answer.sessionid)}!=${shownSession()}`,
      )
    if (answer.signedIn === false) vimo.log('L', 'sessions.set datas.signedIn === false')
    if (isOther || answer.signedIn === false) afterContent(() => setTimeout(() => vimo._signOut(true), 10))
    const wasMembers = !!vars.sessionID && vimo.storage.getItem(storeKey('account.sessionid')) === vars.sessionID
    sessions.saveID(answer.sessionid)
    const { cart, user: former } = vimo.datas
    // A guest has no id before he has said who he is.
    const wasGuest = cart.guest
    applyCustomer(message, isOther, wasMembers)
    const { system } = vimo.modules
    system.developper.check()
    // What the page shows may be the former customer's.
    const isNew = former?.id ? former.id !== answer.user?.id : wasGuest && !cart.guest
    if (isNew && system.hashChanged_bound) system.showAgain()
    tellSession()
    changed()
  },

  /**
   * Keeps the session id for the next start; with an empty one the following requests go without. Another tab's session stays
   * there, unless somebody signs in here.
   */
  saveID(id: string, isSignin = false): void {
    const isOthers = !isSignin && !!otherTabs()
    const account = storeKey('account.sessionid')
    // A session that has ended leaves nothing behind.
    if (id !== vimo.vars.sessionID && vimo.storage.getItem(account) === vimo.vars.sessionID)
      vimo.storage.removeItem(account)
    vimo.vars.sessionID = id
    if (isOthers) return
    if (id) vimo.functions.cookies.write('sessionID', id, keptFor)
    else vimo.functions.cookies.erase('sessionID')
    vimo.storage.setItem(storeKey('sessionid'), id)
    vimo.stats.trackJS.metadata.add('sessionID', shownSession())
  },
}

/** The session that another tab has begun since this one has had its own. */
function otherTabs(): string | undefined {
  const stored = vimo.storage.getItem(storeKey('sessionid'))
  return stored && stored !== vimo.vars.sessionID ? stored : undefined
}

/** Two tabs that start at once would each have a session of their own: the second one joins the first. */
function joinOtherTab(own: string): boolean {
  const { datas, vars } = vimo
  const other = otherTabs()
  if (!other || other === own || datas.user?.id || datas.cart.guest) return false
  vars.sessionID = other
  vimo._socket.renew()
  return true
}

/** The last customer whom the server has named, with the language of his record. */
let told = ''

/**
 * The page speaks another language than the customer's record, of which the server has nothing new to tell: he has chosen it
 * while the link was away.
 */
function isLanguageLost({ id, language = '' }: CustomerRecord): boolean {
  const { cfg } = vimo
  const former = told
  told = `${id} ${language}`
  return told === former && cfg.supportedLanguages.system.includes(language) && language !== cfg.language
}

function applyCustomer(message: Answer, isOtherSession: boolean, wasMembers: boolean): void {
  const { datas, functions, modules } = vimo
  const { user } = message.datas
  const { cart } = datas
  // The link was lost after the server had let him in: this is the answer that he waits for.
  if (isSigningIn() && hasAccount(user ?? {})) {
    const answer = { result: 'success', user }
    return modules.signin.routeEvent({ module: 'signin', action: 'signin', datas: answer })
  }
  const former = datas.user
  // At the start of the page nobody is known yet, but the stored cart belongs to the stored session.
  const same = former ? former.id !== undefined && former.id === user?.id : !isOtherSession
  // The session may have ended while the page was closed.
  if (former ? former.id && !same : wasMembers && (isOtherSession || !user)) forgetCustomer()
  datas.user = {}
  if (!user) {
    if (cart.guest && cart.branch) modules.signin.getGuestID._init({ branch: cart.branch })
    return
  }
  if (isLanguageLost(user)) {
    user.language = vimo.cfg.language
    request('account/setLanguage', user.language)
  }
  if (user.language) functions.language.change(user.language)
  // What belongs to it may have come before it.
  datas.user = withParts(user, former)
  if (user.type === 'guest') cart.guest = true
  // An e-mail to the customer's address has come back: he is asked to mend it, until he has, also in another tab.
  if ([user, former].some((one) => one?.bounced?.status?.id)) modules.account.validateEmailAddress.display()
  // A customer who only lost the connection for a moment, or loaded the page anew, would have to choose his address again, and see
  // no delivery fee until then.
  const kept = same ? pick(cart, ofCustomer | ofGuest) : {}
  modules.signin.routeEvent({ ...message, module: 'signin', action: 'signinUnattended' })
  Object.assign(cart, kept, user.type === 'guest' ? { guest: true } : {})
  modules.account.checkPhone()
  const phone = modules.account.getUserPhone()
  const complete = user.firstname && user.lastname && phone !== '' && phone.number
  if (!cart.guest && !complete) modules.account.options.init({ pleaseConfirm: true })
}

vimo.modules.sessions = sessions
vimo._signOut = _signOut
vimo.system.socket.connected = startSession

declare module '../../core/vimo' {
  interface Modules {
    sessions: typeof sessions
  }
  interface Root {
    _signOut: typeof _signOut
  }
  interface Vars {
    sessionID: string | null
    /** Id of the server process that serves the session. */
    svrPID: number | string | null
    /** The server's mark of the latest change of its interface. */
    UIlatestChanges: number
  }
}
