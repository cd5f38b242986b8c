import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { isOn } from '../../../../core/rules/flags'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'

export const balance = {
  /** Shows the customer's points above the cart, on sites where he has some. His prepaid money stands there already. */
  show(): void {
    const { branchs, cart, options, user } = vimo.datas
    const { loyalty, prepay } = options
    const { account } = vimo.modules
    $('#sideBalance').remove()
    if (isOn(prepay?.enabled)) account.prepaid.bindBalance()
    // A guest's id is that of his order.
    if (!user?.id || user.type === 'guest' || !isOn(loyalty?.enabled) || !isOn(loyalty?.usePoints?.enabled)) return
    if (!branchs[cart.branch ?? '']) return
    const view = { currentBalance: { icon: 'bank', amount: account.getPosBalance(), sign: 'points' } }
    const html = render('currentBalance', () => template.account.currentBalance(), view)
    vimo.layout.outContent('.sideLayoutBase', html, 'prepend')
    // The checkout has a link of its own.
    $('#sideBalance .balanceRefillShow')
      .off('click')
      .on('click', (event) => {
        event.preventDefault()
        account.balanceRefill.show()
      })
  },
}

onCustomerLeaves(() => $('#sideBalance').remove())
