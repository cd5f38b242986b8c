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

/** Takes the messages of the last pass off the cart page. */
export const clearMisfits = (): void => void $('.promo-mustPromoQtyErr').remove()

/** Tells the customers of the cart page whose units don't fit a promotion that has to be used. */
export function tellMisfit({ id, name }: PromoRules, rows: number[], cnt: number): void {
  const panels = $('.customerPanel').filter((_, { dataset }) => rows.includes(Number(dataset.customer)))
  const areas = panels.find('.customerMessages')
  const view = { siteID: vimo.cfg.site.id, id, name, cnt }
  const html = render('mustPromoQtyError', () => template.promos.cart.messages.mustPromo.qtyError(), view)
  areas.each((_, area) => vimo.layout.outContent(area, html, true))
}
