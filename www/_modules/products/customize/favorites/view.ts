/*
 * Turns the saved choices of a favourite into a view that the row template can show with plain
 * sections and no logic of its own. The product's current record supplies availability, quantities
 * and image, and the choices supply the rest. Extras are grouped and given flags on the way, and a
 * part that was never chosen becomes false so that its section is skipped. The saved choices
 * themselves are not changed.
 */
import { isOn } from '../../../../core/rules/flags'
import { toNumber } from '../../../../core/rules/money'
import { listOf } from '../../../cart/rules/chosenParts'
import { unitsOf } from '../../../cart/rules/stock'
import { canOrder } from '../../fcts'
import type { FavoriteRecord } from '../../protocol'
import { isSoldOut, productAt } from '../../status'
import type { FavoriteChoices, SavedExtra } from '../rules/favorites'
import { quantityOf } from './fcts'
import { nameOf } from './words'

interface ExtraView extends SavedExtra {
  inclusion?: unknown
  /** Where it goes. */
  left: boolean
  /**
   * At most one of left, both and right is true; none is when the extra has no side.
   */
  both: boolean
  right: boolean
  multiple: boolean
}
interface GroupView {
  group: number
  /** The product whose extras they are. */
  original: string
  items: ExtraView[]
}

/** A favourite as its row shows it. */
export interface FavoriteView {
  id: string
  alias: string
  /** Markup. */
  name: string
  originalProduct: string
  isAvailable: boolean
  /** How many it starts with, and at least. A combo has as many as it has extras. */
  qty: number
  minQty: number
  isCombo: boolean
  imageid?: string
  imageInfos?: object
  extras: GroupView[] | false
  inclusions: { id: string; extras: GroupView[] }[] | false
  halfnhalf: string | false
  /** What was chosen step by step. */
  builder: { step: number; items: string[] }[] | false
  /**
   * True as soon as one of extras, inclusions, second half or builder is not false; otherwise the
   * row says that the product is standard.
   */
  custom: boolean
}

/**
 * An extra with side 'second' and qty 3 gets right and multiple as true, left and both as false.
 */
const viewExtra = (extra: SavedExtra): ExtraView => ({
  ...extra,
  left: extra.side === 'first',
  both: extra.side === 'both',
  right: extra.side === 'second',
  multiple: toNumber(extra.qty) > 1,
})

/**
 * Group numbers may be saved as text or as numbers, so both are compared as numbers. Extras of the
 * groups '2', 0 and 2 give group 0 with one item and group 2 with two, in their saved order.
 */
function inGroups(extras: (SavedExtra & { group: number | string })[], original: string): GroupView[] {
  const numbers = [...new Set(extras.map(({ group }) => Number(group)))].sort((a, b) => a - b)
  return numbers.map((group) => ({
    group,
    original,
    items: extras.filter((extra) => Number(extra.group) === group).map(viewExtra),
  }))
}

export function viewFavorite({ id }: FavoriteRecord, alias: string, choices: FavoriteChoices): FavoriteView {
  const { _extras, _inclusions, builder, secondHalf } = choices
  const product = productAt(choices.id)
  // Kept apart from the other fields so that custom can be worked out from these parts alone. For
  // an inclusion, the position in its list of extras is the group number; empty groups are dropped
  // without renumbering the others.
  const view = {
    extras: !!_extras && _extras.length > 0 && inGroups(_extras, choices.id),
    inclusions:
      !!_inclusions &&
      _inclusions.length > 0 &&
      _inclusions.map((inclusion) => ({
        id: inclusion.id,
        extras: listOf(inclusion.extras).flatMap((items, group) =>
          items.length ? { group, original: inclusion.id, items: items.map(viewExtra) } : [],
        ),
      })),
    halfnhalf: secondHalf || false,
    builder:
      !!builder &&
      listOf(builder.steps).flatMap(({ groups }, step) => {
        const items = listOf(groups).flatMap((group) => listOf(group.items))
        // The step keeps its original position, which the label's key needs: with items in steps 0
        // and 2 the view has steps 0 and 2, not 0 and 1.
        return items.length ? { step, items } : []
      }),
  } as const
  return {
    id,
    alias,
    name: nameOf(choices.id),
    originalProduct: choices.id,
    isAvailable: canOrder(product) && !isSoldOut(choices.id),
    qty: quantityOf(choices, product),
    minQty: unitsOf(product?.minQty),
    isCombo: isOn(product?.extras?.partyCombo?.enabled),
    imageid: product?.imageid,
    imageInfos: product?.imageInfos,
    ...view,
    custom: Object.values(view).some(Boolean),
  }
}
