/*
 * Checks what `mask` hides and what it leaves readable, in fields judged by their names, in free
 * text and in values that can't be copied.
 */
import { expect, test } from 'vitest'
import { openSite } from './fixture'
import { digest, mask } from './mask'

test('secrets are blanked wherever they stand, the rest is copied', () => {
  const id = '4c1f7b9e-5d2a-4e0f-9d3b-7a6c5b4d3e2f'
  // Inside free text the id is found only when the open site holds it; the field `sessionid` is
  // known by its name.
  openSite({ vars: { sessionID: id } })
  const form = {
    module: 'account',
    datas: { ccnumber: '4111111111111111', cvv: 123, expiration: '12/2029', alias: 'Visa', password: '', account: 77 },
    changePass: { current: 'old', newPass: 'new', confirm: 'new' },
    exp: { month: '12', year: '2029' },
    list: [{ sessionid: id, pin: '1234' }],
    stripePayment: { id: 'tok_1' },
    'checkout.cc.existcc.cvv': '123',
    'activateDevice.actcode': 'AB12',
    'changePass.current': 'old',
    'passwordReset.email': 'a@b.ca',
    text: `session ${id} paid with 4111 1111 1111 1111, callback 17000000001234`,
    json: '{"password":"s3cr\\"et","email":"a@b.ca","changePass.confirm":"new"}',
  }
  // A dotted name is judged part by part, and a part must match as a whole: `changePass.current`
  // is blanked for its first part, `passwordReset.email` stays.
  expect(mask(form)).toEqual({
    module: 'account',
    datas: { ccnumber: '***', cvv: '***', expiration: '***', alias: 'Visa', password: '', account: '***' },
    changePass: '***',
    exp: '***',
    list: [{ sessionid: digest(id), pin: '***' }],
    stripePayment: '***',
    'checkout.cc.existcc.cvv': '***',
    'activateDevice.actcode': '***',
    'changePass.current': '***',
    'passwordReset.email': 'a@b.ca',
    text: `session ${digest(id)} paid with ***, callback 17000000001234`,
    json: '{"password":"***","email":"a@b.ca","changePass.confirm":"***"}',
  })
  expect(form.datas.ccnumber).toBe('4111111111111111')
})

// Digits next to a card go with it: ` 12` continues the row, the slash ends it, so `/29` remains.
// A number that begins with 1, such as 1798934400000, is no card.
test.each([
  ['Card 4242424242424242 12/29 declined', 'Card ***/29 declined'],
  ['12 4242 4242 4242 4242 739', '***'],
  ['n°2223003122003222!', 'n°***!'],
  ['378282246310005', '***'],
  ['4242.4242.4242.4242, 4242 / 4242 / 4242 / 4242 or 3782.822463.10005', '***, *** or ***'],
  // Nobody pays with these.
  ['at 1798934400000, call 514-555-0123', 'at 1798934400000, call 514-555-0123'],
  ['[1001,2002,3003,4004] from 192.168.100.101', '[1001,2002,3003,4004] from 192.168.100.101'],
])('of the text "%s" others read "%s"', (text, shown) => {
  openSite()
  expect(mask(text)).toBe(shown)
})

test('whatever is logged gives something to log', () => {
  const one: Record<string, unknown> = { name: 'one' }
  one.self = one
  // `[circular]` stands for `one` only while it is being copied; `again` then gets the finished
  // copy.
  expect(JSON.stringify(mask({ one, again: one }))).toBe(
    '{"one":{"name":"one","self":"[circular]"},"again":{"name":"one","self":"[circular]"}}',
  )
  // Even the `instanceof` check throws on a revoked proxy.
  const { proxy, revoke } = Proxy.revocable({}, {})
  revoke()
  expect(mask(proxy)).toBe('[unreadable]')
})
