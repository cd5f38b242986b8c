/*
 * Drives the network watcher against a stubbed phone shell and a small page, then against a demo
 * server whose link is cut. The tests share one `network` and must run in this order: `init` takes
 * effect once, so the second test still reports through the `onChange` that the first one handed
 * over. The connection type and the behaviour of `ssid` also carry over, while the page, the
 * stubbed shell and `changes` are renewed before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startDemo } from '../../../demo/server'
import { comes, openSite } from '../fixture'
import '../time/serverClock'
import '../socket'
import '../socket/hooks'
import { vimo } from '../vimo'
import type { NetworkStatus } from './network'

const connection = { type: 'wifi' }
const ssid = vi.fn(() => '"Chez nous"')
const { network } = vimo._socket
const changes: NetworkStatus[] = []
/**
 * The watcher passes the same status object each time and alters it later, so each call has to be
 * copied to keep what it said then.
 */
const onChange = (status: NetworkStatus): void => void changes.push(structuredClone(status))
/**
 * Reads inline styles only, and a selector that matches nothing counts as shown.
 */
const shown = (selector: string): boolean =>
  [...document.querySelectorAll<HTMLElement>(selector)].every((element) => element.style.display !== 'none')

beforeEach(() => {
  changes.length = 0
  document.body.innerHTML = `
    <p id="pageLoading"><i class="networkDown" style="display: none"></i></p>
    <p id="splashScreenMessages"><i class="networkDown" style="display: none"></i></p>
    <p id="systemMessages"><i class="networkDown" style="display: none"></i></p>
    <li class="networkConnectionStatus" style="display: none"><b class="wifi-status">
      <i class="wifi-online"></i><i class="wifi-offline"></i><i class="currentSSID"></i></b></li>`
  openSite({ cfg: { mobile: true }, socket: null, socketStatus: 'Connected' })
  vi.stubGlobal('phoneShell', {
    connection,
    wifi: {
      isEnabled: (found: (enabled: boolean) => void) => found(true),
      getCurrentSSID: (found: (name: string) => void) => found(ssid()),
      startScan: (started: (answer: string) => void) => started('OK'),
      // The entry without an SSID must be dropped from the list: three found, two expected.
      getScanResults: (found: (networks: object[]) => void) => found([{ SSID: 'Voisin' }, { SSID: 'Chez nous' }, {}]),
    },
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
})

test('the phone shows its network and tells of every change', async () => {
  network.init({ onChange })
  await vi.dynamicImportSettled()
  expect(changes.at(-1)).toEqual({
    type: 'WIFI',
    wifi: { enabled: true, current: { SSID: 'Chez nous' }, networks: [{ SSID: 'Voisin' }, { SSID: 'Chez nous' }] },
  })
  expect(document.querySelector('.currentSSID')!.textContent).toBe('Chez nous')
  expect([shown('.networkConnectionStatus'), shown('.wifi-online'), shown('.wifi-offline')]).toEqual([
    true,
    true,
    false,
  ])

  connection.type = 'none'
  ssid.mockReturnValue('0x')
  // Dispatched on the document without bubbling, so the window hears it only in the capturing
  // phase.
  document.dispatchEvent(new Event('offline'))
  expect(shown('.networkDown')).toBe(true)
  expect([shown('.wifi-online'), shown('.wifi-offline')]).toEqual([false, true])
  await vi.dynamicImportSettled()
  expect(changes.at(-1)).toMatchObject({ type: 'NONE', wifi: { enabled: false } })

  connection.type = '4g'
  window.dispatchEvent(new Event('online'))
  // `shown` would be false with just one notice hidden; this demands that all three are.
  expect([...document.querySelectorAll<HTMLElement>('.networkDown')].some((one) => one.style.display !== 'none')).toBe(
    false,
  )
  expect(vimo.vars.networkType).toBe('4G')

  const before = changes.length
  // The type is still "4G", so `check` returns before it tells anyone.
  expect(network.check({ onChange })).toBe(false)
  expect(changes).toHaveLength(before)

  const fail = (): never => {
    throw new Error('not implemented')
  }
  vi.spyOn(console, 'error').mockReturnValue()
  connection.type = 'wifi'
  ssid.mockImplementation(fail)
  // Both the callback and the SSID query throw now, yet the change must be followed and the icon
  // set.
  expect(network.check({ onChange: fail })).toBe(true)
  expect(shown('.wifi-online')).toBe(true)
  await vi.dynamicImportSettled()
})

test('a network that is back brings the link back at once', async () => {
  const demo = await startDemo()
  Object.assign(vimo, { serverurl: demo.url, vars: { namespace: 'web' } })
  vimo._socket.connect()
  await comes(() => expect(vimo.socket?.connected).toBe(true))
  // Listens before the cut, so that the loss can't be missed.
  const lost = new Promise((resolve) => vimo.socket!.once('disconnect', resolve))
  demo.cut()
  await lost
  expect(vimo.socket!.connected).toBe(false)
  vimo._socket.networkUp()
  // By itself the link would try again after half a second at the earliest.
  await vi.waitFor(() => expect(vimo.socket!.connected).toBe(true), { timeout: 400, interval: 10 })

  // Out of reach of the wifi, the phone goes on over another network without a word.
  connection.type = 'lte'
  demo.cut()
  await comes(() => expect(changes.at(-1)?.type).toBe('LTE'))
  vimo.socket!.disconnect()
  await demo.stop()
})
