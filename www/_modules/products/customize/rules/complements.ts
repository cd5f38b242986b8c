import type { CategoryRecord } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'

/** Ids of products that go with another one, or "smart" when the server suggests them. */
export type Complements = string[] | 'smart' | false

/** What goes with the products of a category. What it says itself counts more than what the one above it says. */
export function complementsOf(
  category: CategoryRecord | undefined,
  parent: CategoryRecord | undefined,
  isSmart: boolean,
): Complements {
  let complements: Complements = false
  for (const { options } of category ? [parent ?? category, category] : []) {
    const { enabled, products } = options?.upsellers ?? {}
    if (isOn(enabled)) complements = isSmart ? 'smart' : products ? [...products] : complements
  }
  return complements
}
