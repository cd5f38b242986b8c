import type { ProductRecord } from '../../../../core/records'
import { type Flag, isOn } from '../../../../core/rules/flags'
import { listOf } from '../../../cart/rules/chosenParts'
import { unitsOf } from '../../../cart/rules/stock'
import { choiceId } from '../../fcts'
import type { Extras, ExtrasGroup, FavoriteRecord, ProductChoice } from '../../protocol'
import { takes } from '../rules/builder'
import {
  type BuilderForm,
  type BuilderRows,
  type ExtraRows,
  extrasOf,
  type Groups,
  groupsIn,
  type InclusionChoice,
  inclusionsOf,
  type MakePart,
  type ProductForm,
  productIn,
} from '../rules/choices'
import {
  choicesOf,
  type FavoriteChoices,
  type SavedBuilder,
  type SavedExtra,
  type SavedInclusion,
} from '../rules/favorites'
import { judgeCombo } from '../rules/limits'

/** What a favourite keeps of a product: what was chosen, and the same in words. */
export interface Customization extends FavoriteChoices {
  /** Markup. */
  name: string
  alias?: string
  _halfnhalf: false
  /** There was something to choose. */
  custom: boolean
  /** Markup: what was chosen in words. */
  extras: string | false
  halfnhalf: string | false
  inclusions: string | false
}

type Chosen = Pick<Customization, 'qty' | '_extras' | '_inclusions' | '_halfnhalf' | 'secondHalf' | 'custom'>

/** What is chosen in the form of a product. */
export function customizationIn({ qty, extras, inclusions, halfnhalf }: ProductForm): Chosen {
  const groups = groupsIn(extras)
  const included = groupsIn(inclusions)
  const isHalved = isOn(halfnhalf?.customize)
  return {
    qty: unitsOf(qty),
    _extras:
      groups.length > 0 && groups.flatMap((rows, group) => chosenIn(rows).flatMap((row) => entriesOf(row, group))),
    _inclusions: included.length > 0 && included.map((choice) => savedInclusion(choice ?? {})),
    _halfnhalf: false,
    secondHalf: (isHalved && productIn(halfnhalf?.selected)) || false,
    custom: groups.length > 0 || included.length > 0 || isHalved,
  }
}

type Row = NonNullable<Exclude<ExtraRows, { items?: unknown }>[number]>
function chosenIn(rows: ExtraRows | undefined): Row[] {
  const list = Array.isArray(rows) ? rows : rows?.items
  return listOf(list).flatMap((row) => (row?.selected === 'true' ? row : []))
}

type Entry = SavedExtra & { group: number; inclusion?: string }
/** An extra with something inside has an entry for each of these. */
function entriesOf({ id = '', qty, side, inclusions }: Row, group: number): Entry[] {
  const entry: Entry = { id, group, qty: unitsOf(qty), side: side || 'both' }
  const inside = groupsIn(inclusions).flatMap((choice) => productIn(choice) ?? [])
  return inside.length ? inside.map((inclusion) => ({ ...entry, inclusion })) : [entry]
}

function savedInclusion({ extras, inclusions, ...choice }: InclusionChoice): SavedInclusion {
  const inside = groupsIn(inclusions as Groups<InclusionChoice>)
  return {
    id: productIn(choice) ?? '',
    extras: groupsIn(extras as Groups<ExtraRows>).map((rows) =>
      chosenIn(rows).map(({ id = '', qty, side }) => ({ id, qty: qty ?? 1, side: side || 'both' })),
    ),
    ...(inside.length && { inclusions: inside.map((one) => savedInclusion(one ?? {})) }),
  }
}

/** What is chosen in the form of a builder: the ids, group by group. */
export function builderIn({ steps }: BuilderForm): SavedBuilder {
  const idsIn = ({ items, selected }: BuilderRows): string[] => {
    const ticked = listOf(items).flatMap((row) => (row?.selected === 'true' && row.id) || [])
    return [...ticked, productIn(selected) ?? []].flat()
  }
  return {
    steps: Array.from(steps ?? [], (step) => ({
      ...step,
      groups: Array.from(step?.groups ?? [], (group) => ({ items: idsIn(group ?? {}) })),
    })),
  }
}

/** The server keeps both levels as texts. */
function parsed(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return undefined
  }
}

/** The name and the choices of a favourite; nothing for one that can't be read. */
export function readFavorite({
  data,
}: Pick<FavoriteRecord, 'data'>): { alias: string; choices: FavoriteChoices } | undefined {
  const record = parsed(data) as { alias?: string; data?: unknown } | undefined
  const choices = parsed(record?.data) as FavoriteChoices | undefined
  return choices ? { alias: record?.alias ?? '', choices: structuredClone(choices) } : undefined
}

/**
 * How many of a product a favourite puts into the cart: as many as it was saved with, and no fewer than the product
 * allows. A combo has as many as it has extras.
 */
export function quantityOf(choices: FavoriteChoices, { extras, minQty }: Partial<ProductRecord> = {}): number {
  const groups = groupsIn(choicesOf(choices).extras).map((rows) => chosenIn(rows))
  const chosen = (isOn(extras?.partyCombo?.byGroup?.enabled) ? groups.slice(0, 1) : groups).flat()
  const count = chosen.reduce((sum, { qty }) => sum + unitsOf(qty), 0)
  return isOn(extras?.partyCombo?.enabled) && count ? count : Math.max(unitsOf(choices.qty), unitsOf(minQty))
}

/** The groups of choices that a product has now. */
const groupsOf = <Group>(part?: { enabled?: Flag; groups?: Group[] }): Group[] =>
  isOn(part?.enabled) ? (part?.groups ?? []) : []

/** A combo has as many extras as there are of it, which may be more by now than when it was kept. */
function isComboRight(favorite: FavoriteChoices, product: Partial<ProductRecord>): boolean {
  const chosen = groupsIn(choicesOf(favorite).extras)
  const groups = groupsOf(product.extras).flatMap((group, place) =>
    group?.items?.length ? [chosenIn(chosen[place]).map(({ qty }) => ({ isChosen: true, qty: unitsOf(qty) }))] : [],
  )
  const qty = Math.max(quantityOf(favorite, product), unitsOf(product.minQty))
  return judgeCombo(groups, qty, isOn(product.extras?.partyCombo?.byGroup?.enabled)).isComplete
}

/** No extra was chosen where there must be one. Groups that are consolidated have one choice among them. */
function lacksExtra(chosen: (ExtraRows | undefined)[], extras?: Extras): boolean {
  const groups = groupsOf(extras)
  const bundles = groupsOf(extras?.consolidatedGroups)
  const scopeOf = (group: ExtrasGroup): { type: string } => {
    const bundle = bundles[Number(group?.consolidatedGroup) - 1]
    return bundle?.type ? bundle : group
  }
  const filled = new Set(groups.filter((_, place) => chosenIn(chosen[place]).length).map(scopeOf))
  return groups.some((group) => {
    const scope = scopeOf(group)
    return !!group?.items?.length && scope.type === 'mandatory' && !filled.has(scope)
  })
}

/** Something that has to be chosen for the product isn't: it was kept without it, or is asked for only since. */
export function lacksChoice(favorite: FavoriteChoices, product: Partial<ProductRecord> = {}): boolean {
  const { builder, extras, inclusions, mustCustomize } = product
  const chosen = choicesOf(favorite)
  const [chosenExtras, included] = [groupsIn(chosen.extras), groupsIn(chosen.inclusions)]
  return (
    (isOn(builder?.enabled) && !(favorite.builder && takes(builder?.steps, favorite.builder))) ||
    (isOn(mustCustomize) && !favorite.builder && !chosen.extras && !chosen.inclusions && !chosen.halfnhalf) ||
    (isOn(extras?.partyCombo?.enabled) && !isComboRight(favorite, product)) ||
    lacksExtra(chosenExtras, extras) ||
    groupsOf(inclusions).some(({ items }, group) => !!items?.length && !productIn(included[group]))
  )
}

/** What was chosen where the product no longer offers it. */
export function strayChoices(favorite: FavoriteChoices, product: Partial<ProductRecord> = {}): string[] {
  const { extras, inclusions, halfnhalf } = choicesOf(favorite)
  const strays = (ids: (string | undefined)[], offered: (ProductChoice | null)[] = []): string[] => {
    const known = new Set(offered.map(choiceId))
    return ids.flatMap((id) => (id && !known.has(id) ? id : []))
  }
  const [extrasNow, inclusionsNow] = [groupsOf(product.extras), groupsOf(product.inclusions)]
  const idsIn = (rows: ExtraRows | undefined): (string | undefined)[] => chosenIn(rows).map(({ id }) => id)
  return [
    ...groupsIn(extras).flatMap((rows, group) => strays(idsIn(rows), extrasNow[group]?.items)),
    ...groupsIn(inclusions).flatMap((choice, group) => strays([productIn(choice)], inclusionsNow[group]?.items)),
    ...(halfnhalf ? strays([halfnhalf.id], isOn(product.halfnhalf?.enabled) ? product.halfnhalf?.items : []) : []),
  ]
}

const part: MakePart = (id, qty, options) => ({ id, qty: unitsOf(qty), ...options })

/** The choices of a favourite as a line of the cart has them. */
export function lineOf(favorite: FavoriteChoices): {
  extras: ReturnType<typeof extrasOf>
  inclusions: ReturnType<typeof inclusionsOf>
  halfnhalf: { id: string } | false
} {
  const { extras, inclusions, halfnhalf } = choicesOf(favorite)
  return {
    extras: extrasOf(extras, part),
    inclusions: inclusionsOf(inclusions, part),
    halfnhalf: !!halfnhalf && { id: halfnhalf.id },
  }
}
