import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { goTo } from '../../core/redirect'
import { isOn } from '../../core/rules/flags'
import { closeOnBack } from '../../core/ui/back'
import { vimo } from '../../core/vimo'

const small = 'hidden-xs hidden-sm'
const menus = '.mobileHomeMenu, .mobileSigninMenu'

/**
 * Opens a box of the start screen or of the sign-in page. A small window shows one at a time, and without a name the
 * choice among them again, to which the way back leads too, unless the box has opened with its page.
 */
function mobileBtnsClick(box?: string, isUnasked = false): void {
  const { cfg, modules } = vimo
  if (box === 'newCustSignUpEmailCheck') return goTo('#!/signup')
  if (box === 'existingCustomerBox' && isOn(cfg.kiosk?.login?.signup?.disabled) && location.hash !== '#!/signin')
    return goTo('#!/signin')
  $('.existingCustomerBox, .newCustomerBox, .newCustSignUpEmailCheck').removeClass('isOpen').addClass(small)
  $(menus).toggleClass('visible-xs visible-sm', !box).toggleClass('hidden', Boolean(box))
  if (!box) return modules.home.clearSearchResults()
  const opened = $(`.${CSS.escape(box)}`)
    .removeClass(`hidden ${small}`)
    .addClass('isOpen')
  if (opened.find('.newUserPlace').length) void fill()
  if (['xs', 'sm'].includes(vimo.layout.getWindowSize())) {
    vimo.scrollTo(opened, 300)
    if (!isUnasked) closeOnBack({ isOpen: () => $(menus).is('.hidden'), close: () => modules.home.mobileBtnsClick() })
  }
  const empty = opened.find<HTMLInputElement>('input:visible').filter((_, { value }) => !value)
  empty.first().trigger('focus')
}

/** Draws the box of newcomers. One that can't be had leads back to the choice, where it can be asked for again. */
async function fill(): Promise<void> {
  const { home, signin } = vimo.modules
  await signin.bindEmailCheck()
  if ($('.newCustomerBox.isOpen .newUserPlace').length) home.mobileBtnsClick()
}

// The file that binds the form may still be missing: what the customer asks for meanwhile is done once it is there.
const unbound = '.existingCustomerSigninForm:not([data-bound])'
$(document)
  .on('submit', unbound, () => vimo.modules.signin.bindSigninForm())
  .on('click', `${unbound} .resetPassword`, () => vimo.modules.signin.passwordReset.init())

join(vimo.modules.home, { mobileBtnsClick })

declare module '../../core/vimo' {
  interface HomeModules {
    mobileBtnsClick: typeof mobileBtnsClick
  }
}
