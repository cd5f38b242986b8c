import { listOf } from '../../cart/rules/chosenParts'

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null

/** What is a list in a product's record, and what may hold such lists. */
const lists = ['images', 'groups', 'items', 'steps']
const holders = ['extras', 'inclusions', 'halfnhalf', 'builder', 'itemSummary', 'consolidatedGroups']

/** Gives a record its lists, in place: some writers send them as records with keys of their own. */
export function withLists<Part extends object>(part: Part): Part {
  for (const [name, value] of Object.entries(part)) {
    if (lists.includes(name))
      Object.assign(part, { [name]: listOf(value).map((one) => (isRecord(one) ? withLists(one) : one)) })
    else if (holders.includes(name) && isRecord(value)) withLists(value)
  }
  return part
}
