/*
 * Checks that a refusal still reaches a customer who has left the checkout: an order is sent, the
 * server's error goes into results.submitOrder, and an error toast has to follow.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../../../core/fixture'
import { vimo } from '../../../../core/vimo'
import type { OrderSubmission } from '../../protocol'
import { travel } from '../journey/journey'

vi.mock('../../../../core/start', () => ({}))
vi.mock('../../../system/ahead', () => ({ fetchFirstScreen() {} }))
await import('../../../../core/main')
await import('../submission/submission')

/**
 * Can be read only after the imports above, since loading them puts results on vimo.
 */
const { results } = vimo.modules.checkout
const toastr = vi.fn()

beforeEach(() => {
  vi.clearAllMocks()
  // Without a .checkoutPageSubmit the refusals take their way for somebody who is no longer at the
  // form.
  document.body.innerHTML = '<main id="Pane-Content"><div class="colwrapper"></div></main>'
  location.hash = '#!/menu'
  openSite({ toastr, datas: { products: { pizza: { id: 'pizza' } } } })
  travel({ type: 'forget' })
})

/**
 * Leaves the journey waiting for an answer; otherwise submitOrder would return before it looks at
 * the code.
 */
function send(): void {
  const order = { form: {}, cart: { customers: [] } } as unknown as OrderSubmission
  const trace = {
    sent: new Date().toISOString(),
    time: Date.now(),
    customer: '',
    branch: 'b',
    mode: 'Carryout',
    contents: '',
    known: [],
  }
  travel({ type: 'confirm', order })
  travel({ type: 'send', trace, request: order })
}

test.each(['branch_disabled', 'branch_unavailable_at_time', 'invalidProducts', 'cvv'])(
  'who has gone on from the checkout hears that his order was refused: %s',
  (code) => {
    send()
    results.submitOrder({
      module: 'checkout',
      action: 'submitOrder',
      datas: { result: 'error', code, products: ['pizza'] },
    })
    expect(toastr).toHaveBeenCalledWith('error', expect.stringContaining('errorTypes'))
  },
)
