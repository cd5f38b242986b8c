import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { ask } from '../../../../core/page/ask'
import { isKiosk } from '../../../../core/state'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { until } from '../../../../core/wait'
import type { OrderRecord } from '../../protocol'
import { readOrders } from '../../rules/order'
import { ownTrace, travel } from '../journey/journey'
import { dropStored, storedTrace } from '../journey/store'
import { isLost, orderOf } from '../submission/fcts'

/** Milliseconds for which the answer is worth something. */
const kept = 600_000

let isAsking = false
/** The recent orders after which the customer has said that he wants another one. */
let agreed: string[] = []

/** Asks a customer who has only just ordered whether he wants to order again. */
const checkLastOrder = {
  /** The latest answer, which holds while the server is asked anew. */
  _status: null as { lastCheck: number; orders: OrderRecord[] } | null,
  _emptyTimer: undefined as ReturnType<typeof setTimeout> | undefined,

  /** Asks the server for the customer's recent orders. */
  check(): void {
    if (isKiosk() || isAsking) return
    isAsking = true
    clearTimeout(checkLastOrder._emptyTimer)
    void ask('checkout/checkLastOrder', {}).then((orders) => {
      // The customer may have gone on meanwhile.
      if (!isAsking) return
      isAsking = false
      checkLastOrder._status = Array.isArray(orders) ? { lastCheck: Date.now(), orders: readOrders(orders) } : null
      checkLastOrder._emptyTimer = setTimeout(() => checkLastOrder.clear(), kept)
      checkLastOrder.display()
    })
  },

  /** Puts the question in place of the button that sends the order. */
  display(): void {
    if (!checkLastOrder._status) return
    const warnings = (): JQuery => $('.recentOrderExists')
    const show = (): void => {
      const order = recentOrders().find(({ id }) => !agreed.includes(id))
      offerSubmit(!order)
      if (order) askAgain(warnings(), order)
      else warnings().hide()
    }
    until(() => warnings().length, { every: 100, route: '#!/checkout', limit: kept }, show)
  },

  /** Forgets the answer: a customer who comes back is asked anew. */
  clear(): void {
    clearTimeout(checkLastOrder._emptyTimer)
    checkLastOrder._status = null
    isAsking = false
    agreed = []
  },
}

export const recentOrders = (): OrderRecord[] => checkLastOrder._status?.orders ?? []

/** The server has told the customer's recent orders after this moment. */
export const wasAskedSince = (date: string): boolean => (checkLastOrder._status?.lastCheck ?? 0) > Date.parse(date)

/** Shows the button that sends the order, unless that of a wallet has taken its place. */
function offerSubmit(isOffered: boolean): JQuery {
  const hasWallet = $('.paypalArea').is((_, { style }) => style.display !== 'none')
  return toggle($('.checkoutPageSubmit'), isOffered && !hasWallet)
}

function askAgain(warnings: JQuery, { branchid, pos_orderid }: OrderRecord): void {
  const { datas, functions, modules } = vimo
  vimo.log('I', ['User ordered recently, show the warning.', branchid, pos_orderid])
  const branch = datas.branchs[branchid]
  const phone = (branch && modules.branchs.functions.branchPhone(branch)) || datas.siteInfos?.phone || ''
  // An empty value would leave its placeholder standing.
  const shownPhone = phone ? vimo.i18n.phones.format('CA', phone) : ' '
  const number = pos_orderid ? `(#${pos_orderid})` : ' '
  functions.language.parseLocales(
    warnings.show().find('.recentOrderExistsText').attr({ 'vimo-recentOrderId': number, 'data-phone': shownPhone }),
  )
  warnings
    .off('.recentOrder')
    .on('click.recentOrder', '.continueAnyway', () => {
      vimo.log('I', 'The customer wants another order.')
      agreed = recentOrders().map(({ id }) => id)
      // The recent order may be the very one that was thought lost: nobody needs to hear of that any more.
      const former = ownTrace() ?? storedTrace()
      if (isLost(former) && orderOf(former, recentOrders())) {
        travel({ type: 'forgetLost' })
        dropStored(former)
        vimo.modules.checkout.results.remind()
      }
      warnings.hide()
      offerSubmit(true).trigger('focus')
    })
    .on('click.recentOrder', '.abortOrder', ({ currentTarget }) => {
      $(currentTarget).prop('disabled', true)
      checkLastOrder.clear()
      vimo.log('I', 'The customer keeps to the order that he has.')
      location.hash = '#!/cart'
    })
}

/** Explains the box for the name of an order. */
const favoriteEdit = {
  bindField(): void {
    const { getLocale } = vimo.functions.language
    $('.addToFavoriteInfoPopOver').popover({
      placement: 'bottom',
      html: true,
      title: () => getLocale('checkout.addToFavoriteInfoPopOver.title'),
      content: () => getLocale('checkout.addToFavoriteInfoPopOver.text'),
    })
  },
}

join(vimo.modules.checkout, { checkLastOrder, favoriteEdit })

declare module '../../../../core/vimo' {
  interface CheckoutModules {
    checkLastOrder: typeof checkLastOrder
    favoriteEdit: typeof favoriteEdit
  }
}
