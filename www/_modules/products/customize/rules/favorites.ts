import type { Side } from '../../../cart/protocol'
import { listOf } from '../../../cart/rules/chosenParts'
import type { BuilderForm, Choices, ExtraRow, InclusionChoice } from './choices'

/** The products that were chosen in a builder. */
export interface SavedBuilder {
  steps?: { groups?: { items?: string[] }[] }[]
}

/** What a customer has saved of a product under a name of his own. */
export interface FavoriteChoices {
  id: string
  /** How many of it; older ones don't say. */
  qty?: number
  builder?: SavedBuilder | false
  _extras?: (SavedExtra & { group: number | string; inclusion?: string | (string | { id: string })[] })[] | false
  _inclusions?: SavedInclusion[] | false
  secondHalf?: string | false
}
export interface SavedExtra {
  id: string
  qty?: string | number
  side?: Side | false
  half?: string | false
}
export interface SavedInclusion {
  id: string
  extras?: SavedExtra[][]
  /** What was chosen inside it. */
  inclusions?: SavedInclusion[]
}

const chosen = ({ id, qty, side, half }: SavedExtra): ExtraRow => ({ selected: 'true', id, qty, side, half })

/** A favourite as its form would give it. */
export function choicesOf({ _extras, _inclusions, secondHalf }: FavoriteChoices): Choices {
  const groups: ExtraRow[][] = []
  for (const extra of _extras || []) {
    const inclusions = extra.inclusion ? [extra.inclusion].flat() : undefined
    const rows = (groups[Number(extra.group) || 0] ??= [])
    // One with several things inside has an entry for each of them.
    const same = inclusions && rows.find(({ id }) => id === extra.id)
    if (Array.isArray(same?.inclusions)) same.inclusions.push(...inclusions!)
    else rows.push({ ...chosen(extra), ...(inclusions && { inclusions }) })
  }
  return {
    extras: !!_extras && groups,
    inclusions: !!_inclusions && _inclusions.map(inclusionOf),
    halfnhalf: !!secondHalf && { id: secondHalf },
  }
}

function inclusionOf({ id, extras, inclusions }: SavedInclusion): InclusionChoice {
  const groups = listOf(extras).map((rows) =>
    listOf(rows).map((extra) => chosen({ ...extra, side: extra.side || 'both' })),
  )
  return {
    selected: id,
    ...(groups.length && { extras: groups }),
    ...(inclusions && { inclusions: inclusions.map(inclusionOf) }),
  }
}

/** The builder of a favourite, whose groups list ids, as its form would give it. */
export function favoriteToBuilder(builder: SavedBuilder): BuilderForm {
  for (const group of listOf(builder.steps).flatMap((step) => listOf(step.groups)))
    Object.assign(group, { items: listOf(group.items).map((id) => ({ selected: 'true', id })) })
  return builder as BuilderForm
}
