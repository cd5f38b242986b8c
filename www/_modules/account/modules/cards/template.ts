/*
 * Holds the markup of the wallet: a panel for the account page, and the tiles that are drawn into
 * its `userCards_inner`. `draw` in the cards module renders the tiles from a list of `WalletCard`
 * and then shows the panel, which starts hidden. The classes and `data-` attributes are what the
 * click handlers and `deleteCard` find a card by, so they have to change together.
 */
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import '../../../../styles/wallet.scss'

const plus = icon('plus', 'fa-2x')

/**
 * A tile shows the customer's label, or the translated `name` where the label is empty. A credit
 * card has the balance null, so that part is left out. The delete question lies hidden in its own
 * tile, which lets the handlers find it from any button inside. The id "new" is reserved for the
 * tile that adds a card.
 */
const cards = {
  /** The customer's wallet on his account page. It shows with its first card. */
  base: (): string =>
    template.panel({
      cls: 'default userCards',
      attr: ' style="display: none"',
      header: /* html */ `
<h2 class="panel-title">${icon('credit-card')} ${textOf('account.cards.title')}</h2>
<button type="button" class="btn btn-default addCardBtn">${icon('plus')} ${textOf('account.cards.add.button')}</button>`,
      body: '<div class="userCards_inner"></div>',
    }),

  /** A tile for each means of payment, and one to add another. */
  myCards: (): string => /* html */ `
<div class="walletCards">
{{#cards}}
  <div class="cardElement{{#selected}} selected{{/selected}}" data-id="{{id}}" data-type="{{type}}" data-provider="{{provider}}" role="group" {{#label}}aria-label="{{label}}"{{/label}}{{^label}}vimo-lang-aria-label="{{name}}"{{/label}}>
    <div class="cardFace">
      ${icon('check-circle', 'cardSelected')}
      <div class="cardImage"></div>
      {{#label}}<div class="cardLabel">{{label}}</div>{{/label}}
      {{^label}}{{#name}}<div class="cardLabel" vimo-lang="{{name}}"></div>{{/name}}{{/label}}
      <div class="cardInfos">
        {{#number}}<span class="cardNumber">{{number}}</span>{{/number}}
        {{#balance}}<span class="cardBalance" vimo-lang-price="{{balance}}"></span>{{/balance}}
      </div>
    </div>
    <div class="cardTools">
      {{#refillable}}<button type="button" class="btn refillCardBtn" vimo-lang-title="account.cards.refill">${icon('refresh')}</button>{{/refillable}}
      {{#deletable}}<button type="button" class="btn deleteCardBtn" vimo-lang-title="account.cards.deleteCard.btns.deleteCard">${icon('trash-o')}</button>{{/deletable}}
    </div>
    {{#deletable}}
    <div class="deleteCardOverlay" role="alertdialog" vimo-lang-aria-label="account.cards.deleteCard.title" hidden>
      <p>${textOf('account.cards.deleteCard.title')}</p>
      <button type="button" class="btn btn-danger deleteCardConfirmBtn">${textOf('account.cards.deleteCard.btns.deleteCard')}</button>
      <button type="button" class="btn btn-default deleteCardCancelBtn">${textOf('account.cards.deleteCard.btns.cancel')}</button>
    </div>
    {{/deletable}}
  </div>
{{/cards}}
{{#canAdd}}<button type="button" class="cardElement addCardTile" data-id="new">${plus} ${textOf('account.cards.add.button')}</button>{{/canAdd}}
</div>`,
}

// Runs on import, so this module has to be loaded before `template.account.cards` is used.
addTemplates('account', { cards })

/**
 * `CardTemplates` is empty here for another module to extend by declaration merging.
 */
declare module '../../../../core/templates' {
  interface AccountTemplates {
    cards: typeof cards & CardTemplates
  }
  /** The templates of the dialog that adds a card. */
  interface CardTemplates {}
}
