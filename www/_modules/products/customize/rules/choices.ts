import type { CartItem, ProductRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { toCents, toNumber } from '../../../../core/rules/money'
import type { CartBuilderStep, CartInclusion, CartPart, Side } from '../../../cart/protocol'
import { groupsOf, listOf } from '../../../cart/rules/chosenParts'

// What a customer has chosen for a product, as a form holds it, turned into the parts of a cart item.

/** Groups as a list, which has gaps where the form has no fields, or in a record as the form's names put them. */
export type Groups<Group> = (Group | undefined)[] | { groups?: (Group | undefined)[] }

/** An extra on offer. */
export interface ExtraRow {
  id?: string
  /** "true" when it is chosen. */
  selected?: string
  qty?: string | number
  side?: Side | false
  half?: string | false
  inclusions?: Groups<InclusionChoice | string>
}
export type ExtraRows = (ExtraRow | undefined)[] | { items?: (ExtraRow | undefined)[] }

/** What is chosen in one inclusion group, with what is chosen inside it. */
export interface InclusionChoice {
  /** The id of the product. */
  selected?: string
  id?: string
  qty?: string | number
  extras?: Groups<ExtraRows> | false
  inclusions?: Groups<InclusionChoice> | false
}

/** Everything that is chosen for a product. */
export interface Choices {
  extras?: Groups<ExtraRows> | false
  inclusions?: Groups<InclusionChoice> | false
  halfnhalf?: { id: string; extras?: Groups<ExtraRows> | false } | false
}

/** The fields of a customization form, below "product". */
export interface ProductForm {
  qty?: string
  extras?: Groups<ExtraRows>
  inclusions?: Groups<InclusionChoice>
  halfnhalf?: { customize?: string; selected?: string }
}

/** The fields of a builder's form. */
export interface BuilderForm {
  steps?: ({ groups?: (BuilderRows | undefined)[] } | undefined)[]
}
export interface BuilderRows {
  items?: (ExtraRow | undefined)[]
  /** The product that is chosen in a dropdown. */
  selected?: string
}

export interface PartOptions {
  half?: string | false
  side?: Side | false
}
/** Makes the part of a product; nothing while the product isn't there. */
export type MakePart = (id: string, qty?: string | number, options?: PartOptions) => CartPart | undefined

export function groupsIn<Group>(source: Groups<Group> | false | undefined): (Group | undefined)[] {
  if (!source) return []
  return Array.from(Array.isArray(source) ? source : (source.groups ?? []))
}

/** The product that a dropdown holds; nothing while it says "choose". */
export function productIn(choice: InclusionChoice | string | undefined): string | undefined {
  const ids = typeof choice === 'object' ? [choice.selected, choice.id] : [choice]
  return ids.find((id) => id && id !== 'choose_option' && id !== '-1')
}

/** The chosen extras, group by group; false when none are on offer. */
export function extrasOf(source: Groups<ExtraRows> | false | undefined, make: MakePart): CartPart[][] | false {
  const groups = groupsIn(source)
  return groups.length > 0 && groups.map((rows) => chosenIn(Array.isArray(rows) ? rows : rows?.items, make))
}

function chosenIn(rows: (ExtraRow | undefined)[] | undefined, make: MakePart): CartPart[] {
  return listOf(rows).flatMap((row) => {
    if (row?.selected !== 'true') return []
    const part = make(row.id ?? '', row.qty, { half: row.half || false, side: row.side || false })
    if (part && row.inclusions) part.inclusions = insideOf(row.inclusions, make)
    return part ?? []
  })
}

function insideOf(source: Groups<InclusionChoice | string>, make: MakePart, qty?: string | number): CartPart[] {
  return groupsIn(source).flatMap((choice) => {
    const id = productIn(choice)
    return (id && make(id, qty)) || []
  })
}

/** The chosen inclusions, one for each group; false when there are no groups. */
export function inclusionsOf(
  source: Groups<InclusionChoice> | false | undefined,
  make: MakePart,
): (CartInclusion | false)[] | false {
  const groups = groupsIn(source)
  return groups.length > 0 && groups.map((choice) => inclusionOf(choice ?? {}, make))
}

function inclusionOf({ inclusions, ...choice }: InclusionChoice, make: MakePart): CartInclusion | false {
  const selected = productIn(choice)
  const part = selected && make(selected, choice.qty)
  if (!part) return false
  const inside = inclusions ? { inclusions: inclusionsOf(inclusions, make) } : { inclusions: false as const }
  const { extras } = choice
  return extras ? { ...choice, selected, extras: extrasOf(extras, make), ...inside } : { ...part, ...inside }
}

/** What a customization form holds. */
export function choicesIn({ extras, inclusions, halfnhalf }: ProductForm): Choices {
  const id = isOn(halfnhalf?.customize) && productIn(halfnhalf?.selected)
  return { extras, inclusions, halfnhalf: !!id && { id } }
}

/** Notes on an item whether something was chosen for it, and drops lists of extras in which nothing was. */
export function complete(item: CartItem): CartItem {
  const hasParts = (extras: CartItem['extras']): boolean => groupsOf(extras).some(({ length }) => length)
  const { halfnhalf } = item
  if (!hasParts(item.extras)) item.extras = false
  if (halfnhalf && !hasParts(halfnhalf.extras)) halfnhalf.extras = false
  item.customized = !!item.extras || !!item.inclusions || (!!halfnhalf && !!halfnhalf.extras)
  return item
}

/** The chosen products of a builder, step by step, and what they cost together. */
export function builtFrom(
  { steps }: BuilderForm,
  rules: ProductRecord['builder'],
  qty: string | number | undefined,
  make: MakePart,
): { steps: CartBuilderStep[]; price: number } {
  let price = 0
  const built = Array.from(steps ?? [], (step, stepCount) => {
    const groups = Array.from(step?.groups ?? [], (form, groupCount) => {
      const { items: rows, selected, ...group } = form ?? {}
      const chosen = listOf(rows).filter((row) => row?.selected === 'true')
      // A dropdown has no rows: what it holds is the one choice of its group.
      const id = productIn(selected)
      if (id) chosen.push({ id })
      const isFree = isOn(rules?.steps?.[stepCount]?.groups?.[groupCount]?.forcePriceZero)
      const items = chosen.flatMap((row) => {
        const part = make(row?.id ?? '', qty)
        if (!part) return []
        if (row?.inclusions) part.inclusions = insideOf(row.inclusions, make, qty)
        if (isFree) Object.assign(part, { unitprice: 0, price: 0 })
        price += toNumber(part.unitprice)
        return part
      })
      return { ...group, groupCount, items }
    })
    return { ...step, stepCount, groups }
  })
  return { steps: built, price: toCents(price) }
}
