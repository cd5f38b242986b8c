import type { CartInclusion, CartPart, PartGroups } from '../protocol'

/** The entries of a list that some writers send as a record with keys of its own. */
export function listOf<Entry>(list: Entry[] | Record<string, Entry> | false | null | undefined): Entry[] {
  return Object.values(list || {}).filter((entry) => entry !== null && entry !== undefined)
}

/** The chosen parts by group, whichever form the record has. */
export function groupsOf(extras: PartGroups | false | null | undefined): CartPart[][] {
  if (!extras) return []
  const groups = Array.isArray(extras) ? extras : 'groups' in extras ? listOf(extras.groups) : [extras]
  return groups.map((group) => listOf(Array.isArray(group) ? group : group?.items))
}

/** The product that was chosen in an inclusion group. */
export function productOf(inclusion: CartInclusion): string | undefined {
  return inclusion.id || inclusion.selected
}
