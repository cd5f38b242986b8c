/*
 * Puts the explanation of ordering together among the cart's templates as soon as it is imported;
 * the exported dialog draws its markup from there.
 */
import { textOf } from '../../../../core/markup'
import { dialog } from '../../../../core/page/dialog'
import { addTemplates, render, template } from '../../../../core/templates'

/**
 * The topic `name` gives the keys `cart.customers.howTo.name.label` and
 * `cart.customers.howTo.name.desc`; `more` goes in unescaped, so it must be markup.
 */
const howTo = (topic: string, more = ''): string => /* html */ `
<section><b vimo-lang="cart.customers.howTo.${topic}.label"></b><p vimo-lang="cart.customers.howTo.${topic}.desc"></p>${more}</section>`

/**
 * The topics are mapped through a wrapper, since `map` would otherwise pass the index as `more`.
 */
const customers = {
  /** How several people order together. */
  howToModal: (): string =>
    template.modal({
      id: 'howTo_multipleCustomersModal',
      title: textOf('cart.customers.howTo.title'),
      body: [
        howTo('add', `<p class="alert alert-warning" vimo-lang="cart.customers.howTo.warningMessages"></p>`),
        ...['selection', 'name', 'actions'].map((topic) => howTo(topic)),
      ].join('<hr>'),
      closeBtn: { label: textOf('system.cancel') },
    }),
}

// Must come before the dialog's markup is built, which looks up `template.cart.customers`.
addTemplates('cart', { customers })

declare module '../../../../core/templates' {
  interface CartTemplates {
    customers: typeof customers
  }
}

export const openHowTo = dialog({
  markup: () => render('cartCustomersHowTo', () => template.cart.customers.howToModal()),
})
