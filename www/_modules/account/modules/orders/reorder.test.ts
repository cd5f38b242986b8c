/*
 * Opens a site with made-up records, then starts the repeat of an order at one of its steps and
 * looks at the cart, the dialog or the call that comes of it. The modules under test are imported
 * with await, below the mocks, so that the start of the site and the question are already
 * replaced. Spies sit on shared objects such as reorderParts and vimo.modules, because the code
 * calls its own steps through these.
 */
import { expect, test, vi } from 'vitest'
import { setContext } from '../../../../core/context'
import { $ } from '../../../../core/dom'
import { openSite } from '../../../../core/fixture'
import { vimo } from '../../../../core/vimo'
import { readOrder } from '../../../checkout/rules/order'

vi.mock('../../../../core/start', () => ({}))
vi.mock('../../../system/ahead', () => ({ fetchFirstScreen() {} }))
/**
 * The customer's answer is no, so a repeat that asks goes no further.
 */
const ask = vi.fn(async () => false)
// The rest of the module stays real, as reorder builds its windows with dialog.
vi.mock('../../../../core/page/dialog', async (original) => ({ ...(await original<object>()), question: () => ask() }))
await import('../../../../core/main')
await import('./orders')
const { reorder, reorderAddChange, reorderParts } = await import('./reorder')

const [soup, beer] = ['0b13decd-376d-4ad4-aa92-8e1bcda49684', '6a0d1b0e-3c52-4d2b-9b1f-5a4b9c0f7d11']

test('what is served at tables only is missing in an order that was placed at one and now goes another way', async () => {
  const on = { enabled: '1' }
  const always = { enabled: '1', days: Array(7).fill('1') }
  // Only the flag for Delivery varies: with '0' a product can still be had Inhouse.
  const product = (id: string, enabled: string): object => ({
    id,
    enabled: { ...always, Inhouse: always, Delivery: { ...always, enabled } },
  })
  openSite({
    // Answers at once with an empty object, so that no step has to sit out its patience.
    _emit: ({ cback }: { cback?: (answer: object) => void }) => cback?.({}),
    blockUI() {},
    unblockUI() {},
    vars: { modes: ['Delivery', 'Inhouse'] },
    datas: {
      branchs: { b: { id: 'b', configs: { modes: { Delivery: on, Inhouse: on } } } },
      products: { [soup]: product(soup, '1'), [beer]: product(beer, '0') },
      userOrders: {
        o: readOrder({ id: 'o', branchid: 'b', mode: 'Inhouse', products: [{ items: [{ id: soup }, { id: beer }] }] }),
      },
    },
  })
  Object.assign(vimo.datas.cart, { branch: 'b', mode: 'Delivery' })
  // The cart is filled only after this callback; without it reorder would wait forever.
  vimo.modules.cart.empty = ({ cback } = {}) => cback?.()
  vimo.modules.cart.update = vi.fn()
  const tell = vi.spyOn(reorderParts, 'message').mockImplementation(() => {})
  await reorder('o', false, 'b')
  // Beer is off for Delivery alone. Had the order been checked as Inhouse, the way it once went,
  // the list would be empty and the message would not come.
  expect(tell.mock.calls.map(([{ unavailable }]) => unavailable)).toEqual([[beer]])

  // Each branch may have its own logo, whichever way it is chosen.
  const setLogo = vi.spyOn(vimo.layout, 'setLogo').mockImplementation(() => {})
  vimo.datas.options.centralmenu = { enabled: '1', branch: 'b' }
  // The cart leaves branch b here, so that the repeat below has to change the branch back, which
  // calls for the logo a second time.
  setContext({ branch: 'other' })
  await vi.waitFor(() => expect(setLogo).toHaveBeenCalledOnce())
  await reorder('o', false, 'b')
  expect(setLogo).toHaveBeenCalledTimes(2)
  // A later test opens the real message.
  tell.mockRestore()
})

test('who has added something to an order that he repeats is asked before it begins anew', async () => {
  const products = [{ items: [{ id: soup, qty: 2 }] }]
  openSite({ datas: { userOrders: { o: readOrder({ id: 'o', branchid: 'b', products }) } } })
  const again = vi.spyOn(vimo.modules.account.orders, 'reorder').mockResolvedValue()
  const asked = async (...items: object[]): Promise<boolean> => {
    // Clears the recorded calls but keeps the answers, so each case counts from zero.
    vi.clearAllMocks()
    // With oldID equal to the order's id, the contents alone decide whether to ask.
    Object.assign(vimo.datas.cart, { oldID: 'o', customers: [{ crow: 0, items }] })
    await reorderAddChange('o')
    // Either the question or the repeat comes, never both.
    expect(again).toHaveBeenCalledTimes(ask.mock.calls.length ? 0 : 1)
    return ask.mock.calls.length > 0
  }
  // Two of the two soups ordered are nothing new, and the added price doesn't count. Three soups,
  // or a beer beside them, do.
  expect(await asked({ id: soup, qty: 2, price: '4.00' })).toBe(false)
  expect(await asked({ id: soup, qty: 3 })).toBe(true)
  expect(await asked({ id: soup, qty: 2 }, { id: beer, qty: 1 })).toBe(true)
})

test('what is left of an order goes again in the way in which the rest is missing, and to its address', async () => {
  const on = { enabled: '1' }
  openSite({
    datas: {
      branchs: { b: { id: 'b', configs: { modes: { Delivery: on, Carryout: on } } } },
      user: { id: 'u', addresses: { home: { id: 'home' } } },
    },
    vars: { modes: ['Delivery', 'Carryout'] },
  })
  // This never calls back, so the repeat halts after the cart is filled and leads to no other
  // page.
  vimo.modules.cart.update = vi.fn()
  Object.assign(vimo.datas.cart, { branch: 'b', mode: 'Carryout' })
  const products = [{ items: [{ id: soup }, { id: beer }] }]
  const commande = readOrder({ id: 'o', branchid: 'b', mode: 'Delivery', addressid: 'home', products } as never)
  reorderParts.message({ commande, branchid: 'b', isfromfavorites: false, unavailable: [beer], plural: false })
  $('.orderAnyways').trigger('click')
  // The click has set all this before its first wait, so nothing needs awaiting. The mode is the
  // order's, not the cart's Carryout.
  expect(vimo.datas.cart).toMatchObject({
    mode: 'Delivery',
    userAddress: 'home',
    customers: [{ items: [{ id: soup }] }],
  })
})

test('an order isn’t repeated at a branch that its customer’s account may no longer order from', async () => {
  openSite({
    datas: {
      branchs: { b: { id: 'b' }, own: { id: 'own' } },
      options: { menu: { accountRequired: { enabled: '1' }, accountsNeedApproval: { enabled: '1' } } },
      user: { id: 'u', accountConfig: { allowedBranchs: ['own'] } },
      userOrders: { o: readOrder({ id: 'o', branchid: 'b' }) },
    },
  })
  const again = vi.spyOn(vimo.modules.account.orders, 'reorder').mockResolvedValue()
  await reorderAddChange('o')
  // The empty branch makes reorder lead to the choice of an address instead of the checkout.
  expect(again).toHaveBeenCalledWith('o', false, '')
})
