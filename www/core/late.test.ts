import { beforeEach, expect, test, vi } from 'vitest'
import { openSite } from './fixture'
import { atHand, fetchLate, isLate, join, type Late, later } from './late'
import { tellingMyself, usePart } from './parts'
import { vimo } from './vimo'

interface Page {
  state: { shown: string[] }
  show: ((id: string) => number) & { redraw(): void }
  parts: { title(name: string): string; foot(): string }
}
interface Shop {
  isOpen(): boolean
  page: Page
  legend(): string
}
/** As merchants' scripts see it, which know nothing of types. */
const untyped = later as (own: object, files: object, rest?: () => Promise<unknown>) => unknown

let shop: Shop
let fetched: number
let online: boolean
let loaded: boolean

/** The file of the page and the legend. The browser runs it once. */
async function load(): Promise<void> {
  fetched++
  if (!online) throw new TypeError('Failed to fetch')
  await undefined
  if (loaded) return
  loaded = true
  const page: Page = {
    state: { shown: [] },
    show: Object.assign((id: string) => page.state.shown.push(shop.page.parts.title(id)), {
      redraw: () => void page.state.shown.push('again'),
    }),
    parts: { title: (name) => `own ${name}`, foot: () => 'own foot' },
  }
  join(shop, { page, legend: () => 'own legend' })
}

beforeEach(() => {
  vi.useFakeTimers()
  fetched = 0
  online = true
  loaded = false
  openSite()
  shop = untyped({ isOpen: () => true }, { page: load, legend: load }) as Shop
})

test('a member can be called before its file is there; calls keep their order', async () => {
  expect(fetched).toBe(0)
  const { page } = shop
  const first = page.show('a')
  void shop.page.show('b')
  void shop.page.show.redraw()
  await expect(first).resolves.toBe(1)
  await vi.advanceTimersByTimeAsync(0)
  expect(page.state.shown).toEqual(['own a', 'own b', 'again'])
  expect(shop.page.show('c')).toBe(4)
  expect(await shop.legend()).toBe('own legend')
})

test('replacements made early win, and can call what they replace', async () => {
  const { title } = shop.page.parts
  const { legend } = shop
  shop.page.parts.title = function (name) {
    return `<${title.call(this, name)}>`
  }
  shop.legend = () => `my ${legend()}`
  await fetchLate(shop.page, shop.isOpen)
  expect(shop.page.parts.title('x')).toBe('<own x>')
  expect(shop.page.parts.foot()).toBe('own foot')
  expect(shop.legend()).toBe('my own legend')
  shop.page.show('a')
  expect(shop.page.state.shown).toEqual(['<own a>'])
  // Replaced after the file has come, with what was read before it.
  shop.page.parts.title = (name) => `(${title(name)})`
  expect(shop.page.parts.title('x')).toBe('(own x)')
})

test('a whole group that a script puts in place keeps its own and gets the rest', async () => {
  shop.page = { parts: { foot: () => 'my foot' } } as unknown as Page
  await shop.legend()
  expect([shop.page.parts.foot(), shop.page.parts.title('x')]).toEqual(['my foot', 'own x'])
})

test('a file that can not be had is tried again, then the customer hears of it, or who wants to tell him', async () => {
  online = false
  const dialog = shop.page.show('a')
  const screen = expect(tellingMyself(() => shop.page.show('a'))).rejects.toThrow('Failed to fetch')
  await vi.advanceTimersByTimeAsync(1000)
  expect(await dialog).toBeUndefined()
  await screen
  expect(vimo.toastr).toHaveBeenCalledOnce()
  // Both calls shared the two tries.
  expect(fetched).toBe(2)
  online = true
  expect(await shop.page.show('a')).toBe(1)
})

test('a part that nobody waits for is used once it can be had', async () => {
  const use = vi.fn()
  online = false
  usePart(load, use)
  await vi.advanceTimersByTimeAsync(5000)
  expect([use.mock.calls.length, fetched]).toEqual([0, 4])
  online = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(use).toHaveBeenCalledOnce()
})

test('a member that comes late may itself have members that come with another file', async () => {
  const done = vi.fn()
  const form = async (): Promise<void> => void join(dialog, { fill: done })
  const dialog = later({ title: () => 'Pizza' }, { fill: form }) as { title(): string; fill(): void }
  const menu = untyped({}, { dialog: async () => join(menu, { dialog }) }) as { dialog: typeof dialog }
  const early = menu.dialog.fill
  await menu.dialog.fill()
  await early()
  menu.dialog.fill()
  expect(done).toHaveBeenCalledTimes(3)
  expect(menu.dialog.title()).toBe('Pizza')
})

test('all that a group lacks comes with its file, for whoever has asked for it before and for replacements', async () => {
  type Dialog = { title(): string; show(id: string): string; rows: { add(id: string): string } }
  const form = async (): Promise<void> => {
    const rows = { add: (id: string) => `row ${id}` }
    await undefined
    join(dialog, { show: (id) => `${dialog.title()} ${dialog.rows.add(id)}`, rows })
  }
  const dialog = untyped({ title: () => 'Pizza' }, {}, form) as Dialog
  const menu = untyped({}, { dialog: async () => join(menu, { dialog }) }) as { dialog: Dialog }
  const { show } = menu.dialog
  const { add } = menu.dialog.rows
  menu.dialog.rows.add = (id) => `<${add(id)}>`
  expect(await show('a')).toBe('Pizza <row a>')
  expect([menu.dialog.show('b'), show('c')]).toEqual(['Pizza <row b>', 'Pizza <row c>'])
  expect(isLate(dialog.show)).toBe(false)
  expect((dialog as object as { other?: unknown }).other).toBeUndefined()
  // Whoever has fetched the file: a script that looks for a member of its own finds none.
  expect((untyped({}, {}, form) as { other?: unknown }).other).toBeUndefined()
})

test('nobody can take the promise of a late member for its answer', async () => {
  type Gate = { isOpen(): boolean; close(): void }
  const own = { close: (): void => {} }
  const load = async (): Promise<void> => void join(gate, { isOpen: () => false })
  // @ts-expect-error: by its name
  later<typeof own, Gate>(own, { isOpen: load })
  // @ts-expect-error: with all that comes with a file
  later<typeof own, Gate>(own, {}, load)
  const gate: Late<Gate> = later(own, { isOpen: load })
  atHand(gate.isOpen)
  expect(vimo.log).toHaveBeenCalledWith('E', expect.stringContaining('before it is there'))
  await fetchLate(gate.isOpen)
  // @ts-expect-error: nobody knows here that its file is there
  expect(gate.isOpen() ? 'open' : 'closed').toBe('closed')
  expect(atHand(gate.isOpen)()).toBe(false)
  expect(vimo.log).toHaveBeenCalledOnce()
})
