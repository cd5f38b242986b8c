import { expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import { vimo } from '../../../../core/vimo'
import { readOrder } from '../../../checkout/rules/order'

vi.mock('../../../../core/start', () => ({}))
vi.mock('../../../system/ahead', () => ({ fetchFirstScreen() {} }))
await import('../../../../core/main')
const { reorder, reorderParts } = await import('./reorder')

const [soup, beer] = ['0b13decd-376d-4ad4-aa92-8e1bcda49684', '6a0d1b0e-3c52-4d2b-9b1f-5a4b9c0f7d11']

test('what is served at tables only is missing in an order that was placed at one and now goes another way', async () => {
  const on = { enabled: '1' }
  const always = { enabled: '1', days: Array(7).fill('1') }
  const product = (id: string, enabled: string): object => ({
    id,
    enabled: { ...always, Inhouse: always, Delivery: { ...always, enabled } },
  })
  openSite({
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
  vimo.modules.cart.empty = ({ cback } = {}) => cback?.()
  vimo.modules.cart.update = vi.fn()
  const ask = vi.spyOn(reorderParts, 'message').mockImplementation(() => {})
  await reorder('o', false, 'b')
  expect(ask.mock.calls.map(([{ unavailable }]) => unavailable)).toEqual([[beer]])
})
