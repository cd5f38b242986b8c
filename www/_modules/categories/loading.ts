import { cacheSwitches, hasCatalogue, readCatalogue } from '../../core/catalogue'
import { $ } from '../../core/dom'
import { afterContent } from '../../core/firstScreen'
import { join } from '../../core/late'
import { getWindowSize } from '../../core/layout'
import { mend } from '../../core/mend'
import { byId } from '../../core/merge'
import { withNames } from '../../core/names'
import { lookAgain } from '../../core/page/screen'
import type { CategoryRecord } from '../../core/records'
import { request } from '../../core/request'
import { isTurnedOff } from '../../core/rules/flags'
import { isFilled } from '../../core/state'
import { render as fill, template } from '../../core/templates'
import { toggle } from '../../core/ui/visible'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { orderNow } from '../products/list'
import { open } from '../system/screens'
import './paneTemplate'
import type { CategoryList } from './protocol'
import { categoriesOf, currentMenu, formatCategories, offeredNow } from './view'

/** A menu that hasn't come after so many milliseconds may be asked for again. */
const patience = 20_000

/** The menus that were asked for and haven't come, oldest first. */
const awaited = new Set<string>()
/** The products with a step-by-step builder that each menu lists. */
const builders = new Map<string, string[]>()

/** Makes sure that the categories of the chosen branch are there or on their way, and shows them. */
export function load(): void {
  const { branchs, cart, categories } = vimo.datas
  if (!cart.branch || !cart.mode || !vimo.modules.account.canSeeMenu()) return
  if (!branchs[cart.branch]) {
    // The merchant has closed it since it was chosen.
    if (isFilled(branchs)) return vimo.modules.branchs.clearSelected()
    return void until(() => isFilled(vimo.datas.branchs), { every: 20, limit: patience }, load)
  }
  vimo.log('categories load')
  const menu = currentMenu()
  vimo.log(`categories load got b=${menu}`)
  const isHere = isFilled(categoriesOf(menu))
  if (!isHere && categories[menu] !== 'loading') vimo.modules.categories.get(menu)
  if (!branchs[menu]) return vimo.modules.branchs.clearSelected()
  listBuilders(menu)
  const hasList = $('#Pane-Categories .nav-list').length > 0
  if (!hasList) fillPane(menu)
  // What the last menu offered can't be ordered here.
  else if (!isHere) vimo.spin('.categoriesList')
  if (isHere && (!hasList || !isCurrent())) show()
  if (vimo.cfg.mobile || ['xs', 'sm'].includes(getWindowSize())) $('body').attr('data-categories-toggle', 'visible')
}

/** What the navigation offers, and for which order: pages of the merchant's own have products beside it. */
const menuNow = (): string => `${offeredNow()} ${orderNow()}`
/** What it was drawn for. */
let shown: string | undefined
export const isCurrent = (): boolean => shown === menuNow()
/** Has it drawn anew with the next page of the menu. */
export const outdate = (): void => void (shown = undefined)

export function show(): void {
  afterContent(() => {
    shown = menuNow()
    categories.display?.()
  })
}

/** The frame of the navigation, with a spinner until the categories are there. */
function fillPane(menu: string): void {
  const { name, address } = vimo.datas.branchs[menu]!
  const phone = vimo.cfg.mobile && address?.phone
  const view = {
    branchname: name,
    branchaddress: [address?.stnumber, address?.street].filter(Boolean).join(', '),
    branchphone: phone ? phone.replace(/\D/g, '') : false,
    collapsable: !isTurnedOff(vimo.datas.options.design?.navigation?.mobile?.collapse?.enabled),
  }
  const pane = $('#Pane-Categories')
  vimo.layout.outContent(
    pane,
    fill('categories', () => template.categories.layout(), view),
  )
  if (!template._themes[vimo.cfg.site.theme]?.extras.contentWrap) toggle(pane, true)
  vimo.spin(pane.find('.nav-list'))
}

/** Fetches the categories of a menu branch. Those that are there stay until the new ones come. */
export function get(menu: string): void {
  const { cart, categories } = vimo.datas
  if (!isFilled(categoriesOf(menu))) categories[menu] = 'loading'
  awaited.add(menu)
  const take = (datas?: CategoryList): void => {
    // An answer may come twice.
    if (awaited.has(menu)) vimo.modules.categories.render({ datas }, menu)
  }
  const switches = cacheSwitches('categories')
  const ask = (): void => request('categories/get', { branch: menu, mode: cart.mode, ...switches }, take)
  if (isFilled(switches) || !hasCatalogue('categories')) ask()
  else void readCatalogue<CategoryList>('categories', menu).then((file) => (file?.items?.length ? take(file) : ask()))
  setTimeout(() => categories[menu] === 'loading' && store(menu, []), patience)
}

/** Takes the categories that the server or a catalogue file gives. An answer names no menu: it is the one asked for. */
export function render({ datas }: { datas?: CategoryList }, menu: string = [...awaited][0] ?? currentMenu()): void {
  const isWhole = awaited.delete(menu)
  if (datas?.builder) builders.set(menu, datas.builder)
  store(menu, Object.values(datas?.items ?? {}), isWhole)
}

function store(menu: string, records: CategoryRecord[], isWhole = false): void {
  const { datas } = vimo
  const former = categoriesOf(menu)
  // A menu without categories counts as not loaded: the next visit asks again.
  const stored = (datas.categories[menu] = isWhole && records.length ? {} : { ...former })
  for (const record of Object.values(byId(records)))
    stored[record.id] = Object.assign(withNames(mend(record)), { hasslaves: false })
  vimo.modules.promos._datas.categories = datas.categories
  if (menu !== currentMenu()) return
  listBuilders(menu)
  if (isFilled(former)) categories._compare(former)
  else show()
  // What was ordered can only be had while its category can.
  afterContent(() => vimo.modules.cart.reprice())
  lookAgain()
}

function listBuilders(menu: string): void {
  const { datas } = vimo
  datas.productBuilder ??= {}
  datas.productBuilder.sidebarItems = builders.get(menu) ?? []
}

/** The page of a category that has others under it. */
export function subcategory(id: string): void {
  open(categories, 'page', id)
}

const members = { load, get, render, subcategory, _formatCatsArray: formatCategories }
const categories: typeof vimo.modules.categories = join(vimo.modules.categories, members)

type Members = typeof members
declare module '../../core/vimo' {
  interface CategoriesModules extends Members {}
}
