import { onPageClick } from '../../core/clicks'
import { $ } from '../../core/dom'
import { comesFirst } from '../../core/firstScreen'
import { byId } from '../../core/merge'
import { request } from '../../core/request'
import { isFilled } from '../../core/state'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'

const dishes = {
  /** The place for a taste of the menu, on the first page that a customer sees. */
  list: (): string => '<ul class="welcomeDishes" aria-hidden="true"></ul>',

  items: (): string => /* html */ `
{{#dishes}}<li><div class="dish"></div>{{#names}}<span lang-show-if="{{language}}">{{name}}</span>{{/names}}</li>{{/dishes}}`,
}
addTemplates('home', { dishes })

declare module '../../core/templates' {
  interface HomeTemplates {
    dishes: typeof dishes
  }
}

/** A taste of the menu: the dishes that the merchant puts first. The branches, which have the menu, may come after the page. */
export function showDishes(): void {
  const list = $('.welcomeDishes')
  const shown = new Promise<void>((resolve) => {
    until(
      () => isFilled(vimo.datas.branchs),
      { every: 50, limit: 10_000 },
      () => list[0]?.isConnected && ask(resolve),
      () => list.remove(),
    )
  })
  comesFirst(shown)
}

/** Whoever taps on a dish wants it: he gets into the shop as by the button below. */
onPageClick('.welcomePage .welcomeDishes li', () => {
  const buttons = $('.guestLogin, main .btn-primary').filter((_, { offsetParent }) => !!offsetParent)
  ;(buttons.filter('.guestLogin')[0] ?? buttons[0])?.click()
})

function ask(then: () => void): void {
  const { branchs, cart } = vimo.datas
  const branch = vimo.modules.branchs.getCentralMenuBranch(cart.branch || Object.keys(branchs)[0]!)
  request('products/get', { branch, mode: null, divisionid: 'featured', start: 0 }, ({ items }) => {
    // The link keeps callbacks for a while: this one mustn't hold a page that the customer has left.
    const list = $('.welcomeDishes:empty')
    if (!list.length) return
    const dishes = Object.values(byId(items)).filter(({ imageid }) => imageid && imageid !== 'none')
    const names = dishes.map(({ locales, defaultname }) => ({
      names: vimo.cfg.supportedLanguages.system.map((language) => ({
        language,
        name: locales?.[language]?.name || defaultname,
      })),
    }))
    if (!dishes.length) return void list.remove()
    vimo.layout.outContent(
      list,
      render('home_dishes', () => template.home.dishes.items(), { dishes: names }),
    )
    list.find('.dish').each((index, holder) => {
      const { imageid, imageInfos } = dishes[index]!
      vimo.modules.products.setImageDOM(holder, { imageid, imageInfos, noFallback: true })
    })
    then()
  })
}
