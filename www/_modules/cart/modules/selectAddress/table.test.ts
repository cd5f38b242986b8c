import { expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import { vimo } from '../../../../core/vimo'
import type { TableCheck } from '../../../inhouse/inhouse'
import { scanTable } from './table'

const page = '#!/cart/selectAddress'

test.each<[string, () => void, number]>([
  ['waits for it', () => {}, 1],
  ['picks his order up after all', () => (vimo.datas.cart.mode = 'Carryout'), 0],
  ['has gone on', () => (location.hash = '#!/home'), 0],
])('the answer to a scanned code comes late: the customer %s', (_, act, times) => {
  let answer = (_table: TableCheck): void => {}
  const settleMenu = vi.fn()
  location.hash = page
  openSite({
    blockUI: () => {},
    unblockUI: () => {},
    datas: { cart: { mode: 'Inhouse' } },
    mobile: {
      barcodes: { scan: ({ onResult }: { onResult: (result: object) => void }) => onResult({ result: 'success' }) },
    },
    modules: {
      branchs: { settleMenu },
      cart: { getPosition: (then: () => void) => then() },
      inhouse: { validateQR: (_code: object, then: typeof answer) => (answer = then) },
    },
  })
  scanTable()
  act()
  answer({ result: 'success', branch: 'a', id: '7', location: 'Table 7', version: '1' })
  expect(settleMenu).toHaveBeenCalledTimes(times)
})
