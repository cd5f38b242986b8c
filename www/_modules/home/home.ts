import { setContext } from '../../core/context'
import { onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import { type Late, later } from '../../core/late'
import { screen } from '../../core/page/screen'
import { isDriven } from '../../core/phantom'
import type { Cart } from '../../core/records'
import { redirect } from '../../core/redirect'
import { routed } from '../../core/routed'
import { isChosen } from '../../core/rules/chosen'
import { addressOf } from '../../core/rules/delivery'
import { isOn } from '../../core/rules/flags'
import { hasOptions, isFilled, isKiosk, needsSignin, storeKey } from '../../core/state'
import { homeRoute } from '../../core/ui/nav'
import { type Mode, vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { takePrices } from '../branchs/selection'
import { hasZones } from '../branchs/zones'
import { open } from '../system/screens'
import { type Choices, destinationOf, lacksOnlyDueTime } from './fcts'
import './protocol'

/** Milliseconds for which the first screen waits for records that usually follow the options at once. */
const patience = 3000

const report = (status: string, datas?: unknown): void =>
  vimo.system.phantom.call({ action: 'status', step: 'home.show', status, ...(datas === undefined ? {} : { datas }) })

/** The page that the customer opened before there was a branch for it. */
let wanted: string | undefined

function toWantedPage(returnURI: true): string | false
function toWantedPage(returnURI?: false): boolean
function toWantedPage(returnURI = false): string | boolean {
  if (isKiosk()) vimo.modules.home.askAnonymousInfos()
  const route = homeRoute() ?? false
  if (!returnURI && wanted) {
    redirect(wanted, 'home.redirect')
    wanted = undefined
    return true
  }
  if (returnURI || !route) return route
  if (location.hash !== `#!/${route}`) redirect(`#!/${route}`, 'home.redirect')
  return true
}

const home = {
  routeEvent: routed<'home'>({
    branchSearchResult(datas) {
      // The server is asked for deliveries only: after a change of the mode its answer means nothing.
      const mode = $('[name="search.mode"]').val() ?? 'Delivery'
      if (mode === 'Delivery') void vimo.modules.home.parseSearchResults(datas)
    },
  }),

  /**
   * Receives the customer: leads him to where he belongs by what he has chosen, or shows the start screen. The second
   * part of the address may name a page of its own.
   */
  show(parts: string[] = []): void {
    report('init')
    let tries = 0
    const isReady = (): boolean => {
      report(`_showHome try ${tries++}`)
      return hasOptions() && (isFilled(vimo.datas.branchs) || leadsToMenu(parts)) && Boolean(vimo.datas.siteInfos?.name)
    }
    const { hash: route } = location
    const go = (): void => lead(parts)
    stopWaiting()
    stopWaiting = until(isReady, { every: 50, route, limit: patience }, go, () => {
      go()
      const hasBranchs = (): boolean => isFilled(vimo.datas.branchs)
      // Without a branch there is nothing to choose; late ones change that.
      if (!hasBranchs()) stopWaiting = until(hasBranchs, { every: 500, route, limit: 60_000 }, () => home.show(parts))
    })
  },

  /**
   * Decides where the customer goes on: a route, true when he is on his way to the merchant's own start page, or false
   * when what he has chosen leads nowhere else.
   */
  pageCheck(): string | boolean {
    const { cart } = vimo.datas
    // Aligning the guest's marks changes them: what counts is how the customer came.
    const choices = choicesOf(cart)
    vimo.modules.signin.checkGuestRequirements()
    if (lacksOnlyDueTime(choices)) {
      vimo.modules.cart.duetime.set('asap')
      choices.duetime = 'asap'
    }
    const served = cart.guestAddress?.branch?.uid
    // A pick-up order stays at the branch that was chosen for it.
    const isDelivered = choices.isGuest && choices.mode === 'Delivery'
    const isElsewhere = isDelivered && !!served && served !== cart.branch
    if (isElsewhere && (!cart.branch || (hasZones() && vimo.modules.branchs.keepsCart(served)))) {
      setContext({ branch: served })
      takePrices()
    }
    const destination = destinationOf(choices)
    if (destination === 'menu') return home.redirect()
    if (destination === 'start') return false
    return destination === 'selectMode' ? '#!/home/selectMode' : '#!/cart/selectAddress'
  },

  /**
   * Goes to the page that the customer came for, else to the merchant's own start page; true when there is one. With the
   * flag it only names the start page.
   */
  redirect: toWantedPage,

  /** Lets the customer choose branch and mode, and then leads him back: a shared link may be where he begins. */
  chooseFirst(): void {
    if (!location.hash.startsWith('#!/home')) wanted = location.hash
    redirect('#!/home', 'home.chooseFirst')
  },

  /** Makes sure that the cart has a due time: the one of the search form where the page has one. */
  selectDuetime(): void {
    const { duetime } = vimo.modules.cart
    const list = $('select[name="search.duetime"]').first()
    if (list.length && !list.val()) {
      list.prepend('<option value="asap" vimo-lang="system.fields.timeSelection.asap"></option>')
      vimo.functions.language.parseLocales(list)
      list.val('asap').trigger('change')
    }
    if (list.length) duetime.set(String(list.val()))
    else if (!isChosen(vimo.datas.cart.duetime)) duetime.set('asap')
  },

  /** The branches that were found are for the former date. The search is free again. */
  datePickerChanged(): void {
    home.clearSearchResults()
    $('#newCustBranchLookup .submitBtn').prop('disabled', false).removeClass('disabled')
  },

  clearSearchResults(): void {
    $('#branchSearchResultMap, .branchSearchResultMessage, .branchSearchResultList').empty()
  },

  /** There is no way back from the start page. */
  _back: (): boolean => false,
}

let stopWaiting = (): void => {}

/** What was chosen, with the words for a missing choice taken for one. */
function choicesOf(cart: Cart): Choices {
  return {
    branch: cart.branch,
    mode: isChosen(cart.mode) ? cart.mode : null,
    duetime: isChosen(cart.duetime) ? cart.duetime : null,
    zone: cart.zoneid || addressOf(cart, vimo.datas.user)?.branch?.zone,
    isGuest: Boolean(cart.guest),
    isKnown: isFilled(vimo.datas.user),
    isShop: vimo.cfg.site.mode === 'retail',
    isKiosk: isKiosk(),
  }
}

/** Whoever has chosen everything goes on to the menu, for which his own branch is enough. */
function leadsToMenu([, page]: string[]): boolean {
  const choices = choicesOf(vimo.datas.cart)
  const isComplete = !!vimo.datas.branchs[choices.branch ?? ''] && !!choices.duetime
  return !page && isComplete && ['menu', 'start'].includes(destinationOf(choices))
}

const comesFromSelection = (): boolean => Boolean(vimo._pagesHistory?.at(-2)?.data.startsWith('/cart/selectAddress'))

/** A home page of the merchant's own. */
const ownPage = screen({
  markup: () => '<div class="customHomePage" vimo-lang="vimo.datas.options.design.homePage.custom"></div>',
})

/** Leads the customer on, once everything that decides about it is there. */
function lead([, page]: string[]): void {
  const { cfg, datas, modules } = vimo
  const { cart } = datas
  // A page that was opened without a route is at home already.
  if (!location.hash) history.replaceState(history.state, '', '#!/home')
  if (!location.hash.includes('#!/home')) return redirect('#!/home', 'home.show')
  if (isKiosk()) modules.home.askAnonymousInfos()
  for (const choice of ['mode', 'duetime'] as const)
    if (cart[choice] && !isChosen(cart[choice])) modules.cart[choice].set(null)
  // Nobody orders from a restaurant that is no more.
  if (cart.branch && isFilled(datas.branchs) && !Object.hasOwn(datas.branchs, cart.branch))
    setContext({ previousBranch: cart.branch, branch: null })
  // Nobody plans ahead at a kiosk, and whoever comes from the selection page would only be sent back there.
  if (cart.branch && !cart.duetime && (isKiosk() || comesFromSelection())) modules.cart.duetime.set('asap')
  const branchs = Object.keys(datas.branchs)
  if (cfg.site.mode === 'retail' && branchs.length === 1) {
    setContext({ branch: branchs[0]! })
    modules.cart.duetime.set('asap')
    modules.cart.mode.set(modules.system.getShopMode(branchs[0]!))
    // The merchant's start page may be one of these pages itself.
    if (!page && modules.home.redirect()) return
  }
  const { duetime, mode } = cart

  if (needsSignin() && !datas.user?.id) return redirect('#!/signin', 'home.show')
  if (page === 'custom') {
    ownPage()
    return modules.sessions.inactivityTimer.set()
  }
  if (page === 'selectMode') {
    open(modules.home, 'selectMode')
    return modules.sessions.inactivityTimer.set()
  }
  if (page) vimo.log(`Home hash "${page}" is not managed. Reloading home without any params.`)
  if (isKiosk() && !cart.branch) return openKiosk(branchs)

  const destination = modules.home.pageCheck()
  report('pageCheck', destination)
  if (destination) return typeof destination === 'string' ? redirect(destination, 'home.show') : undefined
  if (duetime && cart.branch) {
    modules.system.loadMenuLayout()
    // The menu's file may come when the customer has opened something else by himself.
    if (!modules.home.redirect()) open(modules.categories, 'select', 'featured')
    return
  }
  if (isOn(datas.options.menu?.guestCheckout?.enabled) && !isDriven()) return redirect('#!/signin', 'home.show')
  if (!isKiosk()) open(modules.home, '_start', mode)
}

/** A kiosk of a single branch takes it, and its only mode; others ask. */
function openKiosk(branchs: string[]): void {
  const { cart, home, system } = vimo.modules
  if (branchs.length !== 1) return void open(home, '_chooseBranch')
  setContext({ branch: branchs[0]! })
  cart.duetime.set('asap')
  const modes: { mode: Mode }[] = system.getAvailableModes()
  if (modes.length !== 1) return redirect('#!/home/selectMode', 'home.show')
  cart.mode.set(modes[0]!.mode)
  return home.show()
}

vimo.modules.home = later(
  home,
  {
    _start: () => import('./startPage'),
    howTo: () => import('./modules/howTo/howTo'),
    slider: () => import('./modules/slider/slider'),
  },
  () => import('./choices'),
)

// The page that he wanted to see, and the address that he has looked for.
onCustomerLeaves(() => {
  wanted = undefined
  vimo.storage.removeItem(storeKey('branchSearchData'))
})

declare module '../../core/vimo' {
  /** What joins the start screen. */
  interface HomeModules {}
  interface Modules {
    home: typeof home & Late<HomeModules>
  }
}
