import type { CartCustomer, CartItem, ProductRecord, SiteOptions } from '../../../core/records'
import { type Amount, toCents, toFixed, toNumber } from '../../../core/rules/money'
import { canOrder } from '../../products/fcts'
import type { CartInclusion, CartPart, PartGroups, SecondHalf } from '../protocol'
import { builderOf, entriesOf, groupsOf, listOf, selectedIn } from './chosenParts'
import { counted } from './counted'
import { unitPriceOf } from './partPrice'
import type { Pricing } from './pricing'
import { canShrink, isCombo } from './shortage'
import { canHavePart, stockLimit, unitsOf } from './stock'

type Records = Pick<Pricing, 'cart' | 'branch' | 'options' | 'product' | 'price'>
/** Tells whether a product can be had, and notes on its customer when it can't. */
type See = (id: string | undefined, isLine?: boolean) => boolean

/** One chosen extra as the templates of the cart take it. */
export interface PartView extends Omit<CartPart, 'inclusions'> {
  /** Which part of the item it covers; none of them where the product has no halves. */
  left: boolean
  full: boolean
  right: boolean
  isAvailable: boolean
  inclusions: { id: string; name?: string; isAvailable: boolean }[]
}
/** The parts of one group. Its number counts from 0. */
export interface GroupView<Part = PartView> {
  grow: number
  items: Part[]
  /** Path of the text that names it. */
  label?: string
}
export interface InclusionView extends Omit<CartInclusion, 'id' | 'extras' | 'inclusions'> {
  /** The product that was chosen. */
  id: string
  isAvailable: boolean
  /** Its place among the inclusions of the item. */
  item_row: number
  extras: GroupView[]
  inclusions: { grow: number; label: string; selected: CartInclusion & { isAvailable: boolean } }[]
}
export interface BuilderView {
  steps: {
    stepCount: number
    groups: { groupCount: number; items: (CartPart & Pick<PartView, 'inclusions' | 'isAvailable'>)[] }[]
  }[]
}

/** One line of the cart as its templates take it. */
export interface ItemView extends Omit<CartItem, 'builder' | 'extras' | 'halfnhalf' | 'inclusions'> {
  isAvailable: boolean
  /** Its product hasn't come yet. */
  isAwaited?: boolean
  /** The most that can be ordered; missing where stock isn't counted. */
  max?: number
  partyComboEnabled?: true
  unitprice: string
  price: string
  builder: BuilderView | false
  extras: { groups: GroupView[] } | false
  halfnhalf:
    | (Omit<SecondHalf, 'extras'> & { isAvailable: boolean; extras?: { groups: GroupView<CartPart>[] } | false })
    | false
  /** Their groups count from 1. */
  inclusions: { groups: { grow: number; selected: InclusionView }[] } | false
}
export interface CustomerView extends Omit<CartCustomer, 'items'> {
  items: ItemView[]
  hasUnavailableItem: boolean
  /** All customers, to copy or move something to. */
  custList: { ccrow: number; nb: number; disabled: boolean; cname?: string | false }[]
  /** What he pays of the delivery. */
  custDelFees?: number
  total: number
}

const isAwaited = (product: ProductRecord | undefined): boolean => !product || !!product.isAwaited

const labelOf = (product: string, kind: 'extras' | 'inclusions', group: number): string =>
  `vimo.datas.products.${product}.${kind}.groups.${group}.label`

/** What is chosen of a product, wherever the record says so. */
const chosen = ({ id, selected }: CartInclusion): string => (selected && selected !== 'true' ? selected : id) ?? ''

/** Copies of the customers with everything that the cart's templates show, worked out and written as it is shown. */
export function displayCopy(customers: CartCustomer[], records: Records): CustomerView[] {
  const choices = customers.map(({ name }, ccrow) => ({ ccrow, nb: ccrow + 1, disabled: false, cname: name }))
  return customers.map((customer, crow) => {
    let hasUnavailableItem = false
    const see: See = (id, isLine = false) => {
      const product = records.product(id)
      // Without a branch, or before the product's record has come, nobody can say that it isn't available.
      if (!records.cart.branch || isAwaited(product)) return true
      const isAvailable = isLine ? canOrder(product) : canHavePart(records, product)
      hasUnavailableItem ||= !isAvailable
      return isAvailable
    }
    // The rows that the lines themselves name may be those of the last calculation: others have come or gone since.
    const items = (customer.items ?? [])
      .filter(Boolean)
      .map((item, irow) => ({ ...itemView(item, records, see), crow, irow }))
    return {
      ...structuredClone({ ...customer, items: [] }),
      crow,
      items,
      hasUnavailableItem,
      custList: choices.map((choice) => ({ ...choice, disabled: choice.ccrow === crow })),
      total: toNumber(customer.total),
    }
  })
}

/**
 * Has those who have chosen something pay the fee of a delivery, to the cent. The records count everybody and round each part
 * alike, so that their totals may miss what is charged.
 */
export function shareFee(customers: CustomerView[], fee: unknown, options: SiteOptions): void {
  const recorded = toCents(toNumber(fee) / customers.length)
  const payers = customers.filter(({ items }) => items.length > 0)
  let paid = 0
  for (const [place, payer] of payers.entries()) {
    const paidByNow = counted(toCents((toNumber(fee) * (place + 1)) / payers.length), options)
    payer.custDelFees = toCents(paidByNow - paid)
    payer.total = toCents(payer.total - recorded + payer.custDelFees)
    paid = paidByNow
  }
}

function itemView(source: CartItem, records: Records, see: See): ItemView {
  const item = structuredClone(source)
  const product = records.product(item.id)
  const { halfnhalf } = item
  const view: ItemView = {
    ...item,
    // Without one, a template would show the name of whoever has ordered it.
    name: item.name ?? product?.defaultname ?? '',
    isAvailable: see(item.id, true),
    ...(isAwaited(product) && { isAwaited: true }),
    ...(isCombo(product) && { partyComboEnabled: true }),
    builder: builderView(item, records, see),
    extras: extrasView(item.extras, (part) => partView(part, records, see)),
    halfnhalf: halfnhalf ? halfView(halfnhalf, see) : false,
    inclusions: inclusionsView(item, records, see),
    unitprice: toFixed(item.unitprice ?? 0, 2),
    price: toFixed(item.price ?? 0, 2),
  }
  if (view.halfnhalf || view.itemSummary) view.customized = true
  limitQuantity(view, records)
  // What can't be sent mustn't stay in the order either.
  if (view.max !== undefined && toNumber(source.qty) > view.max) source.qty = view.qty
  return view
}

/** Lowers the quantity of a line to what there is of its product, where that is counted. */
export function limitQuantity(item: Pick<ItemView, 'id' | 'qty' | 'max'>, records: Records): void {
  const product = records.product(item.id)
  const max = stockLimit(records, product)
  if (max === undefined) return
  item.max = max
  if (unitsOf(item.qty) > max && canShrink(product, max)) item.qty = max
}

function extrasView<Part>(
  extras: PartGroups | false | undefined,
  view: (part: CartPart) => Part,
): { groups: GroupView<Part>[] } | false {
  const groups = groupsOf(extras).map((parts, grow) => ({ grow, items: parts.map(view) }))
  return groups.length > 0 && { groups }
}

function partView(part: CartPart, records: Records, see: See, price: Amount = toFixed(part.price ?? 0, 2)): PartView {
  const { side, qty } = part
  return {
    ...part,
    price,
    multiple: toNumber(qty) > 1,
    left: side === 'first',
    full: side === 'both',
    right: side === 'second',
    isAvailable: see(part.id),
    inclusions: insideView(part, records, see),
  }
}

function insideView({ inclusions }: CartPart, records: Records, see: See): PartView['inclusions'] {
  return entriesOf(inclusions).map((entry) => {
    const part = typeof entry === 'string' ? { id: entry, name: records.product(entry)?.defaultname } : entry
    return { ...part, isAvailable: see(part.id) }
  })
}

function halfView(half: SecondHalf, see: See): ItemView['halfnhalf'] {
  const isAvailable = see(half.id)
  if (!half.customized) return false
  const extras = extrasView(half.extras, (part) => ({ ...part, price: toFixed(part.price ?? 0, 2) }))
  return { ...half, isAvailable, unitprice: toFixed(half.unitprice ?? 0, 2), extras }
}

function builderView(item: CartItem, records: Records, see: See): BuilderView | false {
  const steps = builderOf(item)
  const view = steps.map((step, stepCount) => ({
    ...step,
    stepCount,
    groups: listOf(step?.groups).map((group, groupCount) => {
      const items = listOf(group?.items).filter(Boolean)
      const own = selectedIn(group)
      // Older carts name the choice of a dropdown beside the group's products only.
      if (own && !items.some(({ id }) => id === own)) items.push(choiceOf(own, records))
      const views = items.map((part) => ({
        ...part,
        isAvailable: see(part.id),
        inclusions: insideView(part, records, see),
      }))
      return { ...group, groupCount, items: views }
    }),
  }))
  return view.length > 0 && { steps: view }
}

function choiceOf(id: string, { product, price }: Records): CartPart {
  return { id, name: product(id)?.defaultname, unitprice: toNumber(price(id)) }
}

function inclusionsView(item: CartItem, records: Records, see: See): ItemView['inclusions'] {
  const groups = listOf(item.inclusions).flatMap((inclusion, row) =>
    inclusion ? { grow: row + 1, selected: inclusionView(inclusion, row, records, see) } : [],
  )
  return groups.length > 0 && { groups }
}

function inclusionView(inclusion: CartInclusion, item_row: number, records: Records, see: See): InclusionView {
  const id = chosen(inclusion)
  const priceOf = (part: CartPart): number =>
    part.side === 'both' ? toCents(part.price) : unitsOf(part.qty) * unitPriceOf(records, part)
  return {
    ...inclusion,
    id,
    isAvailable: see(id),
    item_row,
    extras: groupsOf(inclusion.extras).map((parts, grow) => ({
      grow,
      items: parts.map((part) => partView(part, records, see, priceOf(part))),
      label: labelOf(id, 'extras', grow),
    })),
    inclusions: listOf(inclusion.inclusions).flatMap((nested, grow) => {
      if (!nested) return []
      const inner = chosen(nested)
      const selected = { ...nested, id: inner, isAvailable: see(inner) }
      return { grow, selected, label: labelOf(id, 'inclusions', grow) }
    }),
  }
}
