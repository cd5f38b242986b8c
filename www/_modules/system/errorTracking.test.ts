import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../../core/fixture'
import '../../core/time/serverClock'
import { later } from '../../core/late'
import '../../core/layout'
import '../../core/logs'
import { digest } from '../../core/mask'
import { merge } from '../../core/merge'
import '../../core/mobile/mobile'
import '../../core/socket'
import { _sendErrorTrackingInfos, inlineScript } from '../../core/functions/errorTracker'
import { vimo } from '../../core/vimo'
import '../../core/functions/time'
import { errorTracking } from './errorTracking'

interface Sent {
  action: string
  datas: Record<string, unknown> & { id?: string; metadatas: Record<string, unknown> }
}
const sent: Sent[] = []
const told: Record<string, unknown> = {}
const session = '0f8fad5b-d9cb-469f-a165-70867728950e'

beforeEach(() => {
  sent.length = 0
  const site = { id: 'demo', name: 'Demo', mode: 'restaurant', type: 'chain' }
  openSite({
    vars: { sessionID: session, timeLoaded: Date.now() - 61_000 },
    _pagesHistory: undefined,
    _emit: (message: { datas: Sent }) => void sent.push(message.datas),
    stats: { trackJS: { metadata: { add: (key: string, value: unknown) => (told[key] = value) } } },
    cfg: { keys: { google: 'key' }, taxs: {}, site, version: '3.9', patch: 2 },
  })
  merge(vimo.datas, {
    cart: { branch: 'b1', mode: 'Carryout', ccnumber: '4242424242424242' },
    branchs: { b1: { id: 'b1', name: 'Plateau' } },
    user: { id: 'u1', password: 'hunter2' },
  })
  vimo._logHistory = [{ time: '', level: 'WARN', data: 'before', millis: 1 }]
  vimo.modules = { system: { errorTracking } } as typeof vimo.modules
  vimo.functions.btnsCheck = (() => ['socket_offline']) as never
  vimo.functions.screenshot = {
    get: async (_options, callback) => callback({ name: 'a.png', screenshot: 'data:' }),
  }
})

test('an error arrives with what led to it and its picture, without secrets', async () => {
  const id = _sendErrorTrackingInfos({ message: 'broken', url: `http://x/?s=${session}` }, new TypeError('broken'))
  await vi.waitFor(() => expect(sent.map(({ action }) => action)).toEqual(['trackError', 'sendScreenshot']))
  const [report, picture] = sent as [Sent, Sent]
  expect(id).toMatch(new RegExp(`^${digest(session)}T\\d{13}$`))
  expect(picture.datas).toEqual({ id, name: 'a.png', screenshot: 'data:' })
  const { metadatas, ...rest } = report.datas
  expect(metadatas).toMatchObject({ eventID: id, version: '3.9.2', branchName: 'Plateau', address: false })
  expect(metadatas.timeOnPage).toMatch(/^00:01:0\d$/)
  expect(rest).toMatchObject({
    pagesHistory: [],
    logHistory: [{ data: 'before' }],
    cart: { mode: 'Carryout', btnsCheck: ['socket_offline'] },
    user: { id: 'u1' },
    payload: { message: 'broken' },
    error: expect.stringContaining('TypeError: broken'),
  })
  const text = JSON.stringify(report.datas)
  for (const secret of ['4242424242424242', 'hunter2', session, '"keys"', '"taxs"']) expect(text).not.toContain(secret)
  expect(told.sessionID).toBe(digest(session))
  expect(JSON.stringify(told)).not.toContain(session)
  expect(vimo._logHistory).toHaveLength(1)
})

const broken = (): never => {
  throw new Error('broken')
}
const lost: { btnsCheck?: unknown } = later({}, {}, () => Promise.reject(new Error('no network')))
test.each([
  ['fails', broken],
  ['is on its way', lost.btnsCheck],
])('an order gate that %s holds up no report, nor troubles the customer', async (_state, gate) => {
  vimo.functions.btnsCheck = gate as never
  _sendErrorTrackingInfos('broken', null, { noScreenShot: true })
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  expect(sent[0]!.datas.cart).toMatchObject({ mode: 'Carryout', btnsCheck: [] })
  expect(vimo.toastr).not.toHaveBeenCalled()
})

test('a bug report gets its id and sends no picture; an inline script is not reported', async () => {
  vimo.vars.sessionID = null
  const id = _sendErrorTrackingInfos('BUG REPORT', null, { noScreenShot: true })
  expect(id).toMatch(/^nullT\d+$/)
  expect(_sendErrorTrackingInfos({ message: 'x', file: `${inlineScript},YWxlcnQoKQ==` })).toBeUndefined()
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  expect(sent[0]!.datas.metadatas.eventID).toBe(id)
  expect(sent[0]!.datas.payload).toMatchObject({ message: 'BUG REPORT', file: 'errorTracking.test.ts' })
})
