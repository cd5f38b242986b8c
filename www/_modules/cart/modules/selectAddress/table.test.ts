/*
 * Runs a table scan from the code to the changed cart, for a table at another branch than the
 * cart's. The stubs for position, scanner and code check call back at once, so the expectations
 * can follow directly on the scan.
 */
import { expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import '../../../../core/time/serverClock'
import { emptyCart } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import '../../../branchs/branchs'
import { scanTable } from './table'

test('whoever sits down in another restaurant of the same menu keeps his cart, at its prices', () => {
  const table = { result: 'success', branch: 'here', id: 't', location: '12', version: '3' }
  const set = vi.fn()
  const cart = {
    getPosition: (then: () => void) => then(),
    isEmpty: () => false,
    duetime: { set },
    empty: vi.fn(),
    reprice: vi.fn(),
    save: vi.fn(),
    update: vi.fn(),
  }
  // Repricing hangs on this callback: a stub that never called it would leave reprice uncalled.
  const getAllPricesOverride = vi.fn((_ids: unknown, done: () => void) => done())
  const scan = ({ onResult }: { onResult: (code: object) => void }): void => onResult({ result: 'success', text: 'x' })
  openSite({
    blockUI: vi.fn(),
    unblockUI: vi.fn(),
    mobile: { barcodes: { scan } },
    modules: {
      cart,
      products: { getAllPricesOverride },
      inhouse: { validateQR: (_code: object, then: (found: object) => void) => then(table) },
    },
    datas: {
      branchs: { home: { id: 'home' }, here: { id: 'here' } },
      cart: { ...emptyCart(), branch: 'home', mode: 'Inhouse' },
      options: { centralmenu: { enabled: '1', branch: 'home' } },
    },
  })
  scanTable()
  expect(vimo.datas.cart).toMatchObject({ branch: 'here', inhouse_config: { id: 't', location: '12', version: '3' } })
  // The change of branch leads here; a filled cart on the address page would have gone to the
  // complements instead.
  expect(location.hash).toBe('#!/home')
  expect(cart.empty).not.toHaveBeenCalled()
  expect(cart.reprice).toHaveBeenCalledOnce()
  // Another table of the same restaurant changes no price.
  scanTable()
  // The cart is at 'here' since the first scan, so the count stays at one.
  expect(getAllPricesOverride).toHaveBeenCalledOnce()
})
