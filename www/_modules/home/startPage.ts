import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { isOn } from '../../core/rules/flags'
import { currentRoute } from '../../core/state'
import { render, template } from '../../core/templates'
import { attachWidgets } from '../../core/ui/attachWidgets'
import { hideSmallMenu } from '../../core/ui/smallMenu'
import { type Mode, vimo } from '../../core/vimo'
import { showDishes } from './dishes'
import { placesOf } from './fcts'
import './search'
import './startTemplate'

const icons: Record<Mode, string> = {
  Delivery: 'fa-motorcycle',
  Carryout: 'fa-shopping-bag',
  Inhouse: 'fa-cutlery',
  Catering: 'fa-users',
}

/** Shows who the merchant is and what can be ordered how, with the search for a branch. */
async function _start(mode: string | null): Promise<void> {
  const { modules } = vimo
  // The customer may have gone on while this file was on its way.
  if (!currentRoute().startsWith('home')) return
  modules.categories.hide()
  modules.system.hideAllPages()
  vimo.scrollTo('#toTopOfTheWorld', 500)
  modules.system.title.set('<span vimo-lang="home.title"></span>')
  const modes = modules.system.getAvailableModes()
  modules.system.outContent(render('home_layout', () => template.home.layout(), viewOf(modes)))
  hideSmallMenu()
  vimo.layout.setLogo('.welcomePage')
  vimo.layout.setLogo('.mobileHomeMenu')
  fitHomeImage()
  showDishes()
  await modules.home.bindForms()
  attachWidgets($('.welcomeScreenBoxes'))
  // Phones start with nothing chosen.
  if (!navigator.userAgent.includes('Mobile')) {
    const chosen = modes.find((one) => one.mode === mode)?.mode ?? (modes.length === 1 ? modes[0]!.mode : undefined)
    if (chosen) $('[name="search.mode"]').val(chosen).trigger('change')
  }
  bindButtons()
  vimo.system.phantom.call({ action: 'status', step: 'home.show', status: 'loaded' })
  vimo.system.phantom.sendCapture('home')
  modules.signin.bindGuestLogin()
}

function viewOf(modes: { mode: Mode }[]): object {
  const { cfg, datas } = vimo
  const { countries, options, siteInfos, states } = datas
  const preorders = (options.preorders ??= { enabled: '0', days: 0 })
  return {
    canOrder: modes.length > 0,
    phone: siteInfos?.phone,
    guestCheckout: isOn(options.menu?.guestCheckout?.enabled),
    isGuest: datas.cart.guestInfos ?? false,
    mobile: cfg.mobile,
    modes: modes.map(({ mode }) => ({ mode, icon: icons[mode] })),
    country: cfg.user.geoip?.country ?? 'CA',
    countries: placesOf(Object.values(datas.branchs), countries, states),
    ...(isOn(preorders.enabled) && {
      field_preorder_enabled: true,
      field_preorder_mindate: new Date().toLocaleDateString('en-GB'),
      field_preorder_days: Number(preorders.days),
    }),
  }
}

/** A merchant's own layout may hold a picture beside the boxes, as tall as they are. */
function fitHomeImage(): void {
  const holder = $('.homePageImageHolder')
  if (holder.length) setTimeout(() => holder.css('height', $('.branchAndLoginWrapper').outerHeight() ?? ''), 100)
}

function bindButtons(): void {
  const { home, branchs, signin } = vimo.modules
  if ($('.mobileBtnsClick[data-element="newCustomerBox"]').is(':visible')) {
    $('.mobileBtnsClick:not([onclick])')
      .off('click')
      .on('click', ({ currentTarget }) => home.mobileBtnsClick(currentTarget.dataset.element))
    home.clearSearchResults()
  }
  $('.branchSelect')
    .off('click')
    .on('click', ({ currentTarget }) => {
      const { branchid, zoneid } = currentTarget.dataset
      home.selectDuetime()
      if (branchid) branchs.branchSelect(branchid, zoneid)
    })
  $('.facebookLogin')
    .off('click')
    .on('click', () => signin.social.facebook.login())
}

join(vimo.modules.home, { _start })

declare module '../../core/vimo' {
  interface HomeModules {
    _start: typeof _start
  }
}
