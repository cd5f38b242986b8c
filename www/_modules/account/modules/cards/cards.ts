import './template'
import { changed } from '../../../../core/changed'
import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { fireChange } from '../../../../core/forms/dom'
import { atHand, join, later } from '../../../../core/late'
import { request } from '../../../../core/request'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { type CardsModules, vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import { readStoredCards } from '../../cardRecords'
import { tellOtherTabs } from '../../charging'
import type { StoredCard } from '../../protocol'
import { takesCards, walletOf } from './fcts'
import type { CreditCardAnswer, NewCardAnswer, WalletCard } from './protocol'
import { bindTiles } from './tiles'

export interface ListOptions {
  /** The card that the checkout shall pay with. */
  selected?: string
  /** A card was clicked. */
  onClick?(id: string, tile: JQuery): void
  /** A card was added from here. */
  onAddSuccess?(answer: CreditCardAnswer | NewCardAnswer): void
}

let stopWaiting = (): void => {}
/** The options with which the present tiles were drawn. */
let shown: ListOptions = {}

const cards = {
  /** The customer has something to do with cards here: his wallet is offered. */
  _enabled(): boolean {
    const { branchs, options } = vimo.datas
    if (atHand(vimo.modules.account.prepaid)._enabled()) return true
    return Object.values(branchs).some((branch) => takesCards(branch, options))
  },

  /** Keeps the customer's stored credit cards, in place of those before. */
  receivedCards(received: Record<string, StoredCard>): void {
    vimo.datas.user!.cards = readStoredCards(received)
    changed()
  },

  /** All that the customer has to pay with: credit cards first, then loyalty and gift cards. */
  getCardsList(): WalletCard[] {
    return walletOf(Object.values(vimo.datas.user?.cards ?? {}), atHand(vimo.modules.loyalty.userCards)())
  },

  /** Shows the customer's cards in every place for them, as soon as they are here, and the branches that take them. */
  list(options: ListOptions = {}): void {
    stopWaiting()
    stopWaiting = until(
      () => !isShown() || (cards._enabled() ? hasCards() : isFilled(vimo.datas.branchs)),
      { every: 100 },
      () => {
        if (!isShown()) return
        if (cards._enabled()) draw(options)
        else vimo.log('I', 'account.cards.list, Cards not enabled, return.')
      },
    )
  },

  /** The server has told the cards anew: the tiles that show follow. In the checkout the customer's choice stays. */
  refresh(): void {
    const { account, loyalty } = vimo.modules
    if (!$('.cardElement').length) return
    if (!location.hash.includes('/checkout')) return account.cards.list({ ...shown, selected: undefined })
    for (const { id, balance } of atHand(loyalty.userCards)())
      loyalty.routeEvent({ module: 'loyalty', action: 'balanceUpdate', datas: { id, balance } })
    chooseInCheckout()
  },

  /** Takes the card of a tile out of the wallet. */
  deleteCard(tile: JQuery): void {
    const { id = '', type = '' } = tile.get(0)!.dataset
    const { user } = vimo.datas
    delete (type === 'creditcard' ? user?.cards : user?.loyaltyCards)?.[id]
    request('account/card.remove', { id, type })
    tellOtherTabs()
    $('.cardElement')
      .filter((_, one) => one.dataset.id === id)
      .remove()
    const method = $<HTMLSelectElement>('[name="checkout.cc.select"]')
    const option = method.find('option').filter((_, { value }) => value === id || value === `loyalty:${id}`)
    if (!option.length) return
    option.remove()
    fireChange(method[0])
  },
}

/** There is a place on the page where cards may show. */
const isShown = (): boolean => /\/(account|checkout|cart)/.test(location.hash) || $('.catering_deposit_form').length > 0

function hasCards(): boolean {
  const { cart, user } = vimo.datas
  return (user?.cards !== undefined || !!cart.guest) && user?.loyaltyCards !== undefined
}

function draw(options: ListOptions): void {
  shown = options
  const { layout, modules } = vimo
  const view = { cards: cards.getCardsList(), canAdd: 1 }
  const places = $('.userCards_inner')
  layout.outContent(
    places,
    render('account_base_cards', () => template.account.cards.myCards(), view),
  )
  $('.userCards').show()
  chooseInCheckout(options.selected)
  const logo = layout.getLogo()
  if (logo)
    for (const image of places.find('[data-provider="pos"] .cardImage').toArray())
      modules.products.setImageDOM(image, logo)
  bindTiles(places, options)
}

/** The checkout pays with the tiles too. What goes wrong there leaves them as they are. */
function chooseInCheckout(selected?: string): void {
  if (!$('[name="checkout.cc.select"]').length) return
  try {
    const { manageLoyaltyCards } = vimo.modules.checkout
    manageLoyaltyCards.bind()
    const tile = $('.cardElement').filter((_, { dataset }) => dataset.id === selected)
    if (selected && tile.length) manageLoyaltyCards.selected(tile.first())
  } catch (error) {
    vimo.log('E', `account.cards.list: ${(error as Error).message}`)
  }
}

onCustomerLeaves(() => {
  stopWaiting()
  $('.userCards_inner').empty()
})

join(vimo.modules.account, {
  cards: later<typeof cards, typeof cards & CardsModules>(cards, { add: () => import('./add') }),
})

declare module '../../../../core/vimo' {
  interface CardsModules {}
  interface AccountModules {
    cards: typeof cards & CardsModules
  }
}
