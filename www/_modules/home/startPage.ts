/*
 * Draws the start page and wires up its controls, as a screen that hangs on `vimo.modules.home`
 * under `_start`. `viewOf` turns the site's records into a plain view, which fills the home
 * layout. `bind` then works on the drawn elements: it fits the picture, shows the dishes, binds
 * the forms, proposes a mode and binds the buttons.
 */
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { isOn } from '../../core/rules/flags'
import { render, template } from '../../core/templates'
import { hideSmallMenu } from '../../core/ui/smallMenu'
import { type Mode, vimo } from '../../core/vimo'
import './boxes'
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
const _start = screen({
  title: (_mode: string | null) => textOf('home.title'),
  isFirst: 'start',
  markup: () => render('home_layout', () => template.home.layout(), viewOf()),
  bind(_page, mode) {
    const { categories, home, signin } = vimo.modules
    categories.hide()
    hideSmallMenu()
    vimo.layout.setLogo('.welcomePage')
    vimo.layout.setLogo('.mobileHomeMenu')
    fitHomeImage()
    showDishes()
    home.bindForms()
    // A triggered change reaches only handlers that are bound by then, so the forms are bound
    // before a mode is proposed.
    propose(mode)
    bindButtons()
    vimo.system.phantom.call({ action: 'status', step: 'home.show', status: 'loaded' })
    vimo.system.phantom.sendCapture('home')
    signin.bindGuestLogin()
  },
})

/** Chooses the customer's mode in the form, or the only one there is; on phones nothing at first. */
function propose(wanted: string | null): void {
  // Who has just chosen it for a branch still has to say where he is.
  const isAsked = !!wanted && !!vimo._pagesHistory?.at(-2)?.data.startsWith('/home/selectMode')
  // Opening the box doesn't end the function: a phone gets past this point only on this path, and
  // its mode is then filled in below.
  if (isAsked) vimo.modules.home.mobileBtnsClick('newCustomerBox', true)
  else if (navigator.userAgent.includes('Mobile')) return
  const modes = vimo.modules.system.getAvailableModes()
  // With Delivery and Carryout on offer, a wanted Catering finds no match and nothing is chosen.
  // With Carryout alone, Carryout is chosen whatever was wanted.
  const chosen = modes.find(({ mode }) => mode === wanted) ?? (modes.length === 1 ? modes[0] : undefined)
  if (chosen) $('[name="search.mode"]').val(chosen.mode).trigger('change')
}

function viewOf(): object {
  const { cfg, datas } = vimo
  const modes = vimo.modules.system.getAvailableModes()
  const { countries, options, siteInfos, states } = datas
  // The default is written back into the shared options, so later readers find `preorders` there
  // too.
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
  // The height is read 100 ms later, after the rest of `bind` has run. Without a wrapper the empty
  // string removes the inline height.
  if (holder.length) setTimeout(() => holder.css('height', $('.branchAndLoginWrapper').outerHeight() ?? ''), 100)
}

function bindButtons(): void {
  const { home, branchs, signin } = vimo.modules
  // Old click handlers go first, or binding the same element twice would run the action twice.
  // Elements with an inline `onclick` are left alone.
  $('.mobileBtnsClick:not([onclick])')
    .off('click')
    .on('click', ({ currentTarget }) => home.mobileBtnsClick(currentTarget.dataset.element))
  $('.branchSelect')
    .off('click')
    .on('click', ({ currentTarget }) => {
      const { branchid, zoneid } = currentTarget.dataset
      home.selectDuetime()
      // Without a branch id the click settles only the due time.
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
