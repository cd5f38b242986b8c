/*
 * Checks what the payment still lacks against a made-up site whose balances each test chooses.
 * `site` sets up both the data and the form of the page, and `missing` and `all` are then asked
 * about that state. The last test instead calls the subscribers caught by `onChange`, as a change
 * of language would, and looks at the options that are written.
 */
import { expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import { vimo } from '../../../../core/vimo'

/**
 * One mock serves each site that is opened, so a subscriber caught under an earlier one can still
 * be called in the last test.
 */
const onChange = vi.fn<(subscriber: () => void) => void>()

/** A cart of 16.04, a balance, and a loyalty card with as much on it. */
function site(chosen: string, balance: number): void {
  const card = { id: 'club', type: 'loyalty', balance }
  openSite({
    datas: {
      cart: { branch: 'b', mode: 'Carryout', total: 16.04, customers: [] },
      branchs: { b: { id: 'b', configs: { pos: { invoice: { options: { loyaltyCards: { enabled: '1' } } } } } } },
      options: { loyalty: { enabled: '1' }, prepay: { enabled: '1' } },
      user: { id: 'u', loyaltyCards: { club: card } },
    },
    functions: { language: { parseLocales: vi.fn(), onChange }, financial: { parseSymbol: String } },
    modules: {
      account: { getPosBalance: () => 0, prepaid: { balance: { get: () => balance } } },
      checkout: { isAnonymous: () => false },
      loyalty: { userCards: () => [card] },
      system: { getAvailableModes: () => [] },
    },
  })
  document.body.innerHTML = `<div id="checkoutPage"><form><input name="checkout.cc.select" value="${chosen}"></form></div>`
}

// These files join modules that are there already.
site('', 0)
/**
 * A static import would be hoisted above the call of `site`, hence the `await import` after it.
 */
const { all, missing } = await import('./ready')

const onCard = 'checkout.footer.alerts.insuficientBalance'
const ofAccount = 'checkout.panels.paymentInfos.loyalty.insufficientBalance.title'

// The balance counts as enough when it equals the amount due: 16.04 passes and 16.03, one cent
// less, fails. A loyalty card and the account fail with different texts.
test.each([
  ['loyalty:club', 16.04, undefined],
  ['loyalty:club', 16.03, onCard],
  ['balance', 16.04, undefined],
  ['balance', 16.03, ofAccount],
])('an order of 16.04 is paid by "%s" with %d left: %s', (chosen, balance, text) => {
  site(chosen, balance)
  expect(missing()?.text).toBe(text)
  expect(all()).toBe(!text)
})

test('the balances in the list of ways to pay are written anew in another language', () => {
  const outContent = vi.fn()
  site('', 0)
  Object.assign(vimo.layout, { outContent })
  Object.assign(vimo.functions.financial, { parseSymbol: (amount: string) => `${amount.replace('.', ',')}$` })
  document.querySelector('form')!.innerHTML =
    '<select name="checkout.cc.select"><option value="loyalty:club" data-amount="$16.04"></option></select>'
  for (const [follow] of onChange.mock.calls) follow()
  // The card of this site holds 0, so its amount goes through the new `parseSymbol` as 0.00 and
  // comes out as 0,00$, replacing the $16.04 that the old option carried.
  expect(outContent.mock.lastCall![1]).toContain('data-amount="0,00$"')
})
