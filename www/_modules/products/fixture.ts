// What the tests of the menu share: a page, a merchant with two menus, and the server's end of the link.
import { vi } from 'vitest'
import { joinLocales } from '../../../scripts/locales'
import '../../core/basics'
import { openSite } from '../../core/fixture'
import '../../core/forms'
import '../../core/functions/arrays'
import '../../core/functions/financial'
import '../../core/functions/language'
import '../../core/functions/numbers'
import '../../core/layout'
import '../../core/templates/base'
import '../../core/templates/notices'
import '../../core/time/microtime'
import '../../core/time/serverClock'
import '../../core/ui/overlays'
import '../../core/ui/widgets'
import type { EventMessage } from '../../core/protocol'
import type { CategoryRecord, ProductRecord } from '../../core/records'
import { emptyCart } from '../../core/state'
import { vimo } from '../../core/vimo'
import '../../plugins/vimoToggle'
import '../account/account'
import '../branchs/branchs'
import '../cart/cart'
import '../categories/categories'
import '../categories/changes'
import '../categories/ownPages'
import '../promos/promos'
import '../stats/stats'
import './products'
import './template'
import './menu'
import './modules/stock/stock'
import './overrides'
import './customize/form/fillChoices'

const uuid = (letter: string): string => `${letter.repeat(8)}-aaaa-4aaa-8aaa-aaaaaaaaaaaa`
/** Two branches, each with a menu of its own, and two categories. */
export const here: string = uuid('a')
export const elsewhere: string = uuid('b')
export const drinks: string = uuid('c')
export const soups: string = uuid('d')

const on = { enabled: '1' } as const
const always = { ...on, days: Array(7).fill('1') } as const

export const category = (id: string, more: Partial<CategoryRecord> = {}): CategoryRecord => ({
  id,
  name: id.slice(0, 1),
  enabled: '1',
  ...more,
})

/** A product of the drinks, by its number. */
export const product = (number: number, more: Partial<ProductRecord> = {}): ProductRecord => ({
  id: `e${String(number).padStart(7, '0')}-aaaa-4aaa-8aaa-aaaaaaaaaaaa`,
  clientid: here,
  divisionid: drinks,
  locales: { en_CA: { name: `Drink ${number}` } },
  price: { Carryout: '10.00' },
  enabled: { ...always, Carryout: always },
  ...more,
})

/** A request as the server gets it, with the way to answer. */
interface Asked {
  name: string
  datas: Record<string, never>
  answer: (reply: unknown, time?: number) => void
}
/** What has been asked since the last look. */
export const asked: Asked[] = []
export const names = (): string[] => asked.map(({ name }) => name)

export function openMenu(): void {
  asked.length = 0
  document.body.innerHTML = `
    <div class="paneCategoriesWrapper"><div id="Pane-Categories"></div></div>
    <div id="Pane-Content"><div class="defaultSpinArea"></div><div class="colwrapper"></div></div>
    <div id="loadingOverlay"><div class="messages"></div></div>`
  const pos = { stockunits: on, centralmenu: { override: { status: on } } }
  openSite({
    cfg: { site: { id: 'demo', productsPerBatch: 6, theme: 'x' }, cdn: { customerData: '/files' } },
    devOpts: {},
    spin: vi.fn(),
    scrollTo: vi.fn(),
    _emit: ({ module, action, datas, cback }: EventMessage) =>
      asked.push({
        name: `${module}/${action}`,
        datas: datas as Asked['datas'],
        answer: (reply, time) => typeof cback === 'function' && cback(reply as never, time),
      }),
    functions: { btnsCheck: vi.fn() },
    datas: {
      branchs: { [here]: { id: here, configs: { pos } }, [elsewhere]: { id: elsewhere, configs: { pos } } },
      options: { env: 'test', stocks: on, design: { effects: { productListFadeIn: { enabled: '0' } } } },
      cart: { ...emptyCart(), branch: here, mode: 'Carryout' },
      categories: { [here]: { [drinks]: category(drinks), [soups]: category(soups) } },
      divisions_index: {},
      erroredImages: [],
      tpls: {},
    },
  })
  vimo.system.phantom = { call: vi.fn(), sendCapture: vi.fn() } as never
  vimo.functions.language.loadLanguages(joinLocales().table)
}
