import { changed } from '../../core/changed'
import { $ } from '../../core/dom'
import { fetchAfterwards, freeLine } from '../../core/firstScreen'
import { fetchLate, join } from '../../core/late'
import { textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { usePart } from '../../core/parts'
import { isOn } from '../../core/rules/flags'
import { hasSocialLogin } from '../../core/social'
import { isFilled, isKiosk } from '../../core/state'
import { render, template } from '../../core/templates'
import { hideSmallMenu } from '../../core/ui/smallMenu'
import { vimo } from '../../core/vimo'
import { showDishes } from '../home/dishes'
import '../home/boxes'
import '../home/welcome'
import { canSkipSignin } from './guests'
import './template'

/** The page on which a customer signs in, signs up or goes on as a guest. Sites that take guests begin with it. */
const load = screen({
  title: () => textOf('signin.title'),
  isFirst: 'start',
  elsewhere: () => isFilled(vimo.datas.user) && '#!/cart/selectAddress',
  markup() {
    const { cfg, datas, modules } = vimo
    return render('signinpage', () => template.signin.layout(), {
      cfg,
      mobile: cfg.mobile,
      guestCheckout: canSkipSignin(),
      isGuest: datas.cart.guest_clicked,
      hasSocial: hasSocialLogin(),
      noSignup: isKiosk() && isOn(cfg.kiosk?.login?.signup?.disabled),
      lacksAddress: datas.cart.mode === 'Delivery' && !datas.cart.branch,
      // Whoever has filled his cart already needs no welcome.
      isWelcome: modules.cart.isEmpty(),
    })
  },
  bind(page) {
    const { home, signin, system } = vimo.modules
    hideSmallMenu()
    vimo.layout.setLogo(page)
    if (page.find('.welcomeDishes').length) showDishes()
    signin.bindGuestLogin()
    // Nobody types before the page has its content. What he sends nevertheless goes as soon as the form is bound.
    void freeLine().then(() =>
      usePart(
        () => fetchLate(signin.bindSigninForm),
        () => signin.bindSigninForm(),
      ),
    )
    const openBox = (box?: string): void => home.mobileBtnsClick(box)
    page
      .on('click', '.mobileBtnsClick:not([onclick])', ({ currentTarget }) => openBox(currentTarget.dataset.element))
      .on('click', '.showSignin:not([onclick])', (event) => {
        event.preventDefault()
        openBox('existingCustomerBox')
      })
      .on('click', '.showSignup:not([onclick])', () => openBox('newCustomerBox'))
      .on('click', '.facebookLogin', () => signin.social.facebook.login())
    // A link from an e-mail names its reader.
    if (location.hash.includes('@')) home.mobileBtnsClick('newCustomerBox', true)
    changed()
    system.hashChangedDomReady()
    // The welcome has a logo of its own.
    const beside = $('.vimoSidebar > .logo').toggleClass('hidden', page.find('.welcomePage').length > 0)
    return () => beside.removeClass('hidden')
  },
})

// While he reads, the pages come to which his choice leads.
fetchAfterwards(() => fetchLate(vimo.modules.cart.selectAddress.list, vimo.modules.signin.bindEmailCheck))

join(vimo.modules.signin, { load })

declare module '../../core/vimo' {
  interface SigninModules {
    load: typeof load
  }
}
