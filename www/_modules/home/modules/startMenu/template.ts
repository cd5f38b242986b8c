/*
 * Registers the markup of the small window's first choice, and of the link that leads back to it,
 * with the home templates. Both are functions, so icons and texts are put in when they are called,
 * not when the module loads.
 */
import { icon, textOf } from '../../../../core/markup'
import { addTemplates } from '../../../../core/templates'
import { boxButton } from '../../../signin/markup'

/** The choice with which a small window begins. */
const mobileMenu = (): string => /* html */ `
<div class="logo" data-force-main="true"></div>
${boxButton('btn-primary', 'list', 'home.boxes.newcust.title', 'newCustomerBox')}
${boxButton('btn-default', 'key', 'home.boxes.existcust.title', 'existingCustomerBox')}
${boxButton('btn-default', 'user-plus', 'signin.boxes.newcust.title', 'newCustSignUpEmailCheck')}`

/** The way back to it. */
const backbtn = (): string =>
  `<button type="button" class="btn btn-link mobileBtnsClick homeBackBtn visible-xs visible-sm">${icon('chevron-left')} ${textOf('system.nav.back')}</button>`

const startMenu = { mobileMenu, backbtn }
addTemplates('home', startMenu)

/**
 * An interface can't extend a typeof directly, hence the alias; a template added to startMenu is
 * thereby declared too.
 */
type StartMenu = typeof startMenu
declare module '../../../../core/templates' {
  interface HomeTemplates extends StartMenu {}
}
