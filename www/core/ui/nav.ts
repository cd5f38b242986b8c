import { onPageClick } from '../clicks'
import { customerNames } from '../customer'
import { $ } from '../dom'
import { pathExists } from '../functions/arrays'
import { isLate } from '../late'
import { goBack } from '../redirect'
import { markInfoLink } from '../socket/notices'
import { currentRoute, hasOptions, isFilled, isGuestHere, isKiosk } from '../state'
import { render, template } from '../templates'
import { vimo } from '../vimo'
import { until } from '../wait'
import { toggle } from './visible'

/** Route of the merchant's own start page, such as "category/featured". The start screen itself is none: it leads on. */
export function homeRoute(): string | undefined {
  const { homeLink, homeLinkURI } = vimo.datas.options.design ?? {}
  const route = (homeLink === 'customURI' ? homeLinkURI : homeLink)?.replace(/^#!\//, '')
  return route && route !== 'home' ? route : undefined
}

let waitForNav: (() => void) | undefined
let drawn = ''

/** Draws the navigation bar anew, as soon as the site options are there. */
function drawNav(): void {
  waitForNav?.()
  waitForNav = until(hasOptions, { every: 100 }, () => {
    const { functions, modules, socketStatus } = vimo
    const bar = $('#UserNav')
    const view = navView()
    // The title has its own way into the bar. With nothing else to tell, whoever has just opened one of its menus keeps that.
    const shown = JSON.stringify({ ...view, title: '' })
    if (shown !== drawn || !bar.children().length) bar.html(render('nav', () => template.system.nav.layout(), view))
    drawn = shown
    modules.categories.jPanel.set()
    functions.language.parseLocales(bar)
    vimo.clock.show(bar.find('.currentTimeClock a'))
    functions.language.bindDropdown()
    if (vimo.vars.title) modules.system.title.show()
    markNav()
    const isOnline = socketStatus === 'Connected'
    const menu = $('#InformationsMenuDropdown')
    toggle(menu.find('.socketOffline'), !isOnline)
    toggle(menu.find('.socketOnline'), isOnline)
    // The first connection is still to come: nothing is wrong yet.
    if (isOnline || vimo.vars._lastSocketLoss) markInfoLink(isOnline)
    vimo._socket.network.setConnectionIcon()
    vimo.battery.changed()
    toggle($('.viewIconsLegend'), Boolean(modules.products.legend))
  })
}

/** Home and back lead nowhere on the start page, whether the bar or the page was drawn last. */
export function markNav(): void {
  const page = document.body.getAttribute('vimo-page-hash')
  const isHome = page !== null && ['home', homeRoute()].includes(page)
  setDisabled('.navBack', document.body.getAttribute('vimo-page') === 'home')
  setDisabled('.navHome', isHome).attr('disabled', isHome ? 'disabled' : null)
}

function setDisabled(item: string, disabled: boolean): JQuery {
  $(item).children('a').attr('aria-disabled', String(disabled))
  return $(item).toggleClass('disabled', disabled)
}

function navView(): object {
  const { user } = vimo.datas
  const userSignedIn = isFilled(user) && user?.type !== 'guest'
  return {
    userSignedIn,
    brand: vimo.cfg.site.name,
    title: vimo.vars.title,
    languages: vimo.cfg.supportedLanguages.system,
    isGuest: isGuestHere(),
    ...(userSignedIn && { ...customerNames(user!), email: user!.email }),
  }
}

/** The bar's actions, for controls anywhere on the page, those drawn later too. */
const actions: Record<string, (control: JQuery) => void> = {
  '.navHome a[href="#!/home"]': goHome,
  '.navBack': (control) => {
    vimo.log('navBack clicked')
    if (!control.hasClass('disabled')) vimo.functions.back()
  },
  '.vimo_edit_guest': () => {
    location.hash = '#!/cart/selectAddress/force'
  },
  '.vimo_signup_guest': () => {
    location.hash = '#!/guestSignup'
  },
  '.vimo_signout': () => vimo._signOut(),
  '.viewIconsLegend': () => vimo.modules.products.legend?.(),
}

for (const [selector, act] of Object.entries(actions))
  onPageClick(selector, (control, event) => {
    event.preventDefault()
    act($(control))
  })

function goHome(control: JQuery): void {
  if (control.closest('.navHome').hasClass('disabled')) return
  vimo.log('Home button clicked')
  if (isKiosk()) {
    const { inactivityTimer } = vimo.modules.sessions
    // Whoever touches it while an order is on its way may be the next customer.
    inactivityTimer._do(true)
    inactivityTimer.set()
  } else {
    const home = homeRoute()
    if (home && location.hash === `#!/${home}`) return
    vimo.msgApi.send({ module: 'home', action: 'clicked' })
  }
  location.hash = '#!/home'
}

/** Goes back one page, unless the page's module knows better. */
function back(): void {
  const name = currentRoute().split('/')[0]!
  const module = pathExists<{ _back?: () => boolean }>(vimo.modules, name)
  // A module that loads late answers to any name until its file is there: that is no hook.
  const hook = module && !isLate(module._back) ? module._back : undefined
  vimo.log('I', `Back button pressed, ${hook ? 'action of' : 'default action,'} module ${name}`)
  if (hook?.call(module) === false) return
  goBack()
}

const clocks = new WeakMap<Element, ReturnType<typeof setInterval>>()

const clock = {
  /** Keeps the server's time in the element, for as long as it is on the page. */
  show(target: Element | JQuery): void {
    const element = $(target as JQuery).get(0)
    if (!element) return
    const write = (): void => {
      if (!element.isConnected) return clearInterval(clocks.get(element))
      const time = vimo.Date.get()
      const parts = { h: time.getHours(), m: time.getMinutes(), s: time.getSeconds() }
      element.textContent = vimo.functions.time.clockStr(parts)
    }
    clearInterval(clocks.get(element))
    clocks.set(element, setInterval(write, 500))
    write()
  },
}

const nav = { _do: drawNav }
const functions = {
  back,
  /** Called after every route change. */
  scroller: (): void => {},
}
type NavFunctions = typeof functions
vimo.layout.nav = nav
Object.assign(vimo.functions, functions)
vimo.clock = clock

declare module '../vimo' {
  interface Layout {
    nav: typeof nav
  }
  interface Functions extends NavFunctions {}
  interface Root {
    clock: typeof clock
  }
}
