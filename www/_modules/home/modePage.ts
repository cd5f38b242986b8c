import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { icon, textOf } from '../../core/markup'
import { redirect } from '../../core/redirect'
import { isChosen } from '../../core/rules/chosen'
import { isOn } from '../../core/rules/flags'
import { currentRoute, isKiosk } from '../../core/state'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import '../branchs/hours'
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
    <p vimo-lang="home.modeSelectPage.noModes.text"></p>
  </div>
  {{/modes}}
</section>`

addTemplates('home', { modeSelectPage })

declare module '../../core/templates' {
  interface HomeTemplates {
    modeSelectPage: typeof modeSelectPage
  }
}

function goTo(hash: string): void {
  vimo.log(`home.selectMode, goto ${hash}`)
  redirect(hash)
}

/** Lets the customer choose how to order from his branch. At a kiosk with a single way there is nothing to choose. */
function selectMode(): void {
  if (!currentRoute().startsWith('home')) return
  const { branchs, cart, home, system } = vimo.modules
  const { branch: id, mode: chosen } = vimo.datas.cart
  if (!id || isChosen(chosen)) {
    vimo.log(`home.selectMode, branch ${id}, mode ${chosen}`)
    return goTo('#!/home')
  }
  const offered = system.getAvailableModes({ branch: id })
  const [only] = offered
  if (isKiosk() && only && offered.length === 1 && only.mode !== 'Delivery') {
    cart.mode.set(only.mode)
    cart.duetime.set('asap')
    return void home.show()
  }
  const branch = vimo.datas.branchs[id]
  const modes = offered.map(({ mode }) => ({ mode, hours: branchs.functions.branchOpenHoursForDay({ branch, mode }) }))
  system.title.set('<span vimo-lang="home.boxes.newcust.fields.mode.pleaseSelect"></span>')
  system.hideAllPages()
  system.outContent(render('home_modeSelectPage', () => template.home.modeSelectPage(), { branch, modes }))
  vimo.layout.setLogo('.modeSelectPage')
  showDishes()
  $('.modeSelectPage li')
    .on('click', ({ currentTarget }) => choose(currentTarget.dataset.mode ?? ''))
    .on('keydown', (event) => {
      if (!['Enter', ' '].includes(event.key)) return
      event.preventDefault()
      event.currentTarget.click()
    })
}

function choose(mode: string): void {
  const { cart, signin } = vimo.modules
  signin.checkGuestRequirements()
  cart.mode.set(mode)
  cart.duetime.set('asap')
  // The next pages put branches and addresses in order by the device's position.
  if (cart.getPosition) cart.getPosition(goOn)
  else goOn()
}

function goOn(): void {
  const { cart, user } = vimo.datas
  const { searchOptions } = cart
  let next = '#!/home'
  if (cart.mode === 'Delivery' && !(searchOptions?.address?.full && searchOptions.branch)) {
    // Nobody knows yet whether the branch delivers to the customer: he searches by his address.
    vimo.modules.cart.duetime.set(null)
    cart.branch = null
    delete cart.searchOptions
    vimo.modules.cart.save()
  } else if (isKiosk() && isOn(vimo.cfg.kiosk?.login?.beforeAll) && !user?.id) next = '#!/signin'
  goTo(next)
}

join(vimo.modules.home, { selectMode })

declare module '../../core/vimo' {
  interface HomeModules {
    /** Shows the ordering modes of the chosen branch as tiles. */
    selectMode: typeof selectMode
  }
}
