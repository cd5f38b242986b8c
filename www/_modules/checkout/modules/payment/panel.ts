import { changed } from '../../../../core/changed'
import { $ } from '../../../../core/dom'
import { readCardNumber } from '../../../../core/forms/cards'
import { toNumber } from '../../../../core/rules/money'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { slideDown } from '../../../../core/ui/motion'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { checkout } from '../../checkout'
import { dropProofs } from '../../proofs'
import { isTipped, kindOf, loyaltyCardIn, type PaymentModel } from '../../rules/payment'
import { loyaltyCards, paymentNow, waysToPay } from '../../view'
import { journeyNow } from '../journey/journey'
import { loyaltyEntry } from './balances'
import { showAsRows } from './choices'
import {
  amountDue,
  cardField,
  fieldIn,
  isPayingAgain,
  method,
  methodField,
  methodIn,
  payForm,
  sentTip,
  tipField,
  valueIn,
} from './form'
import { missing } from './ready'
import { bindTips, setTip, showShares } from './tips'

/** Shows a part of the panel. The fields of one that is hidden are neither checked nor sent. */
function open(part: JQuery, isOpen: boolean): void {
  toggle(part.prop('disabled', !isOpen), isOpen)
}

/** Binds the payment panel inside a form: that of the page, or that of another try to pay. */
export function manageCCFields(form: JQuery): void {
  const methods = methodField(form)
  const { payments_loyalty, userLoyaltyCards } = waysToPay()
  // A loyalty card that can pay is chosen as soon as its tile is there.
  const hasOther = payments_loyalty && (userLoyaltyCards || []).some(({ id, type }) => type === 'loyalty' && canPay(id))
  if (!isFilled(vimo.datas.user?.cards) && !hasOther && methods.find('option[value="new"]').length) methods.val('new')
  if (methods.is('.atKiosk')) methods.prop('selectedIndex', methods.find('option').length - 1)
  checkout.generateDatesFields(form)
  bindHelp(form)
  bindTips(form)
  form
    .off('.payment')
    .on('change.payment', `select[name="${method}"]`, () => choose(form))
    .on('input.payment change.payment', '.newCC :input, .existCC :input', changed)
    .on('input.payment', `[name="${cardField('ccnumber')}"]`, () => showBrand(form))
    .on('focusin.payment change.payment', `[name^="${cardField('exp')}"]`, () => {
      form.find(`[name^="${cardField('exp')}"]`).attr('data-seen', 'true')
      changed()
    })
    .on('click.payment', '.whyNoSend button', () => leadToMissing(form))
    .on('change.payment', `[name="${cardField('country')}"]`, ({ target }) => {
      const code = fieldIn(form, cardField('zipcode')).attr('data-country', (target as HTMLSelectElement).value)
      vimo.forms.bindFields.bindMasks(code)
    })
    .on('click.payment', '.userCards .cardElement', ({ currentTarget, target }) => {
      // A tile may have buttons of its own.
      const isTile = [undefined, currentTarget].includes($(target).closest('button').get(0))
      if (isTile) checkout.manageLoyaltyCards.selected($(currentTarget))
    })
  showAsRows(methods)
  choose(form)
  checkout.manageLoyaltyCards.bind()
}

function showBrand(form: JQuery): void {
  form.find('.cardBrand').text(readCardNumber(valueIn(form, cardField('ccnumber'))).name ?? '')
}

/** Leads to what the payment lacks. */
function leadToMissing(form: JQuery): void {
  const field = fieldIn(form, missing()?.field ?? '').filter(':enabled')
  const shown = field.is('.asRows') ? field.siblings('.payChoices').find('button:enabled') : field
  field.closest('details').prop('open', true)
  vimo.scrollTo(shown.first().closest('.form-group, .panel'), 300)
  shown.get(0)?.focus({ preventScroll: true })
}

/** The explanations beside the fields read their texts anew each time: the language may have changed. */
function bindHelp(form: JQuery): void {
  for (const [button, path] of [
    ['.cvvHelp', 'cvvInfosModal'],
    ['.aliasHelp', 'ccAliasInfosModal'],
  ] as const) {
    const title = (): string => vimo.functions.language.getLocale(`checkout.${path}.title`)
    form.find(button).popover({ html: true, placement: 'left', title, content: () => template.checkout[path]() })
  }
}

/** Follows the choice of how to pay. */
function choose(form: JQuery): void {
  const methods = methodField(form)
  const chosen = String(methods.val() ?? '')
  const kind = kindOf(chosen)
  const model = paymentNow()
  // The confirmation of a payment service holds for the former way to pay.
  dropProofs()
  methods.find('option[value=""]').prop('disabled', !!chosen)
  open(form.find('.newCC'), kind === 'new')
  open(form.find('.existCC'), kind === 'stored')
  toggle(form.find('.haveCardInHand'), kind === 'new' || kind === 'stored')
  toggle(form.find('.balanceChosen'), chosen === 'balance')
  toggle(form.find('.loyaltyNoCardsError'), kind === 'none' && model.loyaltyMandatory)
  form.find('.paypalArea').hide()
  // The wallet's own button may have taken its place. It stays hidden while the customer is asked about a recent order.
  if (!form.find('.recentOrderExists').is(':visible')) form.find('.submitBtn').show()
  offerTip(form, isTipped(chosen) && model.tipsallowed)
  offerRewards(form, kind === 'new' || kind === 'stored' ? model : undefined)
  showTiles(form, chosen, model)
  if (chosen === 'stripe') checkout.hostedCard.open(form)
  if (chosen === 'paypal') checkout.walletButton.show(form)
  changed()
}

/**
 * A tip is for whoever pays by card, and begins anew with each way to pay. An order that has left keeps its own, for every
 * card that is tried, and so does one that is about to leave while its customer comes back to the page.
 */
function offerTip(form: JQuery, isOffered: boolean): void {
  if (!tipField(form).length) return
  if (isPayingAgain()) setTip(isOffered ? sentTip() : 0)
  else if (Number(vimo.datas.cart.tip) && journeyNow().state !== 'leaving') setTip(0)
  showShares()
  const places = form.find('.tipsPanel, .tipRow')
  if (!isOffered) return void places.hide()
  for (const place of places.filter(':hidden').toArray()) void slideDown(place)
}

/** The card that earns the points. Where there is one, nobody needs to choose. */
function offerRewards(form: JQuery, model?: PaymentModel): void {
  const cards = model?.loyalty.rewards.cards ?? []
  const entries = cards.map(({ account, id, name }) =>
    $('<option>', { value: id, 'vimo-lang': name, 'vimo-lang-append': ` #${account}` }),
  )
  const list = fieldIn(form, 'checkout.loyalty.rewards.card').empty().append(entries)
  if (entries.length) vimo.functions.language.parseLocales(list)
  toggle(form.find('.rewardCards'), entries.length > 1)
}

const tilesIn = (form: JQuery): JQuery => form.find('.userCards .cardElement')

/** The chosen loyalty or gift card shows; where only they can pay, all of them. */
function showTiles(form: JQuery, chosen: string, { loyaltyMandatory }: PaymentModel): void {
  const card = loyaltyCardIn(chosen) ?? chosen
  for (const tile of tilesIn(form).toArray()) {
    const { id, type = '' } = tile.dataset
    const isLoyalty = ['loyalty', 'giftcard'].includes(type)
    const isAdding = id === 'new'
    const isChosen = !isAdding && id === card
    toggle(
      $(tile),
      isAdding ? loyaltyMandatory || !!loyaltyCardIn(chosen) : isLoyalty && (isChosen || loyaltyMandatory),
    )
    tile.classList.toggle('selected', isChosen)
  }
}

/** The tiles of the customer's cards. */
export const manageLoyaltyCards = {
  /** The tiles have been drawn anew. */
  bind(model: PaymentModel = paymentNow()): void {
    const form = payForm()
    followStored(form, model)
    showTiles(form, methodIn(form), model)
    const loyal = tilesIn(form).filter('[data-type="loyalty"]')
    const { loyaltyMandatory, payments_loyalty } = model
    if (loyaltyMandatory) toggle(form.find('.loyaltyNoCardsError'), !loyal.length)
    // Whoever has chosen already has his reasons, and a card that can't pay is no offer.
    if (!payments_loyalty || methodIn(form)) return
    const able = loyal.filter((_, { dataset }) => canPay(dataset.id))
    const first = able.length || !loyaltyMandatory ? able : loyal
    if (first.length) checkout.manageLoyaltyCards.selected(first.first())
  },

  /** Pays with the card, or in the way, of a tile. */
  selected(tile: JQuery): void {
    const form = payForm()
    const { id = '', type = '' } = tile.get(0)?.dataset ?? {}
    if (!id || id === 'new') return
    const value = ['loyalty', 'giftcard'].includes(type) ? `loyalty:${id}` : id
    const methods = methodField(form)
    if (methods.val() === value) return
    const entry = (): JQuery => methods.find('option').filter((_, option) => option.value === value)
    if (!entry().length) addCard(methods, id)
    if (entry().length) methods.val(value).trigger('change')
  },
}

/** The customer may have added or deleted credit cards since the page was drawn, here or in another tab. */
function followStored(form: JQuery, { userCards }: PaymentModel): void {
  const methods = methodField(form)
  const group = methods.find('optgroup[data-type="creditcard"]')
  if (!userCards || !group.length) return
  const entries = group.find<HTMLOptionElement>('[data-type="stored"]')
  const offered = new Set(entries.get().map(({ value }) => value))
  for (const { id } of userCards) if (!offered.delete(id)) addCard(methods, id)
  const gone = entries.filter((_, { value }) => offered.has(value))
  const wasChosen = gone.get().some(({ selected }) => selected)
  gone.remove()
  if (wasChosen) methods.trigger('change')
}

/** The loyalty card covers the order. */
const canPay = (card = ''): boolean => toNumber(vimo.datas.user?.loyaltyCards?.[card]?.balance) >= amountDue()

/** Offers a card that has been added since the page was drawn. */
function addCard(methods: JQuery<HTMLSelectElement>, id: string): void {
  const stored = vimo.datas.user?.cards?.[id]
  const loyal = loyaltyCards().find((card) => card.id === id)
  const entry = stored
    ? render('storedOption', () => template.checkout.panels.paymentsForm.storedOption(), stored)
    : loyal && loyaltyEntry(loyal)
  if (!entry) return
  const group = methods.find(`optgroup[data-type="${stored ? 'creditcard' : 'loyalty'}"]`)
  vimo.layout.outContent(group.length ? group : methods, entry, 'prepend')
}

/** Fills the months and the years in which a card may end. */
export function generateDatesFields(form: JQuery): void {
  const now = vimo.Date.get()
  const fill = (name: string, first: number, count: number, chosen: number): void => {
    const entries = Array.from({ length: count }, (_, index) => String(first + index).padStart(2, '0'))
    form
      .find(`[name$=".exp.${name}"]`)
      .html(entries.map((entry) => `<option>${entry}</option>`).join(''))
      .val(String(chosen).padStart(2, '0'))
  }
  fill('month', 1, 12, now.getMonth() + 1)
  fill('year', now.getFullYear(), 16, now.getFullYear())
}
