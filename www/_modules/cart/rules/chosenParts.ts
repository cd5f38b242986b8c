import type { CartItem, ProductRecord } from '../../../core/records'
import type {
  CartBuilderGroup,
  CartBuilderStep,
  CartInclusion,
  CartPart,
  ExtraInclusions,
  PartGroups,
} from '../protocol'

/** A list that some writers send as a record with keys of its own. */
export type List<Entry> = Entry[] | Record<string, Entry> | false | null | undefined

export function listOf<Entry>(list: List<Entry>): Entry[] {
  return Array.isArray(list) ? list : Object.values(list || {})
}

/** The chosen parts by group, whichever form the record has. */
export function groupsOf(extras: PartGroups | false | null | undefined): CartPart[][] {
  if (!extras) return []
  const groups = Array.isArray(extras) ? extras : 'groups' in extras ? listOf(extras.groups) : [extras]
  return groups.map((group) => listOf(Array.isArray(group) ? group : group?.items).filter(Boolean))
}

/** What is chosen inside an extra or a builder product. */
export function entriesOf(inclusions: ExtraInclusions | false | null | undefined): (Pick<CartPart, 'id'> | string)[] {
  if (!inclusions) return []
  return (Array.isArray(inclusions) ? inclusions : listOf(inclusions.groups)).filter(Boolean)
}

/** The ids of those products. */
export function insideOf(inclusions: ExtraInclusions | false | null | undefined): (string | undefined)[] {
  return entriesOf(inclusions).map((entry) => (typeof entry === 'string' ? entry : entry.id))
}

/** A line isn't the product as it comes. A group that asks for a choice gives its first product by itself. */
export function isOwnChoice(
  { customized, extras, halfnhalf, inclusions }: CartItem,
  product: Pick<ProductRecord, 'extras'> | undefined,
): boolean {
  const isGiven = (id: string, place: number): boolean => {
    const { type, items = [] } = product?.extras?.groups?.[place] ?? {}
    const [first] = items
    return type === 'mandatory' && (typeof first === 'object' ? first.id : first) === id
  }
  const isChosen = groupsOf(extras).some((parts, place) => parts.some(({ id }) => !isGiven(id, place)))
  return !!customized && (isChosen || !!halfnhalf || listOf(inclusions).some(Boolean))
}

/** The product that was chosen in an inclusion group. */
export function productOf(inclusion: CartInclusion): string | undefined {
  return inclusion.id || inclusion.selected
}

/** The steps in which the item was put together. */
export function builderOf({ builder }: CartItem): (CartBuilderStep | undefined)[] {
  return builder ? listOf(builder.steps) : []
}

/** The product that was chosen in a group of a builder which offers a list to choose one from. */
export function selectedIn(group: CartBuilderGroup | undefined): string | undefined {
  const { selected } = group ?? {}
  // "-1" stands for none.
  return selected && !['-1', 'true', 'false'].includes(selected) ? selected : undefined
}

/** The id of each product that the items name, their parts included, once. */
export function productsIn(items: (CartItem | null | undefined)[]): string[] {
  const ids = new Set<string | undefined>()
  const addParts = (parts: CartPart[]): void => {
    for (const { id, half, inclusions } of parts)
      for (const product of [id, half || undefined, ...insideOf(inclusions)]) ids.add(product)
  }
  const addInclusions = (inclusions: CartInclusion['inclusions']): void => {
    for (const inclusion of listOf(inclusions)) {
      if (!inclusion) continue
      ids.add(productOf(inclusion))
      addParts(groupsOf(inclusion.extras).flat())
      addInclusions(inclusion.inclusions)
    }
  }
  for (const item of items) {
    if (!item) continue
    ids.add(item.id)
    addParts(groupsOf(item.extras).flat())
    addInclusions(item.inclusions)
    if (item.halfnhalf) {
      ids.add(item.halfnhalf.id)
      addParts(groupsOf(item.halfnhalf.extras).flat())
    }
    for (const step of builderOf(item))
      for (const group of listOf(step?.groups)) {
        addParts(listOf(group?.items).filter(Boolean))
        ids.add(selectedIn(group))
      }
  }
  ids.delete(undefined)
  return [...ids] as string[]
}
