/*
 * Sends messages straight into a `routed` receiver for the cart and checks where each ends: at its
 * own handler, at the sub-module's `routeEvent`, or in the log. The mocks are shared by all tests,
 * so their calls are cleared before each.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from './fixture'
import { routed } from './routed'
import { vimo } from './vimo'

const save = vi.fn()
const inner = vi.fn()
/**
 * The cast lets the tests send actions that the cart's message types don't allow.
 */
const take = routed<'cart'>({ save, branchSearchResult: vi.fn() }) as (message: object) => void

beforeEach(() => {
  vi.clearAllMocks()
  openSite({ modules: { cart: { routeEvent: take, catering: { routeEvent: inner } } } })
})

test('a message reaches its handler, or the sub-module that it names', () => {
  const message = { module: 'cart', action: 'save', datas: { id: '5' } }
  take(message)
  expect(save).toHaveBeenCalledExactlyOnceWith({ id: '5' }, message)
  const datas = { module: 'catering', action: 'quoteClosed', datas: { id: '7' } }
  // No handler is named "event", so the inner message goes on alone, without its envelope.
  take({ module: 'cart', action: 'event', datas })
  expect(inner).toHaveBeenCalledExactlyOnceWith(datas)
  expect(vimo.log).not.toHaveBeenCalled()
})

// A plain object would find "constructor" on its prototype. An "event" without datas names no
// sub-module, so the log says just "cart.event".
test.each([
  ['cart.unheardOf', { action: 'unheardOf' }],
  ['cart.constructor', { action: 'constructor' }],
  ['cart.event', { action: 'event' }],
  ['cart.side.show', { action: 'event', datas: { module: 'side', action: 'show' } }],
  ['cart.constructor.call', { action: 'event', datas: { module: 'constructor', action: 'call' } }],
])('nobody takes %s: the log says so', (name, message) => {
  take({ module: 'cart', ...message })
  expect(vimo.log).toHaveBeenCalledExactlyOnceWith('W', [`Nobody takes ${name}`, { module: 'cart', ...message }])
})
