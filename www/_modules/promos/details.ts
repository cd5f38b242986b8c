import type { CategoryRecord } from '../../core/records'
import { toFixed } from '../../core/rules/money'
import { vimo } from '../../core/vimo'
import { categoriesOf, currentMenu } from '../categories/view'
import type { PromoCategory, PromoRecord, PromoRules } from './protocol'
import { decimal, isChosen } from './rules/items'

// What a promotion is about, in the words of its page.

export type Availability = { always: true } | { custom: { days: number[]; from: string; to: string }[] }

/** A category that a promotion covers, with its sub-categories and products if it doesn't cover all of them. */
export interface PromoCategoryNode {
  /** The branch whose menu it is. */
  branchMaster: string
  id: string
  defaultname?: string
  /** Its own id at the top of the menu. */
  parent: string
  products: string[]
  slaves: PromoCategoryNode[]
}

export interface PromoOptionLine {
  /** Whose subtotal the value is: that of the cart, or of each customer. */
  of?: string
  /** Key of its text below `promos.info.options`. */
  locale: string
  /** An amount of money that belongs to the text. */
  value?: string
  /** What the customer saves, as he reads it. */
  benefit?: string
  /** Keys of sizes. */
  list?: string[]
  table?: { head: string[]; rows: { cells: string[] }[] }
}

const keysOf = <Entry>(entries: Record<string, Entry> | undefined, test: (entry: Entry) => boolean): string[] =>
  Object.entries(entries ?? {}).flatMap(([key, entry]) => (test(entry) ? [key] : []))

type Menu = Record<string, CategoryRecord>
type Entry = Pick<PromoCategoryNode, 'id' | 'parent' | 'products'>

/** The categories that a promotion names, each master before those under it. */
function entriesOf({ categories = {} }: PromoRules, menu: Menu): Entry[] {
  const entries: Entry[] = []
  const add = (id: string, products: string[] = []): void =>
    void entries.push({ id, parent: menu[id]!.parent || id, products })
  const visit = (id: string, value: PromoCategory | undefined): void => {
    if (!menu[id] || !isChosen(value)) return
    const slaves = Object.entries(value!.slaves ?? {})
    const products = keysOf(value!.products, isChosen)
    add(id, products)
    if (slaves.length) for (const [slave, inner] of slaves) visit(slave, inner)
    else if (!products.length)
      for (const one of Object.values(menu)) if (one.parent === id && one.id !== id) add(one.id)
  }
  for (const [id, value] of Object.entries(categories)) visit(id, value)
  return entries
}

/** Puts each category under its master. One whose master isn't named stands alone, or beside its like. */
function treeOf(entries: Entry[], menu: Menu, branchMaster: string): PromoCategoryNode[] {
  const nodes = new Map<string, PromoCategoryNode>()
  for (const entry of entries) {
    const { id, parent } = entry
    const node = { branchMaster, ...entry, defaultname: menu[id]!.name, slaves: [] }
    const master = nodes.get(parent)
    if (id === parent) nodes.set(id, { ...node, slaves: master?.slaves ?? [] })
    else if (!master) nodes.set(parent, { ...node, slaves: [node] })
    else master.slaves = [...master.slaves.filter((slave) => slave.id !== id), node]
  }
  return [...nodes.values()]
}

const price = (amount: unknown): string => vimo.functions.financial.parseSymbol(Number(amount) || 0)
const percentage = (amount: unknown): string => `${Math.min(decimal(amount) || 0, 100)}%`

const tableTitle = 'qtyTbl.title'
const heading = (name: string): string => `promos.info.options.qtyTbl.headings.${name}`

/** What the promotion gives, by the number of units. */
function benefitOf({ options = {}, type }: PromoRules): PromoOptionLine[] {
  const { applyMethod, qty, value, values } = options
  const isAmount = options.type === 'amnt'
  const show = isAmount ? price : percentage
  const table = (head: string[], rows: string[][]): PromoOptionLine[] => [
    { locale: tableTitle, table: { head: head.map(heading), rows: rows.map((cells) => ({ cells })) } },
  ]
  if (values) {
    // Such an amount is what each of these units costs, unless it is taken off.
    const last = isAmount && applyMethod !== 'sub' ? 'price' : 'discount'
    const rows = values.map((tier) => [String(tier.qty), String(tier.pqty), show(tier.value)])
    return table(['buy', 'affected', last], rows)
  }
  if (value !== undefined && type === 'xfory') return table(['buyQty', 'price'], [[String(qty), price(value)]])
  if (value !== undefined && type === 'discount') return [{ locale: 'discount', benefit: show(value) }]
  return type === 'freeDeliv' ? [{ locale: 'freeDeliv' }] : []
}

export const formatForDisplay = {
  availability({ data }: PromoRecord): Availability {
    const { mode, values = [] } = data.availability ?? {}
    if (mode !== 'custom' || !values.length) return { always: true }
    const custom = values.map(({ date_from: from = '', date_to: to = '', days = [] }) => ({
      days: days.flatMap(({ day, enabled }) => (enabled === 'true' ? day : [])),
      from,
      to,
    }))
    return { custom }
  },

  /** The categories of the cart's menu that a promotion covers. Products that it names are fetched. */
  categories({ data }: PromoRecord): PromoCategoryNode[] | undefined {
    const { products } = vimo.modules
    try {
      const branchMaster = currentMenu()
      const menu = categoriesOf(branchMaster)
      const entries = entriesOf(data, menu)
      const missing = entries.flatMap((entry) => entry.products).filter((id) => !vimo.datas.products[id])
      products.single.load(missing)
      return treeOf(entries, menu, branchMaster)
    } catch (error) {
      vimo.log('E', error)
      return undefined
    }
  },

  /** The ordering modes in which a promotion applies; a shop has none to tell apart. */
  modes: ({ data }: PromoRecord): string[] => (vimo.cfg.site.mode === 'restaurant' ? keysOf(data.modes, isChosen) : []),

  /** What a promotion asks for and what it gives, line by line. */
  options({ data }: PromoRecord): PromoOptionLine[] {
    const { options, restrictions: rules = {} } = data
    const { min_amount: minimum, specificSizes, promo_code: code } = rules
    const lines: PromoOptionLine[] = []
    const add = (isTrue: unknown, locale: string, more?: Partial<PromoOptionLine>): void => {
      if (isTrue) lines.push({ locale, ...more })
    }
    const isEnabled = ({ enabled }: { enabled?: string }): boolean => enabled === 'true'
    add(isChosen({ enabled: options?.discountDeliveryFees }), 'discountDeliveryFees')
    add(minimum?.applyOn && minimum.applyOn !== 'disabled', `minimum.${minimum?.applyOn}`, {
      value: toFixed(minimum?.value ?? 0, 2),
      of: minimum?.applyOn,
    })
    add(rules.mustPromo === 'true', 'mustPromo')
    if (rules.firstorderonly === 'true') add(true, 'first')
    else add(rules.onetimeperaccount === 'true', 'once')
    add(rules.samecategoryonly === 'true', 'samecategoryonly')
    add(rules.samesizeonly === 'true', 'samesizeonly')
    add(specificSizes?.enabled === 'true', 'specificSize', { list: keysOf(specificSizes?.size, isEnabled) })
    const codes = code?.enabled === 'true' ? (code.codes ?? []).filter(isEnabled).length : 0
    add(codes, `code_promo.${codes > 1 ? 'multiple' : 'single'}`)
    add(rules.countrequired === 'true', 'countrequired')
    add(true, 'singlePromo.forItem')
    return [...lines, ...benefitOf(data)]
  },
}
