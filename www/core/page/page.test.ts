/*
 * Opens pages and dialogs in a small document and puts questions to the server, then checks what
 * stands in the column, what has the focus and what has been undone. Time is faked, so waits of
 * minutes pass at once, and timers run when a test advances them. Title, content and the notice of
 * unavailability are replaced by functions; the latter two write into the column, where a test
 * reads the result back. The open page is kept in a variable of its module, which is why it is
 * left after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { forgetCustomer, visitorLeaves } from '../customer'
import { $ } from '../dom'
import { openSite } from '../fixture'
import '../functions/language'
import '../layout'
import { redirect } from '../redirect'
import '../socket'
import '../ui/dialogs'
import '../ui/widgets'
import { vimo } from '../vimo'
import { ask, refused } from './ask'
import { dialog } from './dialog'
import { focusContent } from './place'
import { leaveScreen, screen } from './screen'

/**
 * Looked up at each call, since `beforeEach` and some tests replace the whole body.
 */
const column = (): HTMLElement => document.querySelector('.colwrapper')!

beforeEach(() => {
  vi.useFakeTimers()
  document.body.innerHTML = '<div id="Pane-Content"><div class="colwrapper">former</div></div>'
  location.hash = '#!/account'
  openSite()
  vimo.forms = { bindFields: { all: () => {} } } as unknown as typeof vimo.forms
  vimo.modules.system = {
    title: { set: () => {} },
    // The argument is written behind the word: "unavailable" is the first giving up,
    // "unavailabletryLater" the end of the late wait.
    showUnavailable: (further = '') => (column().textContent = `unavailable${further}`),
    outContent: (html: string) => (column().innerHTML = html),
  } as unknown as typeof vimo.modules.system
})
afterEach(() => {
  // Comes while the timers are still fake: it stops those on which the open page waits and runs
  // its undo, before the next test begins.
  leaveScreen()
  vi.useRealTimers()
})

test('a page waits for its records, offers another try, and shows them when they come after all', () => {
  let records: string | undefined
  const undo = vi.fn()
  const open = screen({ isReady: () => records, markup: () => `<input name="note">${records}`, bind: () => undo })
  open()
  expect(column().textContent).toBe('former')
  // The waiting sign comes after 400 ms with its line on the slow connection hidden. That line
  // shows at 8000, which 9000 has passed.
  vi.advanceTimersByTime(9000)
  expect(column().querySelector('.slowConnection')?.hasAttribute('hidden')).toBe(false)
  // 21,000 ms in all: past the limit of 20,000, at which the page gives up.
  vi.advanceTimersByTime(12_000)
  expect(column().textContent).toBe('unavailable')
  records = 'orders'
  // A page that has given up looks again every 500 ms.
  vi.advanceTimersByTime(600)
  expect(column().textContent).toBe('orders')

  column().querySelector('input')!.focus()
  records = 'more orders'
  open.redraw()
  // Drawing ends what the former drawing has bound, before `bind` runs again. Leaving ends the
  // second binding, hence the two calls below.
  expect(undo).toHaveBeenCalledOnce()
  expect([column().textContent, (document.activeElement as HTMLInputElement).name]).toEqual(['more orders', 'note'])
  leaveScreen()
  expect([undo.mock.calls.length, open.isOpen()]).toEqual([2, false])

  // The phone lay in a drawer, without a link.
  records = undefined
  open()
  // The limit and the time for late content make 20,000 + 300,000 = 320,000 ms. After that the
  // page stops looking and calls `showUnavailable('tryLater')`.
  vi.advanceTimersByTime(330_000)
  expect(column().textContent).toBe('unavailabletryLater')
  // A partial page draws at the limit what it has. It goes on looking for the rest, but no notice
  // replaces it in the end.
  screen({ isReady: () => records, isPartial: true, markup: () => 'what there is' })()
  vi.advanceTimersByTime(330_000)
  expect(column().textContent).toBe('what there is')
})

test('the keyboard goes on in a page that comes late or is drawn anew, unless its customer is elsewhere', () => {
  document.body.innerHTML = `<a href="#" id="menu">Menu</a><main>${document.body.innerHTML}</main>`
  // With fewer than two pages on the way back, `focusContent` would take this for the first page
  // and leave the focus alone.
  vimo._pagesHistory = [{}, {}] as never
  column().innerHTML = '<button>Go on</button>'
  column().querySelector('button')!.focus()
  let records = 0
  const open = screen({
    isReady: () => records,
    markup: () => `<p id="list">${'<button></button>'.repeat(records)}</p>`,
  })
  open()
  // After 400 ms the waiting sign replaces the button that had the focus, which falls to the body.
  // From there `focusContent` may take it to `main`, although the opener is gone.
  vi.advanceTimersByTime(1000)
  records = 2
  vi.advanceTimersByTime(1000)
  expect(document.activeElement!.localName).toBe('main')

  column().querySelectorAll('button')[1]!.focus()
  open.redraw()
  expect(document.activeElement).toBe(column().querySelectorAll('button')[1])
  // The second button has no successor now, so the focus falls to the body and `keepPlace` hands
  // it on to `main`.
  records = 1
  open.redraw()
  expect(document.activeElement!.localName).toBe('main')
  document.getElementById('menu')!.focus()
  open.redraw()
  expect(document.activeElement!.id).toBe('menu')

  // Several fields may bear one name, and a page may know better where its customer goes on.
  const fields = (): HTMLElement[] => [...column().querySelectorAll('input')]
  let own: number | undefined
  const names = screen({
    markup: () => '<form id="names"><input name="who"><input name="who"></form>',
    // Runs within the redraw, so a field focused here has to win over the one that had the focus
    // before.
    bind: () => void (own !== undefined && fields()[own]!.focus()),
  })
  names()
  fields()[1]!.focus()
  names.redraw()
  expect(document.activeElement).toBe(fields()[1])
  own = 0
  names.redraw()
  expect(document.activeElement).toBe(fields()[0])

  // A notice and another line that come in above move nobody, and what is being typed stays.
  let notices = ''
  const lines = screen({
    markup: () =>
      `<div id="lines">${notices}<ul><li><button></button></li><li><button></button><input></li></ul><p class="end"><button></button></p></div>`,
  })
  lines()
  // The notice brings a button of its own above the others: the second becomes the third, the one
  // in `.end` the fourth. Counting the buttons of the page would put the focus one too early.
  for (const place of ['li + li button', '.end button', 'input']) {
    notices = ''
    lines.redraw()
    column().querySelector<HTMLElement>(place)!.focus()
    notices = '<p class="notice"><button></button></p>'
    // Value and caret aren't in the markup: a field drawn anew would be empty unless both were
    // carried over.
    if (place === 'input') Object.assign(column().querySelector('input')!, { value: 'typed' }).setSelectionRange(2, 2)
    lines.redraw()
    expect(document.activeElement).toBe(column().querySelector(place))
  }
  const { value, selectionStart } = document.activeElement as HTMLInputElement
  expect([value, selectionStart]).toEqual(['typed', 2])
})

test('a page isn’t drawn anew under the finger: the button would miss its press', () => {
  const pressed = vi.fn()
  const open = screen({ markup: () => '<button>Order</button>', bind: (page) => void page.on('click', pressed) })
  open()
  const button = column().querySelector('button')!
  const fire = (type: string): boolean => button.dispatchEvent(new MouseEvent(type, { bubbles: true }))
  fire('mousedown')
  // The press has begun, so the change waits in a queue. `mouseup` sets a timer of 0 ms for it,
  // and the click reaches the old button before that timer runs.
  open.redraw()
  fire('mouseup')
  fire('click')
  expect(pressed).toHaveBeenCalledOnce()
  expect(button.isConnected).toBe(true)
  vi.advanceTimersByTime(0)
  expect(button.isConnected).toBe(false)
  // Who lets go outside the page isn't heard of.
  column()
    .querySelector('button')!
    .dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  const next = column().querySelector('button')!
  // No `mouseup` follows here, so the press counts as over after 1000 ms, and the waiting redraw
  // runs then.
  open.redraw()
  expect(next.isConnected).toBe(true)
  vi.advanceTimersByTime(1000)
  expect(next.isConnected).toBe(false)
})

test('the start leaves the keyboard where it is, also when one page leads to the next', () => {
  document.body.innerHTML = '<a href="#" id="menu">Menu</a><main></main>'
  document.getElementById('menu')!.focus()
  const pages = [{}]
  vimo._pagesHistory = pages as never
  redirect('#!/signin')
  pages.push({})
  focusContent()
  // Two entries, but a redirect led to the second, so this still counts as the first page. The
  // third is a step of the customer's own.
  expect(document.activeElement!.id).toBe('menu')
  pages.push({})
  focusContent()
  expect(document.activeElement!.localName).toBe('main')
})

test('records that come after the customer has gone on, or has signed out, draw nothing', () => {
  let records = false
  vimo.datas.user = { id: 'u' }
  const open = screen({
    elsewhere: () => !vimo.datas.user?.id && '#!/signin',
    isReady: () => records,
    markup: () => 'orders',
  })
  open()
  // Ends the looking for records: nothing asks for them any more when they are there.
  leaveScreen()
  records = true
  vi.advanceTimersByTime(30_000)
  expect(column().textContent).toBe('former')

  open()
  expect(column().textContent).toBe('orders')
  forgetCustomer()
  // The sign-out looks at the page in a timer without delay. The hash is still that of the page,
  // so `elsewhere` is asked again and now names the sign-in page.
  vi.advanceTimersByTime(10)
  expect(location.hash).toBe('#!/signin')
})

test('a dialog that makes way for another one of its kind ends what it has bound', () => {
  const undo = vi.fn()
  const open = dialog({ markup: () => vimo.layout.modal({ id: 'one' }), bind: () => undo })
  open()
  open()
  expect([undo.mock.calls.length, document.querySelectorAll('#one').length]).toEqual([1, 1])
})

test('a dialog stays on the page to which the customer has just come, and closes when he goes on', () => {
  const open = dialog({ markup: () => vimo.layout.modal({ id: 'one' }) })
  open()
  // Spied on after the opening, so that calls made to show the dialog don't count.
  const modal = vi.spyOn($.fn, 'modal')
  // The browser tells of the way to a page a moment after it.
  dispatchEvent(new Event('hashchange'))
  expect(modal).not.toHaveBeenCalled()
  // The first event came with the hash unchanged, which leaves the dialog open.
  location.hash = '#!/home'
  dispatchEvent(new Event('hashchange'))
  expect(modal).toHaveBeenCalledWith('hide')
})

test('each question gets its own answer, a lost one none, and the next customer hears of nothing', async () => {
  const sent: { cback?: number | string }[] = []
  vimo._emit = (message) => {
    vimo._socket.callBacks.set(message, message)
    sent.push(message as (typeof sent)[number])
    return true
  }
  const answer = (datas: unknown, cback?: number | string): void =>
    void vimo._socket.callBacks.route({ module: 'core', action: 'getUUID', datas, cback })
  const first = ask('core/getUUID', undefined)
  const second = ask('core/getUUID', undefined)
  answer('two', sent[1]!.cback)
  // Without a `cback` the answer goes to the question still open, as the second has been settled
  // by its own.
  answer('one')
  expect(await Promise.all([first, second])).toEqual(['one', 'two'])

  const onProgress = vi.fn()
  const long = ask('core/getUUID', undefined, { isLast: (id) => id === 'done', onProgress })
  answer('begun', sent.at(-1)!.cback)
  // Stays below the 15,000 ms after which a question counts as lost. What `isLast` turns down goes
  // to `onProgress` and leaves the promise open.
  await vi.advanceTimersByTimeAsync(14_000)
  answer('done', sent.at(-1)!.cback)
  expect([await long, onProgress.mock.calls]).toEqual(['done', [['begun']]])

  const lost = ask('core/getUUID', undefined)
  vi.advanceTimersByTime(15_000)
  expect(await lost).toBeUndefined()

  vimo._emit = () => false
  // What couldn't be sent settles with `refused`, to be told from the `undefined` of a lost
  // answer.
  expect(await ask('core/getUUID', undefined, { once: true })).toBe(refused)

  vimo._emit = () => true
  const heard = vi.fn()
  void ask('core/getUUID', undefined).then(heard)
  visitorLeaves()
  const next = ask('core/getUUID', undefined)
  answer('for the next one')
  expect(await next).toBe('for the next one')
  // Longer than the 15,000 ms: the forgotten question doesn't even settle with `undefined`, which
  // would run code on behalf of a customer who has left.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(heard).not.toHaveBeenCalled()
})

test('an answer for a part of a module is heard however the server wraps it, and not asked for again', async () => {
  const { callBacks } = vimo._socket
  let cback: number | string | undefined
  vimo._emit = (message) => {
    callBacks.set(message, message)
    cback = message.cback as unknown as typeof cback
    return true
  }
  const order = { id: 'o' }
  const wrapped = { module: 'orders', action: 'getLatest', datas: order }
  // Bare with its `cback`, wrapped with it, and wrapped without: in the last case the inner module
  // and action have to tell which question is meant.
  for (const [datas, isNamed] of [[order, true], [wrapped, true], [wrapped]] as const) {
    const answer = ask('account/orders/getLatest', {})
    callBacks.route({ module: 'account', action: 'event', datas, ...(isNamed && { cback }) })
    vi.advanceTimersByTime(15_000)
    expect(await answer).toBe(order)
    expect(callBacks._persists).not.toHaveProperty(String(cback))
  }
})
