/*
 * Builds the markup for adding a card: a dialog with one tile for each type, and the heading and
 * form that follow the choice. The credit card's form is fixed, while loyalty and gift cards take
 * their fields from `gateways`, by type and then by provider. `modal.base` and `form.gateway`
 * contain `{{…}}` tags and have to go through `render` with the modes of the types; `form.fields`
 * is put into the page as it is.
 */
import type { FieldDescription, FormDescription } from '../../../../core/forms/description'
import { asTyped } from '../../../../core/functions/strings'
import { escapeMarkup, icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

const texts = 'account.cards.add.modal.form'
/** The browser has nothing to fill in. */
const unknown = 'autocomplete="off"'
const save = (type: string): FormDescription['button'] => ({ label: `${texts}.${type}.submit`, block: true })

/**
 * `further` is spread last and wins over the defaults. The default `locale` points to the credit
 * card's texts, so fields of other types have to bring their own.
 */
const field = (name: string, further: Partial<FieldDescription> = {}): FieldDescription => ({
  type: 'text',
  name: `addCard.${name}`,
  locale: `${texts}.creditcard.fields.${name}`,
  required: true,
  ...further,
})

/** The card, then its owner, who is mostly known. */
const creditcard = (): FormDescription => ({
  id: 'addCreditCardForm',
  fieldsets: [
    {
      legend: `${texts}.creditcard.cardInfos.title`,
      fields: [
        field('ccnumber', { type: 'creditcard' }),
        [field('expiration', { mask: 'ccexp' }), field('cvv', { type: 'cvv' })],
        field('alias', { attr: unknown }),
      ],
    },
    {
      legend: `${texts}.creditcard.basic.title`,
      fields: [
        [field('firstname'), field('lastname')],
        field('phone', { type: 'phone' }),
        field('address'),
        [field('city'), field('zipcode')],
        [
          field('country', { type: 'select', values: 'vimo.datas.countries' }),
          field('state', { type: 'select', values: 'vimo.datas.states' }),
        ],
      ],
    },
  ],
  button: save('creditcard'),
})

const account = (type: string): FieldDescription =>
  field('account', { locale: `${texts}.${type}.fields.account`, attr: unknown })
/**
 * Serves loyalty cards as well, with the gift card's text.
 */
const label = field('label', {
  locale: `${texts}.giftcard.fields.label`,
  required: false,
  attr: unknown,
})

interface Group {
  id: string
  name: string
}

/** A gift card of the merchant's own point of sale belongs to a group of his branches, where there are groups. */
const ownGiftCard = (groups: Group[] = []): FieldDescription[] => {
  const locale = `${texts}.giftcard.fields.group`
  // Names arrive with entities, so they are decoded before they are escaped: `Montr&eacute;al` is
  // shown as Montréal. Escaping alone would show the entity itself.
  const options = groups.map(
    ({ id, name }) => `<option value="${escapeMarkup(id)}">${escapeMarkup(asTyped(name))}</option>`,
  )
  const group = field('group', {
    type: 'select',
    locale,
    values: `<option value="" vimo-lang="${locale}"></option>${options.join('')}`,
  })
  const pin = field('pin', {
    mask: 'int',
    locale: `${texts}.giftcard.fields.pin`,
    required: false,
    attr: unknown,
  })
  // Without groups the field is left out altogether, since its select would have nothing to offer.
  return [...(groups.length ? [group] : []), account('giftcard'), pin, label]
}

/**
 * Needs an entry for every pair of type and provider that the dialog can offer: `form.fields`
 * looks the pair up without a check and throws where it is missing.
 */
const gateways: Record<string, Record<string, (groups?: Group[]) => FieldDescription[]>> = {
  giftcard: { pos: ownGiftCard, plumwick: () => [account('giftcard'), label] },
  loyalty: { plumwick: () => [account('loyalty'), label], ostrel: () => [account('loyalty'), label] },
}

/**
 * The class `available` and the absence of `disabled` follow from the same flag, and the dialog's
 * click handler listens to that class. `type` names the mode, `text` the title: for gift cards
 * they differ, "giftcard" and "gift".
 */
const tile = (type: string, text: string, marks: string): string => /* html */ `
<button type="button" class="cardType{{#modes.${type}.available}} available{{/modes.${type}.available}}" data-type="${type}"{{^modes.${type}.available}} disabled{{/modes.${type}.available}}>
  <span class="cardTypeTitle">${textOf(`account.cards.add.modal.home.types.${text}`)}</span>
  <span class="cardTypeMarks">${marks}</span>
</button>`
/**
 * Repeated at rendering for each gateway of the type; `data-provider` is how `showLogo` finds the
 * mark of `pos`.
 */
const marksOf = (type: string): string =>
  `{{#modes.${type}.gateways}}<span class="cardMark" data-provider="{{provider}}" vimo-lang="{{name}}"></span>{{/modes.${type}.gateways}}`
/**
 * Written out here because the mode of credit cards lists no gateways.
 */
const brands = ['visa', 'mastercard'].map((brand) => `<span class="cardMark" data-provider="${brand}"></span>`).join('')

const modal = {
  /** The dialog that adds a card: first its type, then what that type needs. */
  base: (): string =>
    template.modal({
      id: 'accountAddCardModal',
      title: `${icon('credit-card')} ${textOf('account.cards.add.modal.title')}`,
      closeBtn: { label: textOf('system.cancel') },
      body: /* html */ `
<div class="addCardHome">
  <p>${textOf('account.cards.add.modal.home.selectType')}</p>
  ${tile('creditcard', 'creditcard', brands)}
  ${tile('loyalty', 'loyalty', marksOf('loyalty'))}
  ${tile('giftcard', 'gift', marksOf('giftcard'))}
</div>
<div class="addCardForm" hidden></div>`,
    }),
}

const form = {
  /** What stands above the fields of each type. */
  base: (type: string): string => /* html */ `
<div class="addCardHeading">
  <button type="button" class="btn btn-default addCardBack" vimo-lang-title="system.back">${icon('chevron-left')}</button>
  <h4>${textOf(`${texts}.${type}.title`)}</h4>
</div>`,

  creditcard: (): string => template.formBuilder(creditcard()),

  /** A card of a gateway: which one, then its fields. */
  gateway(type: string): string {
    // Anything but "loyalty" counts as a gift card, so the form's id is either
    // `addLoyaltyCardForm` or `addGiftCardForm`.
    const word = type === 'loyalty' ? 'Loyalty' : 'Gift'
    // The request to choose is the first option and so is selected at the start; without it the
    // first gateway is. The result stands outside `.fields`, so replacing the fields doesn't
    // remove it.
    return /* html */ `
<form id="add${word}CardForm" action="nobots.html" method="post">
  <select id="add${word}Card_selectedProvider" class="form-control selectedProvider" vimo-lang-title="${texts}.${type}.pleaseSelect">
    {{#showPleaseSelect}}<option value="_SELECT_" vimo-lang="${texts}.${type}.pleaseSelect"></option>{{/showPleaseSelect}}
    {{#gateways}}<option value="{{provider}}" vimo-lang="{{name}}"></option>{{/gateways}}
  </select>
  <div class="addCardResult"></div>
  <div class="fields"></div>
</form>`
  },

  // `groups` matters to gift cards of `pos` only; the other entries ignore it.
  fields: (type: string, gateway: string, groups?: Group[]): string =>
    template.formBuilder({ fieldsOnly: true, fields: gateways[type]![gateway]!(groups), button: save(type) }),
}

const own = { modal, form }
addTemplates('account', { cards: own })

declare module '../../../../core/templates' {
  interface CardTemplates {
    modal: typeof modal
    form: typeof form
  }
}
