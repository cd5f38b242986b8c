import type { Side } from '../../../../cart/protocol'
import { listOf } from '../../../../cart/rules/parts'
import type { BuilderForm, Choices, ExtraRow } from './choices'

/** What a customer has saved of a product under a name of his own. */
export interface FavoriteChoices {
  id: string
  builder?: { steps?: { groups?: { items?: string[]; selected?: string }[] }[] } | false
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

/** The builder of a favourite, whose groups list ids, as its form would give it. */
export function favoriteToBuilder(builder: Exclude<FavoriteChoices['builder'], false | undefined>): BuilderForm {
  for (const group of listOf(builder.steps).flatMap((step) => listOf(step.groups)))
    Object.assign(group, { items: listOf(group.items).map((id) => ({ selected: 'true', id })) })
  return builder as BuilderForm
}
