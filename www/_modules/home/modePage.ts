import { setContext } from '../../core/context'
import { hasAccount } from '../../core/customer'
import { join } from '../../core/late'
import { icon, textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { redirect } from '../../core/redirect'
import { isChosen } from '../../core/rules/chosen'
import { isOn } from '../../core/rules/flags'
import { isKiosk } from '../../core/state'
import { addTemplates, render, template } from '../../core/templates'
import { type Mode, vimo } from '../../core/vimo'
import { hours } from '../branchs/hours'
import { isOnlyBranch } from '../branchs/selection'
import { showDishes } from './dishes'

const tile = (state: string): string => /* html */ `
<h3>${state} <span vimo-lang="system.fields.mode.{{mode}}"></span></h3>
{{#hours.today}}<p>${textOf('cart.selectedBranch.hours.today')}: <span>{{{hours.today}}}</span></p>{{/hours.today}}`

/** The ordering modes of a branch, one large tile each. The picture of a tile is the theme's to show. */
const modeSelectPage = (): string => /* html */ `
<section class="modeSelectPage">
  <header>
    <div class="logo"></div>
    <h1>{{branch.name}}</h1>
    <p vimo-lang="vimo.datas.options.design.homePage.modeSelect.message" vimo-lang-fallback="home.modeSelectPage.info"></p>
    ${template.home.dishes.list()}
  </header>
  <ul>
    {{#modes}}
    <li data-mode="{{mode}}" role="button" tabindex="0">
      <div class="modeImage mode_{{mode}}">${tile('')}</div>
      <div class="modeDefault">${tile(`${icon('circle-o')}${icon('check-circle-o')}`)}</div>
    </li>
    {{/modes}}
  </ul>
  {{^modes}}
  <div class="alert alert-danger" role="alert">
    <h4>${icon('warning')} ${textOf('home.modeSelectPage.noModes.title')}</h4>
    {{#hasOthers}}<p><button type="button" class="btn btn-primary otherBranchs">${textOf('home.modeSelectPage.noModes.others')}</button></p>{{/hasOthers}}
    {{^hasOthers}}<p vimo-lang="home.modeSelectPage.noModes.text"></p>{{/hasOthers}}
  </div>
  {{/modes}}
</section>`

addTemplates('home', { modeSelectPage })

declare module '../../core/templates' {
  interface HomeTemplates {
    modeSelectPage: typeof modeSelectPage
  }
}

/** The only way to order at a kiosk that leaves no choice. */
function onlyMode(): Mode | undefined {
  const offered = isKiosk() ? vimo.modules.system.getAvailableModes({ branch: vimo.datas.cart.branch }) : []
  const [only] = offered
  return offered.length === 1 && only!.mode !== 'Delivery' ? only!.mode : undefined
}

function viewOf(): object {
  const { system } = vimo.modules
  const branch = vimo.datas.branchs[vimo.datas.cart.branch ?? '']
  const modes = system.getAvailableModes({ branch: branch?.id })
  const hoursOf = (mode: Mode): object => hours.branchOpenHoursForDay({ branch, mode })
  const hasOthers = !isOnlyBranch() && system.getAvailableModes().length > 0
  return { branch, hasOthers, modes: modes.map(({ mode }) => ({ mode, hours: hoursOf(mode) })) }
}

/** Lets the customer choose how to order from his branch. */
const selectMode = screen({
  title: () => textOf('home.boxes.newcust.fields.mode.pleaseSelect'),
  elsewhere() {
    const { branch, mode } = vimo.datas.cart
    if (!branch || isChosen(mode)) {
      vimo.log(`home.selectMode, branch ${branch}, mode ${mode}`)
      return '#!/home'
    }
    const only = onlyMode()
    if (!only) return false
    vimo.modules.cart.mode.set(only)
    vimo.modules.cart.duetime.set('asap')
    return '#!/home'
  },
  markup: () => render('home_modeSelectPage', () => template.home.modeSelectPage(), viewOf()),
  bind(page) {
    vimo.layout.setLogo('.modeSelectPage')
    showDishes()
    page
      .on('click', '.otherBranchs', () => vimo.modules.branchs.changeBranch())
      .on('click', '[data-mode]', ({ currentTarget }) => choose(currentTarget.dataset.mode ?? ''))
      .on('keydown', '[data-mode]', (event) => {
        if (!['Enter', ' '].includes(event.key)) return
        event.preventDefault()
        event.currentTarget.click()
      })
  },
})

function choose(mode: string): void {
  const { cart, signin } = vimo.modules
  signin.checkGuestRequirements()
  cart.mode.set(mode)
  cart.duetime.set('asap')
  const next = nextPage()
  // The next pages put branches and addresses in order by the device's position.
  cart.getPosition(() => redirect(next, 'home.selectMode'))
}

function nextPage(): string {
  const { cart, user } = vimo.datas
  const { searchOptions } = cart
  // Whoever has addresses of his own chooses one, and the branch stays if it delivers there.
  if (cart.mode === 'Delivery' && !hasAccount() && !(searchOptions?.address?.full && searchOptions.branch)) {
    // Nobody knows yet whether the branch delivers to the customer: he searches by his address.
    vimo.modules.cart.duetime.set(null)
    // What is in the cart is still of that branch's menu.
    setContext({ previousBranch: cart.branch ?? undefined, branch: null })
    delete cart.searchOptions
    vimo.modules.cart.save()
    return '#!/home'
  }
  return isKiosk() && isOn(vimo.cfg.kiosk?.login?.beforeAll) && !user?.id ? '#!/signin' : '#!/home'
}

join(vimo.modules.home, { selectMode })

declare module '../../core/vimo' {
  interface HomeModules {
    /** Shows the ordering modes of the chosen branch as tiles. */
    selectMode: typeof selectMode
  }
}
