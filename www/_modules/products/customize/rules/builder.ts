import type { ProductRecord } from '../../../../core/records'
import { listOf } from '../../../cart/rules/chosenParts'
import type { BuilderGroup, BuilderStep } from '../../protocol'
import type { SavedBuilder } from './favorites'

// The rules of products that are put together step by step.

/** How many products of a group must and may be chosen; 0 is no bound. */
export interface GroupLimits {
  lower: number
  upper: number
}

/** Whether the products of a group are ticked, or one is chosen from a list. Nothing for a kind of group that nobody knows. */
export function choiceOf({ type, display }: Pick<BuilderGroup, 'type' | 'display'>): 'check' | 'radio' | undefined {
  if (type === 'multiple') return 'check'
  if (!['mandatory', 'single', 'unique'].includes(type)) return undefined
  return display === 'grid' ? 'check' : 'radio'
}

/** Without an upper bound, all may be chosen. */
export function limitsOf({ limits, items }: Pick<BuilderGroup, 'limits' | 'items'>): GroupLimits {
  return { lower: Number(limits?.lower) || 0, upper: Number(limits?.upper) || listOf(items).length }
}

export const isEnough = (count: number, { lower, upper }: GroupLimits): boolean =>
  count >= lower && (!upper || count <= upper)

/** Whether the steps, as they are now, take what was chosen in them once. */
export function takes(steps: BuilderStep[] | undefined, chosen: SavedBuilder): boolean {
  const left = listOf(chosen.steps).map(({ groups }) => listOf(groups).map(({ items }) => new Set(listOf(items))))
  const isRight = (group: BuilderGroup, ids = new Set<string>()): boolean => {
    const choice = choiceOf(group)
    const { size } = ids
    for (const { id } of listOf(group.items)) ids.delete(id)
    return !choice || isEnough(size, choice === 'radio' ? { lower: 1, upper: 1 } : limitsOf(group))
  }
  const isWhole = listOf(steps).every(({ groups }, step) =>
    listOf(groups).every((group, place) => isRight(group, left[step]?.[place])),
  )
  return isWhole && left.flat().every(({ size }) => !size)
}

/** Gives the steps of a record, their groups and products the form of lists, each with its place. */
export function putInOrder(product: ProductRecord): void {
  if (!product.builder?.steps) return
  product.builder.steps = listOf(product.builder.steps).map((step, srow) => ({
    ...step,
    srow,
    groups: listOf(step.groups).map((group, grow) => ({
      ...group,
      grow,
      items: listOf(group.items).map(({ id }, irow) => ({ id, irow })),
    })),
  }))
}

/** The products that can be chosen. */
export function candidatesOf({ builder }: ProductRecord): string[] {
  const groups = listOf(builder?.steps).flatMap((step) => listOf(step.groups))
  return [...new Set(groups.flatMap(({ items }) => listOf(items).map(({ id }) => id)))]
}
