import { changed } from '../../core/changed'
import { forVisitor, keepEmail } from '../../core/customer'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { byId } from '../../core/merge'
import { usePart } from '../../core/parts'
import type { FromServer, MessageOf } from '../../core/protocol'
import type { CustomerRecord } from '../../core/records'
import { routed } from '../../core/routed'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { account } from './account'
import { readAddress } from './addressRecord'
import { readLoyaltyCards, readStoredCards } from './cardRecords'
import { withParts } from './fcts'

type Branches = typeof vimo.datas.branchs

/** Everything that the server tells of a customer keeps his record right, whichever page he is on. */
const take = routed<'account'>({
  getUser(user) {
    vimo.datas.user = withParts(user, vimo.datas.user)
    account.checkPhone()
    vimo.layout.nav._do()
    refreshProfile()
    changed()
  },
  getAddresses(sent) {
    const addresses = byId(sent)
    for (const address of Object.values(addresses)) {
      readAddress(address)
      const { branch } = address
      const known = nameOf(branch?.uid, vimo.datas.branchs)
      if (branch && known) branch.name = known
    }
    update({ addresses })
    const { cart } = vimo.modules
    cart.side.selectedAddress()
    // He may have changed them on another device: an old row would send his order by the branch that delivered there before.
    if ($('.addressItemRow').length) account.addresses.list.redraw()
    if ($('.addressRow').length) cart.selectAddress.list.redraw()
  },
  getCards(cards) {
    update({ cards: readStoredCards(cards) })
    refreshTiles()
  },
  getLoyaltyCards(cards) {
    update({ loyaltyCards: readLoyaltyCards(cards) })
    refreshTiles()
  },
  getUserStats(stats) {
    update({ stats })
    // A promotion may be for first orders only.
    if (!vimo.modules.cart.isEmpty()) vimo.modules.cart.update()
  },
  setPOSAccount(posAccount) {
    update({ posAccount })
    showBalance()
  },

  editAccount({ fields = {} }) {
    update(fields)
    refreshProfile()
    account.checkPhone()
    vimo.layout.nav._do()
  },
  changeEmail({ result, email, bounced = null, validation }) {
    if (result !== 'success') return
    update({ email, bounced, validation })
    keepEmail(email)
    refreshProfile()
    account.validateEmailAddress.display()
  },
  validateEmailAddress: verified,
  verifyEmail: verified,
  statusChanged(datas) {
    account.statusChanged(datas)
  },

  listOrders(_datas, message) {
    account.orders.list.processResult(message)
  },
  listFavs(datas) {
    usePart(
      () => import('./modules/orders/records'),
      ({ takeSaved }) => takeSaved(datas),
    )
  },

  'creditcard.add': addCard,
  'loyaltyCard.add': addCard,
  'giftCard.add': addCard,

  // The dialog that has asked for it shows the outcome.
  changePass() {},
  editAddress(_datas, message) {
    account.addresses.add.editAddressAnswer(message)
  },
  deleteAddress() {
    account.addresses.succRemove()
  },
  defaultAddress() {},
})

/** Takes a message of the account; one that comes before the customer's record waits for that. */
export function receive(message: MessageOf<'account'>): void {
  until(
    () => vimo.datas.user,
    { every: 100 },
    forVisitor(() => take(message)),
  )
}

/** The merchant has opened the customer's account, or closed it. */
function statusChanged({ status, configs }: FromServer['account/statusChanged']): void {
  update({ accountStatus: status, ...(configs && { accountConfig: configs }) })
  refreshProfile()
  // The menu is tried again at the next page.
  $('.noMenuAccess').remove()
}

function update(fields: Partial<CustomerRecord>): void {
  Object.assign(vimo.datas.user!, fields)
  changed()
}

/** Cards that show follow the server, after an outage too. Elsewhere their file isn't needed. */
function refreshTiles(): void {
  if ($('.cardElement').length) account.cards.refresh()
}

/** The customer's own page follows what the server tells of him. */
function refreshProfile(): void {
  if ($('.userAccountInfos').length) account.base.show.redraw()
}

/** The answer to a dialog that has stopped waiting, or to another page. */
function addCard(_datas: unknown, message: Parameters<typeof vimo.modules.account.cards.add.result>[0]): void {
  account.cards.add.result(message)
}

function verified({ bounced = null, validation }: Pick<CustomerRecord, 'bounced' | 'validation'>): void {
  update({ bounced, ...(validation && { validation }) })
  account.validateEmailAddress.display({ ...vimo.datas.user, showAlerts: true })
}

/** Points and money of the customer, wherever they stand. */
function showBalance(): void {
  if ($('#sideBalance').length) vimo.modules.cart.side.balance.show()
  const places = $('.balanceContent .amnt').attr('vimo-lang-price', account.getPosBalance())
  if (places.length) vimo.functions.language.parseLocales(places)
}

const nameOf = (id: string | undefined, branches: Branches): string | undefined =>
  id !== undefined && Object.hasOwn(branches, id) ? branches[id]!.name : undefined

join(account, { statusChanged })

declare module '../../core/vimo' {
  interface AccountModules {
    statusChanged: typeof statusChanged
  }
}
