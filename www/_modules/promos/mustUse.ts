import { $ } from '../../core/dom'
import { icon } from '../../core/markup'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import type { PromoRules } from './protocol'

const messages = {
  mustPromo: {
    /** Says that the number of units doesn't fit a promotion that has to be used. */
    qtyError: (): string => /* html */ `
<div class="alert alert-danger promo-mustPromoQtyErr" role="alert" data-promo-id="{{id}}">
  <p class="errDescription">
    ${icon('warning', 'fa-2x')} <span vimo-lang="promos.errors.thePromo"></span>
    <b vimo-lang="vimo.modules.promos._datas.promos.{{siteID}}.{{id}}.data.locales.%LANG%.name">{{name}}</b>
    <span vimo-lang="promos.errors.mustpromo.qtyErr"></span>
    <a class="viewPromoInfo" href="#!/category/promos/{{id}}" vimo-lang="promos.errors.viewPromo"></a>.
  </p>
</div>`,
  },
}
addTemplates('promos', { cart: { messages } })

declare module '../../core/templates' {
  interface TemplateTree {
    promos: PromosTemplates
  }
  interface PromosTemplates {
    cart: { messages: typeof messages }
  }
}

/** A promotion that has to be used, and whose products the customers of these rows have in another number. */
export interface Misfit {
  promo: PromoRules
  rows: number[]
  units: number
}
/** What the last pass has found. */
export const misfits: Misfit[] = []

/** Forgets what the last pass has found, and takes it off the cart page. */
export function clearMisfits(): void {
  misfits.length = 0
  messagesOnPage().remove()
}

const messagesOnPage = (): JQuery => $('.promo-mustPromoQtyErr')

/** Tells the customers of the cart page whose units don't fit a promotion that has to be used. */
export function tellMisfit(promo: PromoRules, rows: number[], units: number): void {
  misfits.push({ promo, rows, units })
  showMisfits()
}

/** Puts what the last pass has found onto the cart page, which may have been drawn since. */
export function showMisfits(): void {
  messagesOnPage().remove()
  for (const { promo, rows, units } of misfits) {
    const panels = $('.customerPanel').filter((_, { dataset }) => rows.includes(Number(dataset.customer)))
    const view = { siteID: vimo.cfg.site.id, id: promo.id, name: promo.name, cnt: units }
    const html = render('mustPromoQtyError', () => template.promos.cart.messages.mustPromo.qtyError(), view)
    for (const area of panels.find('.customerMessages').toArray()) vimo.layout.outContent(area, html, true)
  }
}
