/*
 * Checks when the points panel appears, how its links behave and when it goes. The steps build on
 * one another: the panel drawn by one is still on the page for the next.
 */
import { expect, test, vi } from 'vitest'
import { forgetCustomer } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import '../../../../core/templates/builders'
import '../../../account/template'
import { vimo } from '../../../../core/vimo'
import { balance } from './balance'

test('each link to a refill opens it once, beside the cart and at the checkout', () => {
  const on = { enabled: '1' }
  openSite({
    layout: { outContent: (place: string, html: string) => $(place).prepend(html) },
    datas: {
      branchs: { b: {} },
      cart: { branch: 'b' },
      options: { loyalty: { ...on, usePoints: on } },
      user: { id: 'u' },
    },
  })
  const show = vi.fn()
  const bindBalance = vi.fn()
  vimo.modules.account = { balanceRefill: { show }, getPosBalance: () => 20, prepaid: { bindBalance } } as never
  document.body.innerHTML =
    '<aside class="sideLayoutBase"></aside><form><a href="#" class="balanceRefillShow"></a></form>'
  // Stands for the checkout's own handler. Had `balance` bound every link on the page, a click on
  // this one would count twice.
  $('form').on('click', '.balanceRefillShow', () => show())
  balance.show()
  // The second call replaces the panel, so two links remain, one in it and one in the form: two
  // clicks, two calls.
  balance.show()
  for (const link of $('.balanceRefillShow')) link.click()
  expect(show).toHaveBeenCalledTimes(2)

  // A site may have prepaid money beside its points.
  expect(bindBalance).not.toHaveBeenCalled()
  vimo.datas.options.prepay = { enabled: '1' }
  balance.show()
  expect(bindBalance).toHaveBeenCalledOnce()

  // The points are a customer's own: they go with him, and the guest after him has none.
  const panels = (): number => $('#sideBalance').length
  expect(panels()).toBe(1)
  forgetCustomer()
  expect(panels()).toBe(0)
  vimo.datas.user = { id: 'g', type: 'guest' }
  balance.show()
  // The guest has an id too, so it is his type that keeps the panel away.
  expect(panels()).toBe(0)
})
