import { changed } from '../../core/changed'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { routed } from '../../core/routed'
import { isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import { viewCard } from './fcts'
import type { Gateway, LoyaltyCardView } from './protocol'

type Abilities = Pick<Gateway, 'loyalty' | 'getPoints' | 'giftcard'>
const gateway = (provider: string, abilities: Abilities): Gateway => ({
  provider,
  enabled: false,
  available: 1,
  ...abilities,
})

/** Locale path of what a card is called: by who runs it, or by what it is where the merchant has given no name. */
export function cardName(provider: string, type: string): string {
  const names = vimo.datas.options.loyalty?.gateways?.[provider]?.name
  if (Object.values(names ?? {}).some(Boolean)) return `vimo.datas.options.loyalty.gateways.${provider}.name`
  return `account.cards.add.modal.home.types.${type === 'giftcard' ? 'gift' : 'loyalty'}`
}

const own = {
  /** Who can run the site's loyalty and gift cards, in the order in which customers see them. */
  _gws: {
    pos: gateway('pos', { loyalty: 0, getPoints: 0, giftcard: 1 }),
    plumwick: gateway('plumwick', { loyalty: 1, getPoints: 1, giftcard: 1 }),
    ostrel: gateway('ostrel', { loyalty: 1, getPoints: 0, giftcard: 0 }),
  } as Record<string, Gateway>,

  /** A copy of the table, which says of each whether the site works with it. */
  gateways(): Record<string, Gateway> {
    const { _gws } = vimo.modules.loyalty
    const chosen = vimo.datas.options.loyalty?.gateways
    for (const [provider, one] of Object.entries(_gws))
      Object.assign(one, { provider, enabled: isOn(chosen?.[provider]?.enabled) })
    return structuredClone(_gws)
  },

  /** The customer's loyalty and gift cards, as lists show them. */
  userCards(): LoyaltyCardView[] {
    const { _gws } = vimo.modules.loyalty
    return Object.values(vimo.datas.user?.loyaltyCards ?? {}).map((card) => {
      const { provider, type } = card
      return viewCard(card, cardName(provider, type), Object.hasOwn(_gws, provider) ? _gws[provider] : undefined)
    })
  },

  routeEvent: routed<'loyalty'>({
    balanceUpdate({ id, balance }) {
      const cards = vimo.datas.user?.loyaltyCards
      if (!cards || !Object.hasOwn(cards, id)) return
      cards[id]!.balance = balance
      const shown = $('.cardElement').filter((_, tile) => tile.dataset.id === id)
      vimo.functions.language.parseLocales(shown.find('.cardBalance').attr('vimo-lang-price', balance))
      changed()
    },
  }),
}

export const loyalty = join(vimo.modules.loyalty, own)

type Own = typeof own
declare module '../../core/vimo' {
  interface LoyaltyModules extends Own {}
}
