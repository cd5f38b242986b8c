import '../../../../styles/wallet.scss'
import { changed } from '../../../../core/changed'
import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { atHand, join } from '../../../../core/late'
import { textOf } from '../../../../core/markup'
import { ask } from '../../../../core/page/ask'
import type { EventMessage, MessageOf } from '../../../../core/protocol'
import { routed } from '../../../../core/routed'
import { isOn } from '../../../../core/rules/flags'
import { toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { account } from '../../account'
import { activateDevice, devices } from './devices'
import { refill } from './refill'

const places = (): JQuery => $('.userPrePaidBalance')

const balance = {
  /** The last known balance; null before the first answer. */
  get: (): number | null => account.prepaid.myBalance,

  /** Asks for the balance, shows it and hands it on as it came. */
  async getFromDB(cback?: (balance: number | string) => void): Promise<boolean> {
    const answer = await ask('account/prepaid/getBalance', {})
    if (!answer) return false
    account.prepaid.balance.updated(toNumber(answer.balance))
    cback?.(answer.balance)
    return true
  },

  /** Keeps and shows a new balance. */
  updated(balance: number | string): void {
    const { options, user } = vimo.datas
    if (!options.prepay || !user?.id) return
    const amount = toNumber(balance)
    account.prepaid.myBalance = options.prepay.userBalance = amount
    user.prepaid = { ...user.prepaid, balance: amount }
    vimo.functions.language.parseLocales(places().find('.currentBalance').attr('vimo-lang-price', amount))
    // The checkout judges again whether it covers the order.
    changed()
  },

  /** Refreshes the balance, wherever it stands. */
  async show(): Promise<void> {
    const shown = places()
    vimo.blockUI({ target: shown, iconOnly: true })
    const isHere = await account.prepaid.balance.getFromDB()
    vimo.unblockUI(shown)
    if (!isHere) vimo.toastr('warning', textOf('account.prepaid.balance.late'))
  },
}

const prepaid = {
  myBalance: null as number | null,

  /** Customers of this site have a balance from which they pay. */
  _enabled: (): boolean => isOn(vimo.datas.options.prepay?.enabled),

  /** Sends a request for a merchant's script. The client's own requests are typed: `ask('account/prepaid/…')`. */
  emit({ action = 'event', ...message }: Partial<Pick<EventMessage, 'action' | 'datas' | 'cback'>>): void {
    const datas = { module: 'prepaid', action, ...message }
    vimo._emit({ module: 'account', action: 'event', datas, cbackNoRetry: true })
  },

  routeEvent(message: MessageOf<'account/prepaid'>): void {
    take(message)
    vimo._socket.subscribtions._call('account.prepaid', message)
  },

  /** Opens the prepaid part of the account page. */
  init(): void {
    const { prepaid } = account
    const block = $('.userPrePaid')
    block
      .off('.prepaid')
      .on('click.prepaid', '.activateDevice', () => prepaid.activateDevice.modal())
      .on('click.prepaid', '.reloadDevices', () => prepaid.devices.list.init())
    prepaid.bindBalance()
    if (!atHand(prepaid)._enabled()) return
    void prepaid.balance.show()
    if (block.length) prepaid.devices.list.init()
  },

  /** Binds the links that stand beside each balance. One that isn't known yet is asked for; a guest has none. */
  bindBalance(): void {
    const { prepaid } = account
    const bind = (links: string, act: () => unknown): void =>
      void $(links)
        .off('click')
        .on('click', (event) => {
          event.preventDefault()
          act()
        })
    bind('.reloadBalance', () => prepaid.balance.show())
    bind('.refillBalance', () => prepaid.refill.modal())
    const { id, type } = vimo.datas.user ?? {}
    if (atHand(prepaid)._enabled() && prepaid.myBalance === null && id && type !== 'guest')
      void prepaid.balance.getFromDB()
  },

  balance,
  refill,
  devices,
  activateDevice,
}

const take = routed<'account/prepaid'>({
  getBalance({ balance }) {
    account.prepaid.balance.updated(toNumber(balance))
  },
})

onCustomerLeaves(() => {
  account.prepaid.myBalance = null
  vimo.unblockUI(places())
  places().find('.currentBalance').attr('vimo-lang-price', '').empty()
})

join(account, { prepaid })

declare module '../../../../core/vimo' {
  interface AccountModules {
    prepaid: typeof prepaid
  }
}
declare module '../../../../core/records' {
  interface CustomerRecord {
    prepaid?: { balance?: number }
  }
}
