import { setContext } from '../../core/context'
import { forVisitor, onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import { freeLine } from '../../core/firstScreen'
import { type Late, later } from '../../core/late'
import { usePart } from '../../core/parts'
import type { EventMessage, MessageOf } from '../../core/protocol'
import type { CustomerRecord, SiteOptions } from '../../core/records'
import { redirect } from '../../core/redirect'
import { isOn } from '../../core/rules/flags'
import { isFilled, storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'
import type { OrderRecord } from '../checkout/protocol'
import { renewSession } from '../sessions/start'
import { balanceOf, canSeeMenu, choosePhone } from './fcts'
import type { AddressRecord, Phone } from './protocol'

/** Says above the page what the customer's account lacks, once, for as long as it does. */
function warn(cls: string, path: string): void {
  const shown = $(`.${cls}`)
  if (!path) return void shown.remove()
  if (shown.find('a').attr('vimo-lang') === path) return
  shown.remove()
  const notice = `<div class="message message-warning message-clickable staticMsg ${cls}"><i class="fa fa-warning" aria-hidden="true"></i> <a href="#!/account" vimo-lang="${path}"></a></div>`
  vimo.layout.outContent('#systemMessages .dynamicSystemMessages', notice, 1)
}

/** The account's messages come with a customer who has one: nobody else needs their file. */
const messages = (): Promise<typeof import('./messages')> => import('./messages')

const own = {
  _fcts: {
    /** Whether a customer may see the menu. Where his account allows one branch only, it becomes that of his order. */
    canSeeMenu(user: CustomerRecord | null = vimo.datas.user, options: SiteOptions = vimo.datas.options): boolean {
      const rules = vimo.modules.branchs._fcts
      return canSeeMenu(user, options, () => {
        const { branchs, cart } = vimo.datas
        const available = rules.userAvailableBranchs(user)
        if (available.length === 1) takeBranch(available[0]!)
        // Whoever may order from all of them needn't wait until their list has come.
        const isEarly = !isFilled(branchs) && isFilled(user?.accountConfig?.allowedBranchs)
        return { available, canView: isEarly || rules.userCanView(cart.branch) }
      })
    },
  },

  /** Sends a request for a merchant's script, to the account or to the part of it that `module` names. */
  emit({ module, ...message }: EventMessage): void {
    vimo._emit(
      module === 'account'
        ? { module, ...message }
        : { module: 'account', action: 'event', datas: { module, ...message } },
    )
  },

  routeEvent(message: MessageOf<'account'>): void {
    usePart(
      messages,
      forVisitor(({ receive }) => receive(message)),
    )
  },

  /** What the customer can spend at the branch of his order: points where the site counts in them, else money. */
  getPosBalance(): number {
    const { branchs, cart, options, user } = vimo.datas
    const group = branchs[cart.branch ?? '']?.configs?.headOffice?.dataSync?.group || vimo.cfg.site.id
    return balanceOf(user, group, isOn(options.loyalty?.usePoints?.enabled) ? 'points' : 'balance')
  },

  /** Whether the customer may see the menu; if not, he is on the way to where he can do something about it. */
  canSeeMenu(): boolean {
    const { user } = vimo.datas
    const allowed = account._fcts.canSeeMenu()
    const isCustomer = user?.id && user.type !== 'guest'
    const isWaiting = ['pendingApproval', 'inactive'].includes(user?.accountStatus ?? '')
    warn('noMenuAccess', !allowed && isCustomer ? `account.noMenuAccess.${isWaiting ? 'waiting' : 'closed'}` : '')
    if (allowed) return true
    vimo.log('User is not allowed to view menu, redirect to account page')
    if (user?.type === 'guest') {
      // A guest has no account page: he would be sent on from there, and back from the menu. The session that
      // he signs in on next is a new one, which outlasts the page.
      renewSession()
      vimo.modules.signin.removeGuestReferences()
      vimo.datas.user = {}
      redirect('#!/signin')
    } else redirect('#!/account')
    return false
  },

  /** The number at which the customer can be reached, or an empty text. */
  getUserPhone(user: CustomerRecord | null = vimo.datas.user, address?: AddressRecord): Phone | '' {
    const { guest, guestInfos } = vimo.datas.cart
    const guestPhone = guest && guestInfos?.signup?.phone
    return guestPhone ? { type: 'home', number: guestPhone } : choosePhone(user ?? {}, address)
  },

  /** Warns a signed-in customer without a telephone number, and hands the number to the callback. */
  checkPhone({ cback }: { cback?: (phone: Phone | '') => void } = {}): Phone | '' {
    const { cart, user } = vimo.datas
    const phone = account.getUserPhone()
    const isCustomer = user?.id && user.type && user.type !== 'guest' && !cart.guest
    const isMissing = isCustomer && !(phone !== '' && phone.number)
    if (isMissing) vimo.log('D', `No telephone number for customer ${user.id}`)
    warn('noValidPhoneFound', isMissing ? 'account.toastr.noPhone.warning' : '')
    cback?.(phone)
    return phone
  },
}

/** An account that may order from one branch only needn't choose it. */
function takeBranch(id: string): void {
  const { branchs, cart } = vimo.datas
  if (cart.branch === id || !Object.hasOwn(branchs, id)) return
  vimo.modules.branchs.takeMenu(id)
  // Another branch may be closed at the time that was chosen.
  setContext({ branch: id, duetime: (!cart.branch && cart.duetime) || 'asap' })
}

onCustomerLeaves(() => {
  delete vimo.datas.options.prepay?.userBalance
  account.checkPhone()
  warn('noMenuAccess', '')
})

const wallet = (): Promise<unknown> => import('./wallet')
export const account: typeof vimo.modules.account = later(
  own,
  {
    load: () => import('./pages'),
    options: () => import('./modules/profile/options'),
    addresses: () => import('./modules/addresses/addresses'),
    cards: wallet,
    prepaid: wallet,
    balanceRefill: () => import('./modules/balanceRefill/balanceRefill'),
    orders: () => import('./modules/orders/orders'),
    statusChanged: messages,
  },
  () => import('./modules/profile/page'),
)
vimo.modules.account = account

// A reload may have come between a purchase and its end.
void freeLine().then(() => {
  if (vimo.storage.getItem(storeKey('refill')))
    usePart(
      () => import('./refill'),
      ({ recall }) => recall(),
    )
})

type Orders = Record<string, OrderRecord> | 'loading' | null

declare module '../../core/vimo' {
  interface Datas {
    /** The customer's orders by id; null while a request for them is due. */
    userOrders?: Orders
    /** The orders to which the customer has given a name. */
    userFavs?: Orders
  }
  /** What joins with the pages and dialogs of the account. */
  interface AccountModules {
    /** Shows a page of the account. */
    load(parts: string[]): void
  }
  interface Modules {
    account: typeof own & Late<AccountModules>
  }
}
