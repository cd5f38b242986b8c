/*
 * Drives the session module through the entry points that the page uses: routeEvent, _signOut,
 * socket.connected and the inactivity timer. Before each test a site is built anew in which most
 * neighbours are mocks, with fake timers, so a test has to move the clock itself before delayed
 * work runs. Server answers go in through answer(); what the page says is read from sent for
 * requests, toParent for the surrounding page and the socket's emit. Some state lives in modules
 * and outlasts a test, such as heirs and the last language told for a customer, so a test that
 * adds to heirs takes its entry out again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import '../../core/time/serverClock'
import '../../core/functions/cookies'
import { onCustomerLeaves } from '../../core/customer'
import { digest } from '../../core/mask'
import type { CustomerRecord } from '../../core/records'
import { openStore } from '../../core/storage'
import '../../core/socket'
import '../../core/socket/hooks'
import '../../core/ui/kit'
import { vimo } from '../../core/vimo'
import '../account/account'
import '../home/home'
import '../signin/signin'
import { signinAnswered, signinAsked } from '../signin/underWay'
import '../system/lastOrdered'
import type { SessionAnswer } from './protocol'
import './sessions'
import { heirs } from './start'

const { sessions } = vimo.modules
const sent = vi.fn()
const toParent = vi.fn()
const tracked = vi.fn()
const dialog = vi.fn()
const ofModule = vi.fn()
// Registered once for the whole run; between tests only its recorded calls are cleared.
onCustomerLeaves(ofModule)
/**
 * Reduces recorded messages to "module/action", so that a test can compare their order without
 * their data.
 */
const names = (calls: typeof sent): string[] => calls.mock.calls.map(([one]) => `${one.module}/${one.action}`)

/** The session module by itself: its neighbours only note that they were called. */
beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  localStorage.clear()
  location.hash = '#!/home'
  // Makes an object with a new mock under each given name.
  const quiet = (...members: string[]): object => Object.fromEntries(members.map((member) => [member, vi.fn()]))
  openSite({
    cfg: { app: { appName: 'shop' }, user: { geoip: null } },
    vars: { sessionID: null, svrPID: null, _lastSocketLoss: 5, device: false },
    datas: { user: null, cart: { customers: [], branch: null, mode: null } },
    storage: openStore('test'),
    _logHistory: [],
    _emit: sent,
    socket: { connected: true, sendBuffer: [], ...quiet('connect', 'disconnect', 'emit') },
    msgApi: { send: toParent },
    mobile: { ui: quiet('hideStatusBar') },
    stats: { trackJS: { metadata: { add: tracked } }, track: { account: quiet('signout') } },
    functions: {
      btnsCheck: vi.fn(),
      language: quiet('change', 'forgetChoice', 'parseLocales'),
      geoLocation: { disabled: false, _position: null, getPosition: vi.fn() },
    },
    modules: {
      account: {
        ...quiet('checkPhone'),
        options: { init: dialog },
        // Reads the present user at each call, so a record with an empty phone gives an empty
        // number and counts as incomplete.
        getUserPhone: () => ({ number: vimo.datas.user?.phone }),
      },
      branchs: quiet('clearSelected'),
      cart: { ...quiet('empty', 'saveNow'), isEmpty: () => true, side: quiet('display') },
      categories: quiet('hide'),
      downtime: quiet('check'),
      home: { redirect: () => false },
      signin: {
        removeGuestReferences: vi.fn(),
        showInHeader: vi.fn(),
        getGuestID: quiet('_init'),
        // What a sign-in does to the cart.
        routeEvent: () =>
          Object.assign(vimo.datas.cart, { userAddress: null, guest: undefined, guestAddress: undefined }),
      },
      system: { _tpls: {}, getAvailableModes: () => [], developper: quiet('check') },
    },
  })
  // Added with Object.assign because the imported modules have already put members on these
  // objects, such as socket.connected, which the tests call.
  Object.assign(vimo.layout, { nav: quiet('_do'), setLogo: vi.fn() })
  Object.assign(vimo.system, { phantom: quiet('call') })
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * A key given as undefined also replaces the default: { sessionid: undefined } makes an answer
 * without a session.
 */
const answer = (datas: Partial<SessionAnswer> = {}): void =>
  sessions.routeEvent({ module: 'sessions', action: 'init', datas: { sessionid: 'secret-id', ...datas } })
/**
 * Complete on purpose: with both names and a phone the dialog stays closed, until a test takes one
 * of them out.
 */
const customer: CustomerRecord = { id: 'c1', firstname: 'Ann', lastname: 'Roy', email: 'a@b.ca', phone: '4185550100' }

test('the session id is kept for the next start; outsiders and logs get its digest only', () => {
  answer({ pid: 7, UIlatestChanges: 3, geoip: { country: 'CA' } })
  expect(vimo.vars).toMatchObject({ sessionID: 'secret-id', svrPID: 7, UIlatestChanges: 3 })
  expect(vimo.cfg.user.geoip).toEqual({ country: 'CA' })
  expect(vimo.storage.getItem('vimo.demo.sessionid')).toBe('secret-id')
  expect(document.cookie).toContain('sessionID=secret-id')
  expect(tracked).toHaveBeenCalledWith('sessionID', digest('secret-id'))
  expect(JSON.stringify(vi.mocked(vimo.log).mock.calls)).not.toContain('secret-id')
  // The page had no session id, so this answer counts as another session and sessions.set plans
  // _signOut(true) 10 ms later. Nothing of it may show before the clock moves.
  expect(vimo.layout.nav._do).not.toHaveBeenCalled()
  vi.advanceTimersByTime(10)
  expect(vimo.layout.nav._do).toHaveBeenCalledTimes(1)
  // An empty record means that nobody is signed in; null means that the server has not answered
  // yet.
  expect(vimo.datas.user).toEqual({})
})

test('the customer is asked for what his record lacks, a guest never', () => {
  answer({ user: customer })
  expect(dialog).not.toHaveBeenCalled()
  // The message is compared as a whole, so passing on the id or the phone as well would fail here.
  expect(toParent).toHaveBeenLastCalledWith({
    module: 'session',
    action: 'set',
    datas: { user: { firstname: 'Ann', lastname: 'Roy', email: 'a@b.ca' }, isGuest: false },
  })
  answer({ user: { ...customer, phone: '' } })
  expect(dialog).toHaveBeenCalledWith({ pleaseConfirm: true })
  answer({ user: { id: 'g', type: 'guest' } })
  // Still the one call from the empty phone: the guest has neither names nor phone, but cart.guest
  // is set before completeness is looked at.
  expect(dialog).toHaveBeenCalledTimes(1)
  expect(vimo.datas.cart.guest).toBe(true)

  // cart.guest is still true from the answer before. With a branch in the cart, an answer that
  // names nobody then asks for the guest's id for that branch.
  vimo.datas.cart.branch = 'b'
  answer()
  expect(vimo.modules.signin.getGuestID._init).toHaveBeenCalledWith({ branch: 'b' })
})

test('whoever is let in while the link is away gets his answer with the next one, and stays signed in', () => {
  const signin = vi.fn()
  Object.assign(vimo.modules.signin, { routeEvent: signin })
  answer()
  signinAsked()
  // An answer without a user is not the one that the sign-in waits for, so nothing is handed on.
  answer()
  expect(signin).not.toHaveBeenCalled()
  const user = { ...customer, type: 'user' as const }
  answer({ user })
  // Exactly one call: the answer is passed on as a successful sign-in and applyCustomer returns
  // there, without the "signinUnattended" that a known customer otherwise causes.
  expect(signin.mock.calls).toEqual([[{ module: 'signin', action: 'signin', datas: { result: 'success', user } }]])
  // Closes what signinAsked has opened; as long as isSigningIn holds, an answer with an account
  // takes that short way.
  signinAnswered()
})

test('the notice of an address that does not work goes once its customer has mended it in another tab', () => {
  const display = vi.fn()
  Object.assign(vimo.modules.account, { validateEmailAddress: { display } })
  const bounced = { status: { id: '550' } }
  // The notice is displayed when the new record or the one before it has bounced. The first answer
  // has it itself (1), the second follows a bounced record and lets the notice go (2), the third
  // has it on neither side (still 2).
  for (const [user, times] of [
    [{ ...customer, bounced }, 1],
    [customer, 2],
    [customer, 2],
  ] as const) {
    answer({ user: { ...user } })
    expect(display).toHaveBeenCalledTimes(times)
  }
})

test('a short outage takes no address from the customer; another customer finds nothing of him', () => {
  answer({ user: customer })
  vimo.datas.cart.userAddress = 'home'
  Object.assign(vimo.datas, { userFavs: { a: {} }, userOrders: { b: {} }, lastOrderedProducts: { 0: {} } })
  // The server tells them in a message of their own, which may come before its answer.
  const addresses = { home: { id: 'home' } }
  // A new object, so that the addresses do not end up in the customer record that the tests share.
  vimo.datas.user = { ...vimo.datas.user, addresses }
  // Same id as before, so the address is picked from the cart before the sign-in event sets it to
  // null, and put back after it.
  answer({ user: { ...customer } })
  expect(vimo.datas.cart.userAddress).toBe('home')
  expect(vimo.datas).toMatchObject({ userFavs: { a: {} }, user: { addresses } })
  // With c2 after c1 nothing is picked from the cart, and forgetCustomer runs the handlers that
  // clear the records.
  answer({ user: { ...customer, id: 'c2' } })
  expect(vimo.datas.cart.userAddress).toBeNull()
  expect(vimo.datas.user).not.toHaveProperty('addresses')
  expect(vimo.datas).toMatchObject({ userOrders: {}, lastOrderedProducts: {} })
  expect(vimo.datas).not.toHaveProperty('userFavs')
})

test('a language that was chosen while the link was away stays, and the server hears of it; one chosen elsewhere is taken', () => {
  const { change } = vimo.functions.language
  vimo.cfg.supportedLanguages = { system: ['en_CA', 'fr_CA'] }
  // Plays one reconnection and returns the language applied last, then the requests sent, each as
  // "action datas".
  const comeBack = (language: string): unknown[] => {
    sent.mockClear()
    // A copy, because a lost language is written into the record that came with the answer.
    answer({ user: { ...customer, language } })
    return [vi.mocked(change).mock.lastCall?.[0], sent.mock.calls.map(([{ action, datas }]) => `${action} ${datas}`)]
  }
  expect(comeBack('en_CA')).toEqual(['en_CA', []])
  // change is a mock and leaves cfg.language alone, so the choice made during the outage is set by
  // hand. The server then repeats "c1 en_CA", which is no news, and the page's fr_CA wins and is
  // sent.
  vimo.cfg.language = 'fr_CA'
  expect(comeBack('en_CA')).toEqual(['fr_CA', ['setLanguage fr_CA']])
  // The record now says fr_CA where it said en_CA last time. That is news from the server, so it
  // is applied and nothing is sent back.
  expect(comeBack('fr_CA')).toEqual(['fr_CA', []])
  // The page hears of another choice before the next connection.
  sessions.routeEvent({ module: 'sessions', action: 'userUpdate', datas: { language: 'en_CA' } })
  // The last answer said fr_CA, so en_CA is news again and is taken, although cfg.language is
  // still fr_CA.
  expect(comeBack('en_CA')).toEqual(['en_CA', []])
})

test.each([
  ['the session that the device has kept', 'secret-id', 'home'],
  ['another session', 'former-id', null],
])('after a reload the chosen address is still that of the order in %s', (_, sessionID, userAddress) => {
  // No user is known yet, so only the session id tells whose cart this is. The answer brings
  // "secret-id": equal to it, the address is kept; with "former-id" it stays null after the
  // sign-in event.
  vimo.vars.sessionID = sessionID
  vimo.datas.cart.userAddress = 'home'
  answer({ user: customer })
  expect(vimo.datas.cart.userAddress).toBe(userAddress)
})

test.each([
  ['of a customer is over', 'kept', { sessionid: 'next', signedIn: false }, 1],
  ['has forgotten its customer', 'kept', { sessionid: 'kept', signedIn: false }, 1],
  ['goes on', 'kept', { sessionid: 'kept', user: customer }, 0],
  ['of somebody without an account is over', 'older', { sessionid: 'next', signedIn: false }, 0],
])('a stored order begins without its customer when the session %s', (_, ofAccount, datas, times) => {
  vimo.vars.sessionID = 'kept'
  // Must equal vars.sessionID, or the page would take it for the session of another tab and join
  // that one.
  vimo.storage.setItem('vimo.demo.sessionid', 'kept')
  // Tells whether the stored session was that of an account. With "older" it is not the kept
  // session, so nobody is forgotten even though the session is over.
  vimo.storage.setItem('vimo.demo.account.sessionid', ofAccount)
  answer(datas)
  // The clock has not moved, so the delayed _signOut(true) has no part in this count.
  expect(ofModule).toHaveBeenCalledTimes(times)
})

test('the page is shown anew to whoever else signs in on the session, also after a guest without an id', () => {
  const shown = vi.fn()
  // showAgain is called only once hashChanged_bound is set.
  Object.assign(vimo.modules.system, { hashChanged_bound: true, showAgain: shown })
  const shows = (datas?: Partial<SessionAnswer>): number => {
    shown.mockClear()
    answer(datas)
    return shown.mock.calls.length
  }
  // Nobody before and nobody now: there is no former customer whose page could still be showing.
  expect(shows()).toBe(0)
  vimo.datas.cart.guest = true
  expect(shows()).toBe(0)
  expect(shows({ user: { id: 'g', type: 'guest' } })).toBe(0)
  // A guest who has given his name but has no id. There is no id to compare, so the change shows
  // only in cart.guest, true before the answer and undefined after it.
  vimo.datas.user = { firstname: 'Guy' }
  expect(shows({ user: customer })).toBe(1)
  expect(shows({ user: { ...customer } })).toBe(0)
  // c2 follows c1, so the ids alone decide.
  expect(shows({ user: { ...customer, id: 'c2' } })).toBe(1)
})

test('an update of the customer record changes what it names', () => {
  const update = (datas: Partial<CustomerRecord>): void =>
    sessions.routeEvent({ module: 'sessions', action: 'userUpdate', datas })
  update({ email: 'early@b.ca' })
  // Before the first answer there is no record to change, and the update is dropped rather than
  // taken for a whole customer.
  expect(vimo.datas.user).toBeNull()
  answer({ user: { ...customer, addresses: { one: { id: 'one', zipcode: 'G1R' } } } })
  // The merge goes into the nested address: one gets the new zipcode and keeps its id.
  update({ email: 'new@b.ca', addresses: { one: { zipcode: 'H2X' } } })
  expect(vimo.datas.user).toMatchObject({ firstname: 'Ann', email: 'new@b.ca' })
  expect(vimo.datas.user!.addresses).toEqual({ one: { id: 'one', zipcode: 'H2X' } })
})

test.each([
  ['a customer but the address of his account', 'user', 'a@b.ca'],
  ['a guest, who has no account', 'guest', ''],
])('a sign-out leaves nothing behind of %s', (_, type, known) => {
  document.body.innerHTML = '<input name="signin.email"><input name="signin.password" value="secret">'
  answer({ user: { ...customer, type } })
  // Lets the delayed _signOut(true) of the first answer run now, so that it cannot fall into the
  // sign-out under test.
  vi.advanceTimersByTime(10)
  Object.assign(vimo.datas, {
    userFavs: { a: {} },
    lastOrderedProducts: { 0: {} },
    facebook: {},
    options: { prepay: { enabled: '1', userBalance: 12 } },
  })
  Object.assign(vimo.datas.cart, {
    userAddress: 'home',
    homeSearch: { city: 'Laval' },
    guestInfos: {},
    mode: 'Delivery',
  })
  sessions.routeEvent({ module: 'sessions', action: 'signout', datas: undefined })
  vi.advanceTimersByTime(10)
  expect(vimo.datas).toMatchObject({ user: {}, userOrders: {}, lastOrderedProducts: {} })
  // Searching the whole text finds leftovers at any depth; "home" matches both the chosen address
  // and the key homeSearch.
  expect(JSON.stringify(vimo.datas)).not.toMatch(/userFavs|facebook|userBalance|home|guestInfos/)
  // The mode stays, as it belongs to the order and not to the person.
  expect(vimo.datas.cart).toMatchObject({ userAddress: null, mode: 'Delivery' })
  expect(ofModule).toHaveBeenCalledTimes(1)
  expect(names(sent)).toEqual(['sessions/signout'])
  expect(vimo.modules.branchs.clearSelected).toHaveBeenCalledTimes(1)
  expect(document.cookie).not.toContain('sessionID')
  const [email, password] = document.querySelectorAll('input')
  expect([email!.value, password!.value]).toEqual([known, ''])
  // The focus goes to the first field that is still empty: the password if the account's address
  // is filled in, otherwise the e-mail.
  expect(document.activeElement).toBe(known ? password : email)
})

// A choice that the next customer has to make himself is null. On a kiosk that includes the mode,
// and a standalone restaurant has its branch filled in with the site's own id, "demo".
test.each([
  ['chain', 'restaurant', { branch: null, mode: 'Delivery' }],
  ['chain', 'kiosk', { branch: null, mode: null }],
  ['standalone', 'restaurant', { branch: 'demo', mode: null }],
  ['standalone', 'retail', { branch: null, mode: 'Delivery' }],
] as const)('the next customer of a %s %s chooses what there is to choose', (type, kind, expected) => {
  if (kind === 'kiosk') vimo.cfg.app.type = kind
  // Kiosk is a type of app and not a mode of the site, so its row runs as a restaurant.
  Object.assign(vimo.cfg.site, { type, mode: kind === 'retail' ? kind : 'restaurant' })
  answer({ user: customer })
  Object.assign(vimo.datas.cart, { branch: null, mode: 'Delivery' })
  vimo._signOut()
  expect(vimo.datas.cart).toMatchObject(expected)
})

test.each([
  ['a customer', customer, true],
  ['a customer whose link is down', customer, false],
  ['a guest', { id: 'g', type: 'guest' }, true],
])('the session of %s ends at his sign-out, and the server is told until it has answered', (_, user, connected) => {
  answer({ user })
  // Empties the session id in the middle of the sign-out. The notice to the server must carry
  // "secret-id" all the same, so the id has to be taken before this call.
  vi.mocked(vimo.modules.signin.removeGuestReferences).mockImplementationOnce(() => sessions.saveID(''))
  Object.assign(vimo.socket!, { connected })
  vimo._signOut()
  expect(vimo.storage.getItem('vimo.demo.sessionid')).toBe('')
  // A live link is connected anew at once; one that is down waits for its next connection.
  expect(vimo.socket!.connect).toHaveBeenCalledTimes(connected ? 1 : 0)
  const told = vi.mocked(vimo.socket!.emit)
  // The next connection, and another one.
  Object.assign(vimo.socket!, { connected: true })
  // No answer arrives in between, so each connection repeats the notice with the old id and then
  // asks for a session with an empty one.
  for (const times of [1, 2]) {
    vimo.system.socket.connected()
    expect(told).toHaveBeenCalledTimes(times)
    expect(told.mock.lastCall![1]).toMatchObject({ module: 'sessions', action: 'signout', sessionid: 'secret-id' })
    expect(sent.mock.lastCall![0]).toMatchObject({ action: 'init', datas: { sessionid: '' } })
  }
  // An answer with a session id ends the repetition: the connection after it adds no third notice.
  answer({ sessionid: 'next' })
  vimo.system.socket.connected()
  expect(told).toHaveBeenCalledTimes(2)
})

test('a session that the server does not open is asked for again, with more patience each time', () => {
  const renew = vi.mocked(vimo.socket!.disconnect)
  vimo.system.socket.connected()
  // Without an id sessions.set returns before it calls answered(), so the wait for a session goes
  // on.
  answer({ sessionid: undefined })
  vi.advanceTimersByTime(10_000)
  expect(renew).toHaveBeenCalledTimes(1)
  vimo.system.socket.connected()
  // The first wait took 10 seconds and the second takes 20: nothing after 19, the renewal one
  // second later.
  vi.advanceTimersByTime(19_000)
  expect(renew).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(1000)
  expect(renew).toHaveBeenCalledTimes(2)
  vimo.system.socket.connected()
  // This time a session comes, and even 100 seconds later the link is left alone.
  answer({})
  vi.advanceTimersByTime(100_000)
  expect(renew).toHaveBeenCalledTimes(2)
})

test.each([true, false])('a session that changes behind the page takes nothing that is typed, focus %s', (focused) => {
  document.body.innerHTML = '<input name="signin.email"><input name="signin.password">'
  const [email] = document.querySelectorAll('input')
  email!.value = 'half-typ'
  if (focused) email!.focus()
  // Plans _signOut(true), which runs within the 50 ms below. Unlike the sign-out that the server
  // orders, it may neither fill nor empty the fields of the form.
  answer({ signedIn: false })
  vi.advanceTimersByTime(50)
  expect(email!.value).toBe('half-typ')
})

test('a phone starts one session for each connection, with the first position or, after some failures, without', () => {
  vimo.cfg.mobile = true
  vimo.vars.device = { uuid: 'u' }
  vimo.datas.cart = { ...vimo.datas.cart, branch: 'b', mode: 'Carryout' }
  const { geoLocation } = vimo.functions
  const position = { coords: { latitude: 46, longitude: -71 } }
  let watched: ((position: object | false) => void) | undefined
  // Only keeps the callback, so the test decides when a position arrives.
  geoLocation.getPosition = (found) => {
    watched = found as typeof watched
  }
  vimo.system.socket.connected()
  expect(sent).not.toHaveBeenCalled()
  geoLocation._position = position
  // A watched position reports again and again; three reports 200 ms apart must still make one
  // request.
  for (let fix = 0; fix < 3; fix++) {
    watched!(position)
    vi.advanceTimersByTime(200)
  }
  expect(sent).toHaveBeenCalledTimes(1)
  // lastOnline is sent because the cart has both a branch and a mode; the route goes without its
  // "#!/".
  expect(sent.mock.lastCall![0].datas).toEqual({
    sessionid: null,
    siteID: 'demo',
    platform: 'mobileApp',
    lastOnline: 5,
    branch: 'b',
    mode: 'Carryout',
    hash: 'home',
    device: { uuid: 'u', appFQDN: 'shop', location: position.coords },
  })

  geoLocation._position = null
  // Reports a failure at once, each time it is asked.
  const asked = vi.fn((found?: (position: false) => void) => found?.(false))
  geoLocation.getPosition = asked
  vimo.system.socket.connected()
  // Two connections in quick succession share one request, so the count goes from 1 to 2.
  vimo.system.socket.connected()
  vi.advanceTimersByTime(1000)
  expect(sent).toHaveBeenCalledTimes(2)
  // Leaves the exact number of attempts open, but catches a search that never gives up.
  expect(asked.mock.calls.length).toBeLessThan(6)
  // After those failures the next connection no longer waits for a position and sends at once.
  vimo.system.socket.connected()
  expect(sent).toHaveBeenCalledTimes(3)
})

test('a phone that looks for its position in vain keeps nobody waiting', async () => {
  // Gives a './start' with module state of its own, apart from what the test before has run
  // through.
  vi.resetModules()
  const { startSession } = await import('./start')
  vimo._emit = sent
  vimo.cfg.mobile = true
  // Never calls back, neither with a position nor with a failure, so only a time limit can end the
  // wait.
  vimo.functions.geoLocation.getPosition = vi.fn()
  const link = vimo.socket as { connected: boolean }
  startSession()
  // The link drops during the wait. However long that lasts, nothing may be sent until it is back.
  link.connected = false
  vi.advanceTimersByTime(10_000)
  expect(sent).not.toHaveBeenCalled()
  link.connected = true
  startSession()
  // The new wait ends between 3.9 and 4.1 seconds, and the request leaves without a position.
  vi.advanceTimersByTime(3900)
  expect(sent).not.toHaveBeenCalled()
  vi.advanceTimersByTime(200)
  expect(sent).toHaveBeenCalledTimes(1)
  // Having waited in vain once, the next start sends immediately.
  startSession()
  expect(sent).toHaveBeenCalledTimes(2)
})

test('an idle kiosk goes back to its start, and waits for an order that is being sent', () => {
  vimo.cfg.app.type = 'kiosk'
  vimo.cfg.kiosk = { inactivityTimer: '2' }
  location.hash = '#!/checkout'
  vimo.datas.user = customer
  vimo.datas.sendingOrder = true
  vimo.datas.branchs = { a: { id: 'a' }, b: { id: 'b' } }
  vimo.datas.cart.branch = 'a'
  sessions.inactivityTimer.set()
  // The setting "2" is in minutes: 2 * 60,000 = 120,000 ms. An order is being sent on the checkout
  // page, so the timer only pauses the screensaver and starts again.
  vi.advanceTimersByTime(120_000)
  expect(names(toParent)).toEqual(['session/timerSet', 'screensaver/pause'])
  expect(vimo.datas.user).toBe(customer)

  vimo.datas.sendingOrder = false
  // The timer armed by the first run fires now. The customer has an id, so the way through
  // _signOut is taken.
  vi.advanceTimersByTime(120_000)
  expect(names(toParent).slice(2)).toEqual(['screensaver/resume', 'session/inactive'])
  expect(vimo.datas.user).toEqual({})

  // Whoever is on another page by then may be the next customer. An order still needs the session of the last one.
  Object.assign(vimo.datas, { sendingOrder: true, user: customer })
  vimo.vars.sessionID = 'former'
  location.hash = '#!/home'
  // Claims the session "former" for an order still under way; the sign-out clears the page but
  // sends the server nothing.
  heirs.push((session) => session === 'former')
  sent.mockClear()
  sessions.inactivityTimer._do()
  expect([vimo.datas.user, names(sent)]).toEqual([{}, []])
  // heirs is shared with './start', so the entry has to go before later sign-outs.
  heirs.pop()
  vimo.datas.sendingOrder = false
  expect(vimo.datas.cart.branch).toBeNull()

  // With nothing to clear, the home page stays as it is and another page gives way to it. Whoever has only looked is
  // forgotten too.
  const forget = vi.fn()
  onCustomerLeaves(forget)
  location.hash = '#!/home'
  vimo._logHistory = [{} as never]
  sessions.inactivityTimer._do()
  // The log entry is still there because the page was home already and nothing was cleared; the
  // customer's handlers ran nevertheless.
  expect([vimo._logHistory.length, forget.mock.calls.length]).toEqual([1, 1])
  location.hash = '#!/legal'
  sessions.inactivityTimer._do()
  expect(location.hash).toBe('#!/home')
  // With a mandatory sign-in, the first page is the sign-in and no longer home.
  vimo.cfg.kiosk.login = { beforeAll: 'true', mandatory: true }
  sessions.inactivityTimer._do()
  expect(location.hash).toBe('#!/signin')
})

// The last number tells which way _do takes: 1 if something is left and _signOut empties the cart,
// 0 if only the session ends. Dishes play no part, as isEmpty is true in this site.
test.each([
  ['an untouched order', {}, 0],
  [
    'a companion without a dish',
    {
      customers: [
        { crow: 0, items: [] },
        { crow: 1, name: 'Bob', items: [] },
      ],
    },
    1,
  ],
  ['a promo code', { code_promo: { p: { code: 'TEN', promo: 'p', validated: 'true' } } }, 1],
  ['a seat', { seatingNumber: '12' }, 1],
])('an idle kiosk with one branch and one mode leaves the next customer nothing of %s', (_, left, ends) => {
  vimo.cfg.app.type = 'kiosk'
  vimo.datas.user = {}
  Object.assign(vimo.datas.cart, { customers: [{ crow: 0, items: [] }], ...left })
  sessions.inactivityTimer._do()
  // cart.empty is a mock and removes nothing, so the traces must have gone by other means. The
  // quotes around 12 restrict the match to the seat's value.
  expect(JSON.stringify(vimo.datas.cart)).not.toMatch(/Bob|TEN|"12"/)
  expect(vimo.modules.cart.empty).toHaveBeenCalledTimes(ends)
})

test('a locked device shows whom to call, as text', async () => {
  document.body.innerHTML = '<div class="errorScreen hidden"><h1><span></span></h1><h2></h2></div>'
  sessions.routeEvent({ module: 'sessions', action: 'deviceBlocked', datas: { phone: '418 555-0100<i>' } })
  const screen = document.querySelector('.errorScreen')!
  // The part is loaded on demand, so the screen appears later. It is uncovered after it has been
  // filled, hence the texts can be read as soon as the class is gone.
  await vi.waitFor(() => expect(screen.classList.contains('hidden')).toBe(false))
  expect(screen.querySelector('a')!.getAttribute('href')).toBe('tel:4185550100')
  // The "<i>" in the number has been shown as characters and made no element.
  expect(screen.querySelector('i')).toBeNull()
  expect(screen.querySelector('h1 span')!.getAttribute('vimo-lang')).toBe('sessions.deviceBlocked.title')
})
