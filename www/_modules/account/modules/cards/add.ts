/*
 * Lets the customer add a credit card, a loyalty card or a gift card. The dialog offers the types
 * that `modesOf` finds available, then shows the form of the chosen one; submitting it sends the
 * card with `sendOnce`, and a settle function either stores the card and ends in `finish` or tells
 * in the form why it was refused. Answers that come in through `add.result` take the same settle
 * functions. The variable `next` carries the caller's `onSuccess` past the closing of the dialog,
 * so it has to be set before `open.close()`.
 */
import { pointOut } from '../../../../core/forms/dom'
import { account } from '../../account'
import './addTemplate'
import { customerNames, forVisitor } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { asTyped } from '../../../../core/functions/strings'
import { join } from '../../../../core/late'
import { escapeMarkup, textOf } from '../../../../core/markup'
import { dialog } from '../../../../core/page/dialog'
import type { MessageOf } from '../../../../core/protocol'
import { isOn } from '../../../../core/rules/flags'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { cardName, loyalty } from '../../../loyalty/gateways'
import { readLoyaltyCards } from '../../cardRecords'
import { say, sendOnce, tellOtherTabs } from '../../charging'
import { choosePhone, mobileOf } from '../../fcts'
import type { ListOptions } from './cards'
import { takesNewCreditCards } from './fcts'
import type { CreditCardAnswer, NewCard, NewCardAnswer, NewCreditCard } from './protocol'

type CardType = 'creditcard' | 'loyalty' | 'giftcard'
interface AddOptions {
  /** Gets the answer once the card is in the wallet. */
  onSuccess?: ListOptions['onAddSuccess']
}
/**
 * What the templates learn about one type. Credit cards have neither `gateways` nor
 * `showPleaseSelect`, since no gateway is chosen for them.
 */
interface Mode {
  available: boolean
  showPleaseSelect?: boolean
  gateways?: { provider: string; name: string }[]
}

/** Which kinds of cards the customer can add, and who runs them. */
function modesOf(): Record<CardType, Mode> {
  const { datas, modules } = vimo
  const { branchs, options } = datas
  // With loyalty switched off the list is empty, so neither loyalty nor gift cards can be added.
  const all = isOn(options.loyalty?.enabled) ? Object.values(loyalty.gateways()) : []
  const runBy = (ability: 'loyalty' | 'giftcard'): Mode => {
    const gateways = all
      .filter((gateway) => gateway.enabled && gateway[ability])
      .map(({ provider }) => ({ provider, name: cardName(provider, ability) }))
    // One gateway gives `available` without `showPleaseSelect`, and its fields appear at once;
    // with two the customer is first asked to choose; with none the tile is disabled.
    return { available: gateways.length > 0, showPleaseSelect: gateways.length > 1, gateways }
  }
  // Who has to pay with a loyalty card needs a credit card for nothing but the purchase of points.
  const isPointless = modules.loyalty._datas.must && !isOn(options.loyalty?.usePoints?.enabled)
  // One branch that passes `takesNewCreditCards` is enough to offer the type.
  return {
    creditcard: { available: !isPointless && Object.values(branchs).some(takesNewCreditCards) },
    loyalty: runBy('loyalty'),
    giftcard: runBy('giftcard'),
  }
}

/** The caller's `onSuccess`, which often opens another dialog: it runs once this one has closed. */
let next: (() => void) | undefined

const open = dialog({
  // The branches tell which cards are taken, and the form lists countries with their states.
  isReady() {
    const { branchs, countries, states } = vimo.datas
    return isFilled(branchs) && isFilled(countries) && isFilled(states?.CA)
  },
  markup: (_preset?: string, _options?: AddOptions) =>
    render('accountAddCardModal', () => template.account.cards.modal.base(), { modes: modesOf() }),
  bind(element, preset, options) {
    showLogo(element.find('.cardMark[data-provider="pos"]'))
    // "loyalty:ostrel" becomes type "loyalty" and gateway "ostrel"; "creditcard" leaves `gateway`
    // undefined.
    const [type = '', gateway] = preset?.split(':') ?? []
    const home = element.find('.addCardHome')
    const area = element.find('.addCardForm')
    // Both handlers have to be bound before the click that is triggered below.
    element
      .on('click', '.cardType.available', ({ currentTarget }) => {
        home.attr('hidden', '')
        showForm(element, currentTarget.dataset.type as CardType, { gateway, ...options })
      })
      .on('click', '.addCardBack', () => {
        // The form is removed and not just hidden, so nothing that was typed remains when the
        // customer goes back to the types.
        area.attr('hidden', '').empty()
        home.removeAttr('hidden').find('.available').first().trigger('focus')
      })
    // A preset takes the same way as a customer's click. Only a tile with the class `available`
    // matches, so a type that can't be added, or no preset, leaves the choice of types on the
    // screen.
    home.find(`.available[data-type="${CSS.escape(type)}"]`).trigger('click')
  },
  closed() {
    // Set by `finish` alone: when the customer closes the dialog himself, nothing follows. It is
    // cleared afterwards so that a later closing doesn't run it again.
    next?.()
    next = undefined
  },
})

function showLogo(places: JQuery): void {
  const logo = vimo.layout.getLogo()
  if (logo) for (const place of places.toArray()) vimo.modules.products.setImageDOM(place, logo)
}

/** What the form of one type works with. */
interface Adding extends AddOptions {
  gateway?: string
}

/**
 * Fills the form area for one type. The credit card has a fixed form and is done at the early
 * return; the two other types share a form whose fields change with the chosen gateway.
 */
function showForm(element: JQuery, type: CardType, adding: Adding): void {
  const { cards } = template.account
  const area = element.find('.addCardForm').removeAttr('hidden')
  const heading = cards.form.base(type)
  if (type === 'creditcard') {
    vimo.layout.outContent(area, heading + cards.form.creditcard())
    vimo.forms.fillFromObj(ownerOf(), 'addCard')
    area.find('input').first().trigger('focus')
    vimo.forms.onSubmit(area.find('form'), {
      submit: (_, { addCard }) => void addCreditCard(element, addCard as NewCreditCard, adding),
    })
    return
  }
  const mode = modesOf()[type]
  vimo.layout.outContent(
    area,
    render(`addCardForm_${type}`, () => heading + cards.form.gateway(type), mode),
  )
  // With a single gateway the select is hidden but stays in the form, because `provider` reads the
  // choice from it.
  const select = area.find<HTMLSelectElement>('.selectedProvider').toggle(!!mode.showPleaseSelect)
  const provider = (): string => String(select.val())
  // Runs at the start and at each change. While `_SELECT_` is chosen there are no fields, nor the
  // button that `form.fields` describes with them. A message about the former gateway is cleared
  // too.
  const showFields = (): void => {
    const groups = vimo.datas.options.headOffice?.dataSync?.groups
    const isChosen = provider() !== '_SELECT_'
    vimo.layout.outContent(area.find('.fields'), isChosen ? cards.form.fields(type, provider(), groups) : '')
    area.find('.addCardResult').empty()
  }
  select.on('change', showFields)
  // Only a gateway from the list is selected; any other value would leave the select without a
  // choice. `val` triggers no change event, hence the call of `showFields` after it.
  if (mode.gateways?.some((one) => one.provider === adding.gateway)) select.val(adding.gateway!)
  showFields()
  // Bound once to the form, which stays while its fields are replaced. `provider()` is read at
  // submission, so it gives the gateway chosen last.
  vimo.forms.onSubmit(area.find('form'), {
    submit: (_, { addCard }) =>
      void addGatewayCard(element, { ...(addCard as NewCard), type, provider: provider() }, adding),
  })
}

/** What is known of the owner of a new credit card: the customer himself, at the first address that he still has. */
function ownerOf(): Record<string, string | undefined> {
  const user = vimo.datas.user ?? {}
  const { country, city, region } = vimo.cfg.user?.geoip ?? {}
  const home = Object.values(user.addresses ?? {}).find(({ deleted }) => !isOn(deleted))
  const phone = choosePhone({ phone: user.phone, mobile: mobileOf(user) })
  const land = home?.country ?? country
  const { firstname, lastname } = customerNames(user)
  // Each field falls back by itself: a missing city, state or country comes from `geoip`, but a
  // missing zipcode stays empty, and the street is filled in only when its number is known as
  // well.
  return {
    firstname,
    lastname,
    phone: phone ? vimo.i18n.phones.format(land ?? 'CA', phone.number ?? '') : '',
    address: home?.stnumber && home.street ? `${home.stnumber} ${home.street}` : '',
    city: home?.city ?? asTyped(city),
    zipcode: home?.zipcode,
    state: home?.state ?? region,
    country: land,
  }
}

const sending = { message: 'account.cards.add.sending', unknown: 'account.cards.add.unknown' }

async function addCreditCard(element: JQuery, card: NewCreditCard, { onSuccess }: Adding): Promise<void> {
  // "09/31" gives month "09" and year "31"; without a slash the year is empty. `expiration` itself
  // is sent along with `exp`.
  const [month = '', year = ''] = card.expiration.split('/')
  const place = element.find('.addCreditCardFormResult')
  const datas = { ...card, exp: { month, year } }
  const answer = await sendOnce('account/creditcard.add', datas, { dialog: element, place, ...sending })
  if (answer) settleCreditCard(answer, place, onSuccess)
}

function settleCreditCard(answer: CreditCardAnswer, place: JQuery, onSuccess: AddOptions['onSuccess']): void {
  if (answer.result === 'success') {
    // The cards have to be stored before `finish`, which shows the list.
    if (answer.cards) account.cards.receivedCards(answer.cards)
    return finish(answer, {}, onSuccess)
  }
  const { datas } = answer
  // A refusal may bring a text or an object: the text is shown as it is, the object as JSON. Both
  // are escaped because they go into markup.
  const details = datas === undefined ? '' : escapeMarkup(typeof datas === 'string' ? datas : JSON.stringify(datas))
  say(place, 'error', `${textOf('account.cards.add.refused')} <small>${details}</small>`)
}

/** The field that each reason of a refusal is about. */
const faults: Record<string, string> = {
  id_not_found: 'account',
  already_exists: 'account',
  invalid_pin: 'pin',
  account_disabled: 'account',
}

async function addGatewayCard(element: JQuery, card: NewCard, { onSuccess }: Adding): Promise<void> {
  const place = element.find('.addCardResult')
  const name = card.type === 'loyalty' ? 'account/loyaltyCard.add' : 'account/giftCard.add'
  const answer = await sendOnce(name, card, { dialog: element, place, ...sending })
  if (answer) settleGatewayCard(answer, place, onSuccess)
}

function settleGatewayCard(answer: NewCardAnswer, place: JQuery, onSuccess?: AddOptions['onSuccess']): void {
  const { result, card, errorCode = '' } = answer
  if (result === 'success') {
    const { user } = vimo.datas
    // The new card is spread last, so it replaces a record under the same key.
    if (card && user) user.loyaltyCards = { ...user.loyaltyCards, ...readLoyaltyCards([card]) }
    return finish(answer, { selected: card?.id }, onSuccess)
  }
  // A reason that isn't in `faults`, or none at all, gets the general text, as there is no field
  // to point out.
  if (!Object.hasOwn(faults, errorCode)) return say(place, 'error', textOf('account.cards.add.refused'))
  // For `invalid_pin` this shows the text of that reason and points out `addCard.pin`;
  // `already_exists` leads to `addCard.account`.
  say(place, 'error', textOf(`account.cards.add.modal.form.loyalty.answers.errors.${errorCode}`))
  pointOut(place.closest('form').find(`[name="addCard.${faults[errorCode]}"]`))
}

function finish(
  answer: CreditCardAnswer | NewCardAnswer,
  shown: ListOptions,
  onSuccess: AddOptions['onSuccess'],
): void {
  // What was to follow the new card, such as a refill, is given up with the dialog.
  next = open.isOpen() ? () => onSuccess?.(answer) : undefined
  // Comes after `next` is set, since `closed` is what runs it.
  open.close()
  tellOtherTabs()
  account.cards.list(shown)
}

type AddMessage = Extract<MessageOf<'account'>, { action: 'creditcard.add' | 'loyaltyCard.add' | 'giftCard.add' }>

const add = {
  /** Opens the dialog that adds a card; "loyalty" or "loyalty:ostrel" leads on to its form at once. */
  modal(preset?: string, options?: AddOptions): void {
    // A preset is read in `bind`, when the dialog opens. One that is open already is therefore
    // closed, and opened again with the new preset a second later.
    if (!open.isOpen()) return open(preset, options)
    open.close()
    setTimeout(forVisitor(open), 1000, preset, options)
  },

  /** Takes an answer that no question of this page awaits any more. */
  result(message: AddMessage): void {
    // If the dialog is no longer in the page, the places found in it are empty, yet a successful
    // answer still stores its card. No `onSuccess` is passed on from here.
    const element = $('#accountAddCardModal')
    if (message.action === 'creditcard.add')
      settleCreditCard(message.datas, element.find('.addCreditCardFormResult'), undefined)
    else settleGatewayCard(message.datas, element.find('.addCardResult'))
  },
}

join(account.cards, { add })

declare module '../../../../core/vimo' {
  interface CardsModules {
    add: typeof add
  }
}
