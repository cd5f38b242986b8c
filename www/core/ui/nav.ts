import { customerNames } from '../customer'
import { $, type Target } from '../dom'
import { pathExists } from '../functions/arrays'
import type { ImageInfos } from '../records'
import { isFilled, isKiosk } from '../state'
import { render, template } from '../templates'
import { vimo } from '../vimo'
import { until } from '../wait'
import { fadeIn } from './motion'

/** What the image template takes to show a logo. */
export interface LogoImage {
  imageid: string
  imageInfos: ImageInfos
  opacity: number
  spinner: boolean
}

export interface LogoOptions {
  /** The site's logo, whatever the branch. */
  forceMain?: boolean
  idOnly?: boolean
}

const hasOptions = (): boolean => isFilled(vimo.datas.options)

/** Route of the merchant's own start page, such as "category/featured". */
export function homeRoute(): string | undefined {
  const { homeLink, homeLinkURI } = vimo.datas.options.design ?? {}
  const route = homeLink === 'customURI' ? homeLinkURI : homeLink
  return route?.replace(/^#!\//, '') || undefined
}

function getLogo(options: LogoOptions & { idOnly: true }): string | null
function getLogo(options?: LogoOptions): LogoImage | null
function getLogo({ forceMain, idOnly }: LogoOptions = {}): LogoImage | string | null {
  const { branchs, cart, options } = vimo.datas
  const chosen = forceMain || !cart.branch ? undefined : branchs[cart.branch]?.configs?.logo
  const branch = typeof chosen === 'string' ? { id: chosen } : chosen
  const branchId = branch?.id === 'default' ? undefined : branch?.id
  const imageid = branchId || options.logo
  if (!imageid || imageid === 'none') return null
  const mimetype = (branchId && branch?.mimetype) || options.logoInfos?.mimetype || ''
  return idOnly ? imageid : { imageid, imageInfos: { mimetype }, opacity: 100, spinner: false }
}

function setLogo(container: Target = 'body'): void {
  until(hasOptions, { every: 100 }, () => {
    const target = $(container as JQuery)
    for (const box of (target.is('.logo') ? target.filter('.logo') : target.find('.logo')).toArray()) showLogo(box)
  })
}

function showLogo(box: HTMLElement): void {
  const logo = vimo.layout.getLogo({ forceMain: box.hasAttribute('data-force-main') })
  if (!logo) {
    box.dataset.logo = 'none'
    return
  }
  if (box.dataset.fading) {
    setTimeout(showLogo, 100, box)
    return
  }
  delete box.dataset.logo
  if (box.querySelector<HTMLElement>('.ProductImageElement')?.dataset.imgId === logo.imageid) return
  const { products } = vimo.modules
  // Another picture in place of the logo would say something else.
  products.setImageDOM(box, { ...logo, noFallback: true, noLoad: true })
  $(box).find('.ProductImageSpinner').hide()
  products.loadImages(box, () => {
    box.dataset.fading = 'true'
    box.style.opacity = '1'
    void fadeIn(box, 600).then(() => delete box.dataset.fading)
  })
}

let waitForNav: (() => void) | undefined

/** Draws the navigation bar anew, as soon as the site options are there. */
function drawNav(): void {
  waitForNav?.()
  waitForNav = until(hasOptions, { every: 100 }, () => {
    const { functions, modules, socketStatus } = vimo
    const bar = $('#UserNav').html(render('nav', () => template.system.nav.layout(), navView()))
    modules.categories.jPanel.set()
    functions.language.parseLocales(bar)
    vimo.clock.show(bar.find('.currentTimeClock a'))
    functions.language.bindDropdown()
    if (vimo.vars.title) modules.system.title.show()
    markNav()
    const isOnline = socketStatus === 'Connected'
    const menu = $('#InformationsMenuDropdown')
    menu.find('.socketOffline').toggle(!isOnline)
    menu.find('.socketOnline').toggle(isOnline)
    vimo._socket.network.setConnectionIcon()
    vimo.battery.changed()
    $('.viewIconsLegend').toggle(Boolean(modules.products.legend))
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
  const { cart, user } = vimo.datas
  const userSignedIn = isFilled(user) && user?.type !== 'guest'
  return {
    userSignedIn,
    brand: vimo.cfg.site.name,
    title: vimo.vars.title,
    languages: vimo.cfg.supportedLanguages.system ?? ['fr_CA', 'en_CA'],
    isGuest: cart.guest || cart.guest_clicked,
    ...(userSignedIn && { ...customerNames(user!), email: user!.email }),
  }
}

/** The bar's actions, for controls anywhere on the page, those drawn later too. */
const actions: Record<string, (control: JQuery, event: JQuery.TriggeredEvent) => void> = {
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
  $(document).on('click', selector, (event) => {
    event.preventDefault()
    act($(event.currentTarget), event)
  })

function goHome(control: JQuery): void {
  if (control.closest('.navHome').hasClass('disabled')) return
  vimo.log('Home button clicked')
  if (isKiosk()) {
    const { inactivityTimer } = vimo.modules.sessions
    inactivityTimer._do()
    inactivityTimer.set()
  } else {
    const home = homeRoute()
    if (home && location.hash === `#!/${home}`) return
    vimo.msgApi.send({ module: 'home', action: 'clicked' })
  }
  location.hash = '#!/home'
}

function back(): void {
  const name = location.hash.replace(/^#!\//, '').split('/')[0]!
  const module = pathExists<{ _back?: () => boolean }>(vimo.modules, name)
  const hook = module ? module._back : undefined
  vimo.log('I', `Back button pressed, ${hook ? 'action of' : 'default action,'} module ${name}`)
  if (hook?.call(module) === false) return
  // A page opened in a tab of its own has none before it.
  if (history.length > 1) history.back()
  else location.hash = '#!/home'
}

/** Warns below a password field while caps lock is on. */
function capslock(field: Element | JQuery): void {
  $(field as JQuery)
    .off('.capslock')
    .on('keydown.capslock keyup.capslock mousedown.capslock', (event) => {
      const isOn = (event.originalEvent as KeyboardEvent | undefined)?.getModifierState?.('CapsLock') ?? false
      const group = $(event.currentTarget).closest('.form-group')
      if (isOn === group.find('.poppy').length > 0) return
      $('.poppy').remove()
      if (!isOn) return
      group.append(render('poppy', () => template.system.poppy()))
      vimo.functions.language.parseLocales(group.find('.poppy').show())
    })
    .on('blur.capslock', () => $('.poppy').remove())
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
      const parts = [time.getHours(), time.getMinutes(), time.getSeconds()]
      element.textContent = parts.map((part) => String(part).padStart(2, '0')).join(':')
    }
    clearInterval(clocks.get(element))
    clocks.set(element, setInterval(write, 500))
    write()
  },
}

function resizeViewPort(width: number, height: number): void {
  const root = document.documentElement
  const { overflow } = root.style
  root.style.overflow = 'scroll'
  if (!window.outerWidth) window.resizeTo(500, 500)
  const outer = window.outerWidth ? [window.outerWidth, window.outerHeight] : [500, 500]
  window.resizeTo(width + outer[0]! - root.clientWidth, height + outer[1]! - root.clientHeight)
  root.style.overflow = overflow
}

Object.assign(vimo.layout, { nav: { _do: drawNav }, getLogo, setLogo, resizeViewPort })
Object.assign(vimo.functions, { back, capslock, scroller: () => {} })
vimo.clock = clock

declare module '../vimo' {
  interface Layout {
    nav: { _do: typeof drawNav }
    /** The logo that the page shows now; null when there is none. */
    getLogo: typeof getLogo
    /** Shows the logo in the container when it has the class `logo`, else in every element of that class inside it. */
    setLogo: typeof setLogo
    /** Resizes the window so that the page gets this size. */
    resizeViewPort: typeof resizeViewPort
  }
  interface Functions {
    /** Goes back one page, unless the page's module knows better. */
    back: typeof back
    capslock: typeof capslock
    /** Called after every route change. */
    scroller: () => void
  }
  interface Root {
    clock: typeof clock
  }
}
