import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openSite } from '../fixture'
import '../functions/geolocation'
import { vimo } from '../vimo'
import type { ScanOptions } from './barcodes'
import { battery } from './battery'
import { mobile } from './mobile'
import { onTapped, type PushMessage } from './push'
import type { PhoneShell } from './shell'

/**
 * A second call replaces the whole shell, so plug-ins of the first are gone unless they are given
 * again.
 */
const shell = (plugins: PhoneShell): void => void vi.stubGlobal('phoneShell', plugins)

beforeEach(() => {
  openSite({ vars: { appStatusTime: Date.now() } })
  // `scan` asks for its prompt in the current language; here the path itself serves as the text.
  vimo.functions.language = { getLocale: (path: string) => path } as typeof vimo.functions.language
  location.hash = ''
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  ['QR', { text: 'x', format: 'QR_CODE' }, { result: 'success' }],
  ['QR', { text: 'x', format: 'EAN_13' }, { result: 'error', error: 'invalid_format' }],
  ['QR', { text: '', format: '', cancelled: true }, { result: 'error' }],
  [undefined, { text: 'x', format: 'EAN_13' }, { result: 'success' }],
])('scanning for %s finds %o', async (type, code, expected) => {
  const asked: ScanOptions[] = []
  // `code` comes last, so the third case keeps its `cancelled: true`.
  const read = { cancelled: false, ...code }
  // `push` returns the new length, at least 1, so `found` is called after the options are noted.
  shell({ scanner: { scan: (found, _failed, options) => asked.push(options) && found(read) } })
  const onResult = vi.fn()
  mobile.barcodes.scan({ type, onResult, options: { torchOn: true } })
  await vi.waitFor(() => expect(onResult).toHaveBeenCalledExactlyOnceWith({ ...read, ...expected }))
  // `torchOn` comes from the caller and `orientation` from the defaults, which shows that the two
  // are merged. Without a type `formats` is undefined, and the plug-in chooses.
  expect(asked[0]).toMatchObject({ torchOn: true, formats: type && 'QR_CODE', orientation: 'portrait' })
})

test('who scans a code hears that the scanner can’t be opened', async () => {
  const error = new Error('no camera')
  shell({
    scanner: {
      scan() {
        // Thrown during the call and not handed to the `failed` callback: `scan` has to catch it
        // and pass it to `onError`.
        throw error
      },
    },
  })
  const onError = vi.fn()
  mobile.barcodes.scan({ onResult: vi.fn(), onError })
  await vi.waitFor(() => expect(onError).toHaveBeenCalledExactlyOnceWith(error))
})

test('a phone that can’t hide its status bar is used all the same', () => {
  const hide = vi.fn(() => {
    throw new Error('no such plug-in')
  })
  shell({ statusBar: { hide } })
  mobile.ui.hideStatusBar()
  // Proves that hiding was tried; otherwise the check of the log would pass for nothing.
  expect(hide).toHaveBeenCalledOnce()
  // It happens at every touch: an error would be reported each time.
  expect(vimo.log).not.toHaveBeenCalledWith('E', expect.anything())
})

test('the tag reader opens the settings once, waits for NFC and tells every listener', async () => {
  let on = false
  let tell = (_tag: object): void => {}
  const showSettings = vi.fn()
  const onTag = vi.fn()
  shell({
    nfc: {
      // Reads `on` at the moment of the question, so the test can switch NFC on later.
      isEnabled: (found) => found(on),
      showSettings,
      // A failed `unshare` must not keep the reader from being bound.
      unshare: (_done, failed) => failed('nothing shared'),
      onNdefTag: (found) => (tell = found as typeof tell),
      onTag,
      toHex: (id) => [...id].map((byte) => Number(byte).toString(16)).join(''),
    },
  })
  const [replaced, one, other] = [vi.fn(), vi.fn(), vi.fn()]
  mobile.nfc.listen('one', replaced)
  // The same name again: this listener takes the place of `replaced`, which therefore hears
  // nothing.
  mobile.nfc.listen('one', one)
  mobile.nfc.listen('other', other)
  await vi.waitFor(() => expect(showSettings).toHaveBeenCalled())
  // Only now, with the settings already shown, so that the reader has to notice the change by
  // itself.
  on = true
  await vi.waitFor(() => expect(mobile.nfc._bound).toBe(true))
  // Three calls of `listen` share one visit to the settings and one registration.
  expect([showSettings.mock.calls.length, onTag.mock.calls.length]).toEqual([1, 1])
  tell({ id: [1], serialNumber: [10, 11] })
  // The serial number replaces the id the tag came with, and its bytes 10 and 11 read `ab` in hex.
  const tag = { id: [10, 11], serialNumber: [10, 11], serial: 'ab' }
  expect([replaced, one, other].map((hear) => hear.mock.lastCall)).toEqual([undefined, [tag], [tag]])
})

test('a phone whose shell is slower than the start still takes push messages', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  shell({})
  mobile.pushNotifications.start()
  // The log entry shows that the start has already met the shell without `push`; only then may the
  // plug-in appear.
  await vi.waitFor(() => expect(console.log).toHaveBeenCalled())
  const subscribe = vi.fn()
  shell({ push: { getToken() {}, onTokenRefresh() {}, subscribe, onMessage() {} } })
  // The event comes twice, yet the topic may be subscribed to only once.
  for (let ready = 0; ready < 2; ready++) document.dispatchEvent(new Event('shellready'))
  expect(subscribe).toHaveBeenCalledExactlyOnceWith('demo')
})

test('a burst of tokens is told once, and a tapped message is handled once', async () => {
  let refresh = (_token: string): void => {}
  let receive = (_message: PushMessage): void => {}
  // The topic fails on purpose: tokens and messages must still arrive afterwards.
  const subscribe = vi.fn(() => {
    throw new Error('no topic')
  })
  shell({
    push: {
      getToken: (found) => found(null),
      onTokenRefresh: (found) => (refresh = found),
      subscribe,
      onMessage: (found) => (receive = found),
    },
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const onNotif = vi.fn()
  mobile.pushNotifications.init({ onNotif })
  await vi.waitFor(() => expect(subscribe).toHaveBeenCalledWith('demo'))
  expect(mobile.pushNotifications._token).toBeNull()
  refresh('one')
  refresh('two')
  // Both tokens came before anything was sent, so the one message carries the later, `two`.
  await vi.waitFor(() => expect(vimo._emit).toHaveBeenCalled())
  const datas = { topic: null, token: 'two', location: false }
  expect(vi.mocked(vimo._emit).mock.calls).toEqual([[{ module: 'pushNotifications', action: 'tokenUpdate', datas }]])
  receive({ id: 1 })
  receive({ id: 1, wasTapped: true })
  receive({ id: 1, wasTapped: true })
  // Three messages with id 1 make one call.
  expect(onNotif).toHaveBeenCalledTimes(1)
  for (let tap = 0; tap < 2; tap++) receive({ wasTapped: true })
  // Without an id two taps can't be known as the same, so both count: 1 + 2 = 3.
  expect(onNotif).toHaveBeenCalledTimes(3)
})

// The action may come as JSON or as a record, with or without `vimo.` in front. It is followed up
// to 19,999 ms after `appStatusTime` and no longer at 20,000. Actions that aren't offered, ids
// with a path in them and broken JSON leave the hash empty without throwing.
test.each([
  ['{"action":"vimo.modules.products.load","datas":{"id":"featured"}}', 0, '#!/category/featured'],
  [{ action: 'modules.cart.main.show' }, 19_999, '#!/cart'],
  [{ action: 'modules.cart.main.show' }, 20_000, ''],
  [{ action: 'modules.products.load', datas: 'x/../../signin' }, 0, ''],
  [{ action: '_signOut' }, 0, ''],
  [{ action: 'constructor' }, 0, ''],
  ['{broken', 0, ''],
  [undefined, 0, ''],
])('tapping a message with %o after %i ms opens "%s"', (onClick, after, hash) => {
  // The clock stands still, so that the limit is met to the millisecond.
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vimo.vars.appStatusTime = Date.now() - after
  onTapped({ onClick })
  expect(location.hash).toBe(hash)
})

test('the battery tells its first status and every change', async () => {
  const source = Object.assign(new EventTarget(), { charging: true, level: 0.5, chargingTime: 9, dischargingTime: 0 })
  vi.stubGlobal('navigator', { getBattery: async () => source })
  const [onChange, onLevelChange] = [vi.fn(), vi.fn()]
  await battery._init({ onChange, onLevelChange })
  // Must be checked before the level changes: the callback gets the watcher's own status record,
  // which is later updated in place.
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ charging: true, level: 0.5, chargingTime: 9, dischargingTime: 0 })
  source.level = 0.4
  source.dispatchEvent(new Event('levelchange'))
  // `onChange` has heard the first reading and the change, `onLevelChange` the change alone.
  expect([onChange.mock.calls.length, onLevelChange.mock.calls]).toEqual([2, [[0.4]]])
  // A refused battery counts as none: `_init` still resolves, and the count stays at 2.
  vi.stubGlobal('navigator', { getBattery: () => Promise.reject(new Error('not allowed')) })
  await battery._init({ onChange })
  expect(onChange).toHaveBeenCalledTimes(2)
})

test('files are read, written and removed below the root of the device', async () => {
  // Stands for the device's storage: the text of each file by its path.
  const stored = new Map([['a.txt', 'old']])
  const getFile = (
    path: string,
    { create }: { create?: boolean },
    found: (entry: unknown) => void,
    failed: () => void,
  ) => {
    if (!create && !stored.has(path)) return failed()
    found({
      file: (give: (file: Blob) => void) => give(new Blob([stored.get(path) ?? ''])),
      remove: (done: () => void) => stored.delete(path) && done(),
      createWriter: (give: (writer: object) => void) =>
        give({
          // A method and not an arrow function, for `this` must be the writer on which the client
          // has set `onwriteend`.
          write(data: string) {
            stored.set(path, data)
            ;(this as unknown as { onwriteend: () => void }).onwriteend()
          },
        }),
    })
  }
  shell({
    files: { root: (found) => found({ getFile } as never), resolve: (_address, _found, failed) => failed('gone') },
  })
  const { read, remove, write } = mobile.files
  // Hands the promise's own `resolve` over as `done`, so the result is whatever `done` gets.
  const result = (start: (done: (value?: unknown) => void) => void): Promise<unknown> => new Promise(start)
  expect(await result((done) => read('a.txt', {}, done))).toBe('old')
  // Success is told by no argument at all; a failed write would give `null`.
  expect(await result((done) => write('b.txt', 'new', {}, done))).toBeUndefined()
  // `bmV3` is the base64 form of `new`.
  expect(await result((done) => read('b.txt', { readAs: 'dataUrl' }, done))).toMatch(/base64,bmV3$/)
  expect(await result((done) => remove('b.txt', {}, done))).toBe(true)
  expect(await result((done) => read('b.txt', {}, done))).toBeNull()
  // This address goes to `resolve`, which fails here, and not to `getFile`.
  expect(await result((done) => remove('file:///b.txt', {}, done))).toBeNull()
})
