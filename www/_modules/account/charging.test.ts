import { beforeEach, expect, test, vi } from 'vitest'
import { $ } from '../../core/dom'
import { openSite } from '../../core/fixture'
import type { EventMessage } from '../../core/protocol'
import { vimo } from '../../core/vimo'
import { sendOnce } from './charging'

type Reply = (answer: object) => void
let reply: Reply
const renew = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  openSite({
    _emit: vi.fn((message: EventMessage) => {
      reply = (message.datas as { cback: Reply }).cback
      return true
    }),
    _socket: { renew },
    blockUI: vi.fn(),
    unblockUI: vi.fn(),
    layout: { outContent: (place: JQuery, html: string) => place.html(html) },
    socket: { connected: true },
  })
  document.body.innerHTML = '<div id="dialog"><div class="modal-body"><p></p></div></div>'
  return () => vi.useRealTimers()
})

const refill = { giftCard: '', pkg: '25', card: 'v', cvv: '123' }
const send = (onProgress = vi.fn(), datas: typeof refill | Promise<typeof refill> = refill) =>
  sendOnce('account/balanceRefill/refill', datas, {
    dialog: $('#dialog'),
    place: $('#dialog p'),
    message: 'm',
    unknown: 'unknown',
    isLast: ({ result }) => result !== undefined,
    onProgress,
  })
const said = (): string | undefined => $('.alert [vimo-lang]').attr('vimo-lang')

test('what charges gets several answers, and the last one counts however late it is', async () => {
  const onProgress = vi.fn()
  const answer = send(onProgress)
  await vi.advanceTimersByTimeAsync(40_000)
  reply({ id: 'p', status: 'received' })
  await vi.advanceTimersByTimeAsync(40_000)
  reply({ result: 'success' })
  expect(await answer).toEqual({ result: 'success' })
  expect(onProgress).toHaveBeenCalledExactlyOnceWith({ id: 'p', status: 'received' })
})

test('a charge without a link never leaves, and one without an answer may have been made', async () => {
  vi.mocked(vimo._emit).mockReturnValueOnce(false)
  expect(await send()).toBeUndefined()
  expect(said()).toBe('account.charging.offline')
  expect(renew).not.toHaveBeenCalled()

  const answer = send()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await answer).toBeUndefined()
  expect(said()).toBe('unknown')
  // The balances come anew with the connection.
  expect(renew).toHaveBeenCalledOnce()
  expect(vi.mocked(vimo._emit).mock.calls.every(([{ datas }]) => (datas as EventMessage).cbackNoRetry)).toBe(true)
})

test('who closes the dialog while his device is asked where it is buys nothing, and reads so', async () => {
  const answer = send(
    undefined,
    vi.advanceTimersByTimeAsync(3000).then(() => refill),
  )
  $('#dialog').remove()
  expect(await answer).toBeUndefined()
  expect(vimo._emit).not.toHaveBeenCalled()
  expect(vi.mocked(vimo.toastr).mock.lastCall?.[1]).toContain('account.charging.givenUp')
})
