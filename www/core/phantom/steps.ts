import { $ } from '../dom'
import { phantom } from '../phantom'
import { isOn } from '../rules/flags'
import { isFilled } from '../state'
import { vimo } from '../vimo'
import { until } from '../wait'

/** What a page needs to settle after a step. */
const settled = 1000

const capture = (step: string): void => phantom.call({ action: 'screenshot', step })
const report = (step: string, status: string): void => phantom.call({ action: 'status', step, status })

export function sendCapture(page: string): void {
  if (page === 'home') setTimeout(captureHome, 5000)
  if (page !== 'featured_products') return
  setTimeout(() => {
    vimo.modules.products.setLayoutViewType?.()
    capture(page)
  }, 5000)
}

/** The start screen is complete once nothing covers it and the picture of its small menu is there. */
function captureHome(): void {
  const image = $('.mobileSigninMenu .ProductImage').filter(':visible')
  const debug = {
    loadingOverlayVisible: $('#loadingOverlay').is(':visible'),
    mobileSigninProductImageVisible: image.length > 0,
    mobileSigninProductImageLoaded: image.attr('data-image-loaded') ?? false,
  }
  const isPending = debug.loadingOverlayVisible || debug.mobileSigninProductImageLoaded === 'loading'
  if (!isPending) return capture('home')
  phantom.call({ action: 'status', step: 'home.show', status: 'pendingScrSht', debug })
  if (location.hash.startsWith('#!/home')) setTimeout(captureHome, settled)
}

export function changeLang(language: string): void {
  vimo.functions.language.change(language)
}

/** Brings the page back to where a newcomer starts. */
export function clearCart(): void {
  const { datas, modules } = vimo
  if (datas.categories) datas.categories = {}
  modules.cart.empty()
  datas.cart = structuredClone(vimo.defaultcart)
  Object.assign(datas.cart, { mode: '', duetime: 'asap', branch: false })
  datas.user = {}
  modules.cart.save()
  $('#Pane-Sidebar').empty()
  modules.categories.hide()
  $('#Pane-Content').trigger('click')
  $('.toggleCats').attr('href', '').removeClass('menu-trigger')
}

export function home(): void {
  clearCart()
  location.hash = '#!/home'
  vimo.modules.home.show()
}

export function featuredProducts(): void {
  clearCart()
  const step = 'featured_products'
  const waitFor = (ready: () => boolean, status: string, then: () => void): void => {
    const look = (): boolean => {
      const isReady = ready()
      if (!isReady) report(step, status)
      return isReady
    }
    until(look, { every: 1000 }, then)
  }
  const hasBranches = (): boolean => isFilled(vimo.datas.branchs)
  waitFor(
    () => !vimo.vars.pendingAssets,
    'pendingAssets',
    () => waitFor(hasBranches, 'waiting_for_branchs', chooseBranch),
  )

  function chooseBranch(): void {
    const { branchs, cart } = vimo.datas
    for (const { id, enabled, configs } of Object.values(branchs)) {
      if (!id || !isOn(enabled)) continue
      cart.branch = id
      const mode = Object.entries(configs?.modes ?? {}).find(([, one]) => isOn(one?.enabled))
      if (!mode) continue
      cart.mode = mode[0]
      break
    }
    if (!cart.mode) return report(step, 'no_mode')
    if (!cart.branch) return report(step, 'no_branch')
    vimo.modules.system.loadMenuLayout()
    setTimeout(() => vimo.modules.home.show(), settled)
  }
}

export function openMenu(): void {
  report('open_Menu', 'init')
  const hasEntries = (): boolean => $('.site-menu-inner .site-menu-categories').children().length > 0
  until(hasEntries, { every: 500 }, () => {
    $('#site-wrapper').addClass('show-nav')
    setTimeout(capture, settled, 'menu_open')
  })
}

export function openBranchInfos(): void {
  $('#site-menu .branchInfosToggle button').trigger('click')
  setTimeout(capture, settled, 'menu_branchInfos')
}
