/*
 * Checks how a scanned table code is judged, with `fetch` replaced so that no request leaves the
 * test. `check` wraps the callback of `validateQR` in a promise. Every test starts from a freshly
 * opened site with one branch and a known device. The cases go from refused addresses through the
 * server's answers to failed requests.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import { vimo } from '../../core/vimo'
import './inhouse'

const fetched = vi.fn()
const code = 'https://order.example.test/table/12/3'
/**
 * The branch is a number here but a key in `branchs`, so the expected `'7'` also proves the
 * conversion to text.
 */
const table = { siteid: 'demo', branch: 7, type: 'login', id: 't12', location: 'Terrace' }

beforeEach(() => {
  fetched.mockReset()
  vi.stubGlobal('fetch', fetched)
  openSite({ serverurl: 'https://order.example.test' })
  vimo.vars.device = { uuid: 'phone', location: { latitude: 45.5 } }
  vimo.datas.branchs = { '7': { id: '7' } }
})
const check = (text: string): Promise<unknown> =>
  new Promise((resolve) => vimo.modules.inhouse.validateQR({ text, expected: 'login' }, resolve))

// In turn: a longer host name, a host hidden behind `@`, another scheme, and text that is no
// address.
test.each([
  'https://order.example.test.other.test/table/12/3',
  'https://order.example.test@other.test/table/12/3',
  'http://order.example.test/table/12/3',
  'Table 12',
])('no other server hears of the device: %s', async (text) => {
  expect(await check(text)).toEqual({ result: 'error', code: 'wrong_customer' })
  expect(fetched).not.toHaveBeenCalled()
})

test.each<[string, unknown, object]>([
  ['a table', { result: 'success', data: table }, { result: 'success', branch: '7', id: 't12', version: '3' }],
  ['another site', { result: 'success', data: { ...table, siteid: 'other' } }, { code: 'wrong_customer' }],
  ['an unknown branch', { result: 'success', data: { ...table, branch: 8 } }, { code: 'invalid_branch_id' }],
  ['another kind of code', { result: 'success', data: { ...table, type: 'menu' } }, { code: 'wrong_type' }],
  ['no branch', { result: 'success', data: { siteid: 'demo' } }, { result: 'error', code: 'no_branch_configured' }],
  ['a refusal', { result: 'expired', data: {}, since: 'May' }, { result: 'expired', since: 'May' }],
  ['nothing', null, { result: 'error' }],
])('the server names %s', async (_name, answer, expected) => {
  fetched.mockResolvedValue(Response.json(answer))
  const result = await check(code)
  expect(result).toMatchObject(expected)
  // `toMatchObject` ignores surplus fields, so the absence of the raw `data` needs its own check.
  expect(result).not.toHaveProperty('data')
  const [address, { body }] = fetched.mock.lastCall!
  expect(String(address)).toBe(`${code}?getDetails=1`)
  expect(Object.fromEntries(body)).toEqual({ 'device[uuid]': 'phone', 'device[location][latitude]': '45.5' })
})

// The first answer has status 200 but isn't JSON; the second is valid JSON with a failing status.
test('a failure of the server is one of the network', async () => {
  for (const answer of [new Response('<html>'), new Response('{}', { status: 500 })]) {
    fetched.mockResolvedValue(answer)
    expect(await check(code)).toEqual({ result: 'error', code: 'network_error' })
  }
})
