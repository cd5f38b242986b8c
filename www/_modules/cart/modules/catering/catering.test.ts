import { beforeEach, expect, test, vi } from 'vitest'
import { forgetCustomer } from '../../../../core/customer'
import { vimo } from '../../../../core/vimo'
import '../../cart'
import './catering'
import { permissions } from './fcts'
import type { PendingQuote } from './protocol'

const push = (action: string, datas: unknown): void =>
  vimo.modules.cart.routeEvent({
    module: 'cart',
    action: 'event',
    datas: { module: 'catering', action, datas },
  } as never)
const notice = (): HTMLElement | null => document.querySelector('.pendingQuotes')
const pending = (id: string): PendingQuote => ({
  id,
  date: '2027-01-04T12:00:00Z',
  duedate: '2027-01-09 12:00',
  status: 'pendingApproval',
  remark: '',
  branchid: 'plateau',
})

beforeEach(() => {
  document.body.innerHTML = `
    <div id="systemMessages"><div class="dynamicSystemMessages"></div></div>
    <div class="cateringListPanel"><table><tr data-id="b" data-status="x"><td class="duedate"></td><td class="status"></td></tr></table></div>`
  vimo.log = vi.fn() as never
  vimo.toastr = vi.fn() as never
  vimo.layout.outContent = ((place: string, html: string) =>
    document.querySelector(place)!.insertAdjacentHTML('beforeend', html)) as never
  vimo.datas.cart = { mode: 'Catering', customers: [], catering: { id: 'a', status: 'pendingApproval' } } as never
})

test('the notice of open quotations follows their number', () => {
  push('getPendingQuotes', [pending('a'), pending('b')])
  expect(notice()!.querySelector('a')!.dataset.count).toBe('2')
  push('quoteClosed', { id: 'a' })
  expect(notice()!.querySelector('a')!.dataset.count).toBe('1')
  push('quoteClosed', { id: 'b' })
  expect(notice()).toBeNull()
  push('getPendingQuotes', [pending('c')])
  forgetCustomer()
  expect(notice()).toBeNull()
  expect(vimo.modules.cart.catering._datas.pendingQuotes).toBeUndefined()
})

test('a change reaches the quotation in the cart or the one in the list, and keeps what it does not speak of', () => {
  push('getPendingQuotes', [pending('b')])
  push('quoteStatusUpdate', { id: 'a', status: 'pendingClientInput', fees: { deposit: { amount: 25 } } })
  expect(vimo.datas.cart.catering).toEqual({ id: 'a', status: 'pendingClientInput', fees: { deposit: { amount: 25 } } })
  expect(vimo.toastr).toHaveBeenLastCalledWith('info', expect.any(String))

  push('quoteStatusUpdate', { id: 'b', status: 'preAuthFailed', result: 'error', fees: { deposit: { amount: 50 } } })
  expect(vimo.datas.cart.catering).toMatchObject({ status: 'pendingClientInput', fees: { deposit: { amount: 25 } } })
  expect(vimo.modules.cart.catering._datas.pendingQuotes).toEqual([{ ...pending('b'), status: 'preAuthFailed' }])
  expect(document.querySelector('tr')!.outerHTML).toContain('<td class="status">preAuthFailed</td>')
  expect(vimo.toastr).toHaveBeenLastCalledWith('error', expect.any(String))
})

test.each([
  ['new and complete', {}, { edit: true, send: true, order: false }],
  ['due this minute', { duedate: '2027-01-04 12:00' }, { edit: true, send: true, order: false }],
  ['due a minute ago', { duedate: '2027-01-04 11:59' }, { edit: true, send: false, order: false }],
  ['without an address', { billingAddress: 'SELECT' }, { edit: true, send: false, order: false }],
  ['back from the merchant', { status: 'pendingClientInput' }, { edit: true, send: true, order: true }],
  ['with the merchant', { status: 'pendingApproval' }, { edit: false, send: false, order: false }],
])('a quotation that is %s', (_case, fields, allowed) => {
  const quote = { duedate: '2027-01-09 12:00', billingAddress: '7', deliveryAddress: 'takeout', ...fields }
  expect(permissions(quote, '2027-01-04 12:00')).toEqual(allowed)
})
