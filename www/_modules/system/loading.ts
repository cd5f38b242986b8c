import { $ } from '../../core/dom'
import { afterContent, firstScreenFilled, firstScreenShown } from '../../core/firstScreen'
import { isHostWaiting } from '../../core/parentFrame'
import { isOn } from '../../core/rules/flags'
import { loadScript } from '../../core/scripts'
import { completeStyles } from '../../core/styles'
import { play } from '../../core/ui/motion'
import { vimo } from '../../core/vimo'
import { areParamsPending } from './params'

/** Milliseconds for which other loads wait for the first page. */
const contentPatience = 3000
/** Milliseconds for which the splash screen waits for the first page to have something to show. */
const splashPatience = 500

/** The page shows what it is about. Pictures may still be on their way. */
function hasContent(): boolean {
  const content = document.querySelector('#Pane-Content .colwrapper')
  return !!content?.childElementCount && !content.querySelector('.spinner:not(.ProductImageSpinner .spinner)')
}

/** Goes on at the moment when the page has content, before the browser lays it out, or after the time given. */
function whenFilled(limit: number, then: () => void): void {
  const look = (): void => void (hasContent() && end())
  const end = (): void => {
    observer.disconnect()
    clearTimeout(timer)
    then()
  }
  const observer = new MutationObserver(look)
  const timer = setTimeout(end, limit)
  observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ['class'] })
  look()
}

/** Ends the start as soon as nothing is pending: binds the router and shows the first page. */
export function loadCompleted(): void {
  const { datas, vars } = vimo
  if (vars.pendingAssets || vars.pendingUpdate || !datas.options || isHostWaiting() || areParamsPending()) {
    const debug = {
      pendingAssets: Boolean(vars.pendingAssets),
      pendingUpdate: Boolean(vars.pendingUpdate),
      datasOptions: Boolean(datas.options),
    }
    vimo.system.phantom.call({ action: 'status', step: 'system.loadCompleted', status: 'pendingDatas', debug })
    setTimeout(loadCompleted, 20)
    return
  }
  vimo.modules.categories.hide()
  vimo.layout.hideLoadingOverlay()
  bindCustomTabs()
  const codes = $('#customHeader .promoCode')
  if (codes.length) vimo.modules.cart.main.bindParts.promoCodeBtn({ e: codes })
  whenFilled(splashPatience, showDressed)
  // Last, because a screen that fails must not keep the splash screen up.
  bindRouter()
}

/** Elements that need the later styles. On the first page of the menu, only a merchant's own templates have some. */
const furniture = ':is(.form-control, .input-group, .table, .list-group, .progress):not(.isComing *)'

/** Shows the page without its later styles, unless it has such elements. */
function showDressed(): void {
  const styles = document.querySelector(`#site-wrapper ${furniture}`) && completeStyles()
  if (styles) void styles.then(showPage)
  else showPage()
}

function showPage(): void {
  const splash = $('#splashScreen').addClass('leaving')
  void play(splash, [{}, { transform: 'translateY(-100%)' }], 300).then(() => splash.hide())
  firstScreenShown()
  afterContent(loadPaymentScripts)
  whenFilled(contentPatience, firstScreenFilled)
}

function bindRouter(): void {
  const { system } = vimo.modules
  if (system.hashChanged_bound) return
  system.hashChanged_bound = 1
  const route = (): void => void system.hashChanged(location.hash.replace('#!', ''))
  addEventListener('hashchange', route)
  route()
}

/** The tabs that a merchant's own templates may put around the content. */
function bindCustomTabs(): void {
  const wrapper = $('#customContentWrapper')
  wrapper.find('.nav.nav-tabs li').on('click', (event) => {
    const tab = $(event.currentTarget)
    tab.addClass('active').siblings().removeClass('active')
    const id = tab.find('a').attr('data-id')
    const pane = wrapper.find('.tab-content > *').filter((_, element) => element.dataset.id === id)
    pane.addClass('in active').siblings().removeClass('in active')
  })
}

/** What the checkout needs of the payment services. */
function loadPaymentScripts(): void {
  const { payment } = vimo.datas.options
  const { paypalScript, stripeScript } = vimo.cfg.settings ?? {}
  if (isOn(payment?.paypal?.enabled) && paypalScript) void loadScript(paypalScript)
  if (isOn(payment?.stripe?.enabled) && stripeScript) void loadScript(stripeScript)
}

declare module '../../core/config' {
  interface Settings {
    /** Address of the wallet provider's button script. */
    paypalScript?: string
    /** Address of the card gateway's hosted checkout script. */
    stripeScript?: string
  }
}
