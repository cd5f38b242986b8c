import type { BranchRecord, CategoryRecord, ProductRecord, SiteOptions } from '../../core/records'
import { dueAt } from '../../core/rules/dueTime'
import { isOn, isTurnedOff } from '../../core/rules/flags'
import type { ZoneTime } from '../../core/time/timeZones'
import type { ModePrices, ProductChoice, ProductStatus, SpecialPrice, Stock } from './protocol'

type Mode = keyof ModePrices

/** The id of a product that is offered for a choice; an empty text where the record has a gap. */
export const choiceId = (choice: ProductChoice | null | undefined): string =>
  (typeof choice === 'object' ? choice?.id : choice) ?? ''

/** Whose price is asked for. */
export interface PriceQuestion {
  product: ProductRecord
  /** The branch that sells it, not the one whose menu that branch uses. */
  branch?: string | null
  mode?: string | null
  now: Date
  /** The regular price, even while a special runs. */
  noSpecial?: boolean
  /** The special price, or false when none runs. */
  specialOnly?: boolean
}

/** A price as records write it, with a point or a comma; 0 for what is none. */
export function amountOf(price: unknown): number {
  const amount = Number.parseFloat(String(price).replace(',', '.'))
  return Number.isFinite(amount) ? amount : 0
}

/** The unit price of a product: the branch's own comes before the menu's, a special before both. */
export function priceOf({ product, branch, mode, now, noSpecial, specialOnly }: PriceQuestion): number | false {
  const own = product.priceOverride?.[branch ?? '']
  if (!noSpecial || specialOnly) {
    const isRunning = ({ startDate, endDate }: SpecialPrice): boolean =>
      Date.parse(startDate) < now.getTime() && now.getTime() < Date.parse(endDate)
    const special = [own?.special, product.price?.special].flatMap((list) => Object.values(list ?? {})).find(isRunning)
    if (special) return amountOf(special.unitPrice)
    if (specialOnly) return false
  }
  const name = mode as Mode
  if (isOn(own?.webprice?.[`free_${name}`])) return 0
  const ownPrice = [own?.webprice?.[name], own?.price?.[name]].map(amountOf).find((price) => price > 0)
  if (ownPrice !== undefined) return ownPrice
  if (isOn(product.webprice?.[`free_${name}`])) return 0
  const webPrice = amountOf(product.webprice?.[name])
  return webPrice > 0 ? webPrice : amountOf(product.price?.[name])
}

/** An order that a product is asked to be part of. */
export interface ProductQuestion {
  product: ProductRecord
  branch: BranchRecord
  mode?: string | null
  duetime?: string | number | null
  /** In the time zone of the branch. */
  clock: ZoneTime
  options: SiteOptions
}

/** What keeps a product from being ordered, by the field that says so; nothing when it can be. */
export function refusalOf(question: ProductQuestion): string | undefined {
  const { product, branch, clock, duetime, options } = question
  const mode = (question.mode || 'Delivery') as Mode
  const { weekday } = dueAt(clock, duetime)
  const general = options.centralmenu
  const local = branch.configs?.pos?.centralmenu?.override
  const own = product.statusOverride?.[branch.id]?.enabled
  const countsOwn = [general?.enabled, general?.override?.status?.enabled, local?.status?.enabled].every(isOn)
  if (countsOwn && product.statusOverride?.[branch.id]) {
    // What the branch doesn't say, it leaves to the menu.
    const field = fieldThat(isTurnedOff, own, mode, weekday)
    if (field) return `override.${field}==0`
    if (isOn(general?.override?.masterDisabled?.enabled) && isOn(local?.masterDisabled?.enabled)) return undefined
  }
  const field = fieldThat((value) => !isOn(value), product.enabled, mode, weekday)
  return field && `p.${field}!=1`
}

/** Where an order finds a product on the menu. */
export interface PlaceQuestion {
  product: ProductRecord
  /** The branch whose menu the order is chosen from. */
  menu?: string | null
  /** The category of the product, as far as it is known. */
  category?: CategoryRecord
  /** The category's own rule, asked for the order. */
  isServed: (category: CategoryRecord) => boolean
}

/**
 * The menu of the order doesn't have the product, or its category isn't served then: it can only be had inside another one. A
 * category that no menu shows holds what is offered in other places.
 */
export function isOffMenu({ product, menu, category, isServed }: PlaceQuestion): boolean {
  if (product.clientid && menu && String(product.clientid) !== String(menu)) return true
  return isOn(category?.enabled) && !isServed(category!)
}

/** Whether a product can be ordered by itself, by the last answers of the rules. */
export const canOrder = (product: ProductRecord | undefined): boolean => !!product?.isAvailable && !product.isOffMenu

/** The first field of a status, for a mode and a weekday, whose value passes the test. */
function fieldThat(
  test: (value: unknown) => boolean,
  status: ProductRecord['enabled'],
  mode: Mode,
  weekday: number,
): string | undefined {
  const fields: [string, unknown][] = [
    ['enabled.enabled', status?.enabled],
    ['enabled.days', onWeekday(status, weekday)],
    [`enabled.${mode}.enabled`, status?.[mode]?.enabled],
    [`enabled.${mode}.days`, onWeekday(status?.[mode], weekday)],
  ]
  return fields.find(([, value]) => test(value))?.[0]
}

/** Weekday lists run from Sunday, or from Monday behind an empty text. */
function onWeekday(status: ProductStatus | undefined, weekday: number): unknown {
  const days = status?.days
  return days?.[0] === '' && weekday === 0 ? days[7] : days?.[weekday]
}

/** Nothing is left of a product whose units are counted. One without a count isn't limited. */
export function isOutOfStock(stock: Stock | null | undefined): boolean {
  const isCounted = ['notify', 'notice', 'disable'].includes(stock?.action ?? '')
  const units: unknown = stock?.units
  return isCounted && units !== undefined && units !== null && Number(units) < 1
}

/** What there is to choose about a product. */
export interface CustomizeFlags {
  inclusions: boolean
  extras: boolean
  /** It can be ordered in halves. */
  hnh: boolean
  /** It is put together step by step. */
  builder: boolean
  /** The customer chooses as many extras as products. */
  partyCombo: 0 | 1
  /** It can't be ordered without choosing. */
  mustCustomize: boolean
}

/** What there is to choose about a product; false for one that is ordered as it is. */
export function customizeFlags(product: ProductRecord): CustomizeFlags | false {
  const { extras, inclusions, halfnhalf, builder } = product
  const filled = <Group extends { items?: unknown[] } | null>(part?: {
    enabled?: unknown
    groups?: Group[]
  }): Group[] => (isOn(part?.enabled) ? (part?.groups ?? []).filter((group) => group?.items?.length) : [])
  const extrasGroups = filled(extras)
  const hasInclusions = filled(inclusions).length > 0
  const partyCombo = isOn(extras?.partyCombo?.enabled)
  const flags = {
    inclusions: hasInclusions,
    extras: extrasGroups.length > 0,
    hnh: isOn(halfnhalf?.enabled) && !!halfnhalf?.items?.length,
    builder: isOn(builder?.enabled),
    mustCustomize:
      isOn(product.mustCustomize) ||
      partyCombo ||
      hasInclusions ||
      extrasGroups.some(({ type }) => type === 'mandatory'),
  }
  return Object.values(flags).includes(true) && { ...flags, partyCombo: partyCombo ? 1 : 0 }
}
