/*
 * Adds the markup for repeating an order to the shared templates as soon as it is imported. The
 * functions return text with {{…}} places, which reorder.ts fills through render, and the buttons
 * carry the class names that its click handlers listen for. A class renamed here without its
 * handler leaves a dead button.
 */
import '../../../../styles/orders.scss'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

const texts = 'account.orders.history.reorder'
const mismatch = `${texts}.storeMismatch`

/**
 * The name does double duty: it is the button's class and part of the text keys. With
 * 'useMatching' the button gets the class useMatching and the text at
 * storeMismatch.useMatching.button. The text passed in may hold places of its own; {{name}} is
 * read from the matching branch, because that panel stands within its section.
 */
const choice = (name: string, text: string, cls: string): string =>
  template.panel({
    cls: 'default',
    title: textOf(`${mismatch}.${name}.title`),
    body: `${text}<button type="button" class="btn btn-${cls} btn-block ${name}" vimo-lang="${mismatch}.${name}.button"></button>`,
  })

/** The order was placed at another branch than the one that is chosen now. */
const storeMismatch = (): string =>
  template.modal({
    id: 'reorderStoreMismatch',
    attr: ' data-bs-backdrop="static" data-bs-keyboard="false"',
    title: textOf(`${mismatch}.title`),
    body: /* html */ `
<p class="alert alert-warning" vimo-lang="${mismatch}.text"></p>
{{#matching}}${choice(
      'useMatching',
      `<p>${textOf(`${mismatch}.useMatching.text.matchingstore`)} <b>{{name}}</b></p><p vimo-lang="${mismatch}.useMatching.text.clicktoorder"></p>`,
      'primary',
    )}{{/matching}}
{{#central}}${choice('useCurrent', `<p><b>{{current.name}}</b></p><p vimo-lang="${mismatch}.useCurrent.text"></p>`, 'default')}{{/central}}`,
    closeBtn: { label: textOf('checkout.saveOrder.close') },
  })

/** Some products of the order can't be had any more. */
const message = (): string =>
  template.modal({
    id: 'unavailableProducts',
    title: `${icon('warning')} ${textOf(`${texts}.unavailable.title`)}`,
    body: /* html */ `
{{#plural}}<p vimo-lang="${texts}.unavailable.alert.multiple"></p>{{/plural}}{{^plural}}<p vimo-lang="${texts}.unavailable.alert.single"></p>{{/plural}}
<ul class="unavailableProducts">{{#products}}<li vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{name}}</li>{{/products}}</ul>`,
    closeBtn: { label: textOf('checkout.saveOrder.close') },
    btns: `<button type="button" class="btn btn-primary orderAnyways" vimo-lang="${texts}.unavailable.orderAnyways.button"></button>`,
  })

/** What costs more or less than it did, and what there is less of. */
const priceChanges = (): string => /* html */ `
<ul class="priceChanges">{{#changes}}<li>
  <span vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{name}}</span>:
  <s vimo-lang-price="{{before}}"></s> <b vimo-lang-price="{{after}}"></b>
</li>{{/changes}}{{#losses}}<li>
  <span vimo-lang="vimo.datas.products.{{id}}.locales.%LANG%.name">{{name}}</span>:
  <s>{{before}}x</s> <b>{{after}}x</b>
</li>{{/losses}}</ul>`

/**
 * The message isn't among these, as it is called as template.account.order.message.
 */
const reorder = { storeMismatch, priceChanges }
addTemplates('account', { orderHistory: { reorder }, order: { message } })

/**
 * Tells the type checker what addTemplates adds at run time; the nesting in both has to agree.
 */
declare module '../../../../core/templates' {
  interface HistoryTemplates {
    reorder: typeof reorder
  }
  interface OrderTemplates {
    message: typeof message
  }
}
