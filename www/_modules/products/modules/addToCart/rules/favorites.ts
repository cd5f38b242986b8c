import type { Side } from '../../../../cart/protocol'
import { listOf } from '../../../../cart/rules/parts'
import { type BuilderForm, type BuilderRows, type Choices, type ExtraRow, productIn } from './choices'

/** The products that were chosen in a builder. */
export interface SavedBuilder {
  steps?: { groups?: { items?: string[] }[] }[]
}

/** What a customer has saved of a product under a name of his own. */
export interface FavoriteChoices {
  id: string
  builder?: SavedBuilder | false
  _extras?: (SavedExtra & { group: number | string; inclusion?: string | (string | { id: string })[] })[] | false
  _inclusions?: { id: string; extras?: SavedExtra[][] }[] | false
  secondHalf?: string | false
}
interface SavedExtra {
  id: string
  qty?: string | number
  side?: Side | false
  half?: string | false
}

const chosen = ({ id, qty, side, half }: SavedExtra): ExtraRow => ({ selected: 'true', id, qty, side, half })

/** A favourite as its form would give it. */
export function choicesOf({ _extras, _inclusions, secondHalf }: FavoriteChoices): Choices {
  const groups: ExtraRow[][] = []
  for (const extra of _extras || []) {
    const inclusions = extra.inclusion ? [extra.inclusion].flat() : undefined
    const rows = (groups[Number(extra.group) || 0] ??= [])
    rows.push({ ...chosen(extra), ...(inclusions && { inclusions }) })
  }
  return {
    extras: !!_extras && groups,
    inclusions:
      !!_inclusions &&
      _inclusions.map(({ id, extras }) => ({
        selected: id,
        extras: listOf(extras).map((rows) =>
          listOf(rows).map((extra) => chosen({ ...extra, side: extra.side || 'both' })),
        ),
      })),
    halfnhalf: !!secondHalf && { id: secondHalf },
  }
}

/** A builder's form as a favourite keeps it: each group lists the ids that were chosen in it. */
export function builderToFavorite({ steps }: BuilderForm): SavedBuilder {
  const chosenIn = ({ items, selected }: BuilderRows): string[] => {
    const rows = listOf(items).flatMap((row) => (row?.selected === 'true' && row.id) || [])
    return [...rows, productIn(selected) ?? []].flat()
  }
  return {
    steps: Array.from(steps ?? [], (step) => ({
      ...step,
      groups: Array.from(step?.groups ?? [], (group) => ({ items: chosenIn(group ?? {}) })),
    })),
  }
}

/** The builder of a favourite, whose groups list ids, as its form would give it. */
export function favoriteToBuilder(builder: SavedBuilder): BuilderForm {
  for (const group of listOf(builder.steps).flatMap((step) => listOf(step.groups)))
    Object.assign(group, { items: listOf(group.items).map((id) => ({ selected: 'true', id })) })
  return builder as BuilderForm
}
