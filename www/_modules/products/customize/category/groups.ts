import { isOn } from '../../../../core/rules/flags'
import type { ProductView } from '../../view'

/** Columns of twelve that a button takes, by size of screen. */
export type ButtonSizes = Record<'xs' | 'sm' | 'md' | 'lg', number>

/** A product among which the customer chooses. */
export interface Choice extends ProductView {
  btns?: ButtonSizes
  canBeOrdered: boolean
  /** What it costs now. */
  charged: number
}
export interface ChoiceGroup {
  /** Columns of twelve. */
  grpWidth: string
  prodWidth: number
  products: Choice[]
}

const canBeOrdered = ({ isAvailable, outOfStock }: ProductView): boolean => isAvailable && !outOfStock

export function choiceOf(view: ProductView, btns?: ButtonSizes): Choice {
  const charged = view.specialPrice === false ? view.price : view.specialPrice
  return { ...view, ...(btns && { btns }), canBeOrdered: canBeOrdered(view), charged }
}

/** The products of a choice in its two groups. What names neither stands in the second one. */
export function groupChoices(views: ProductView[], btns?: ButtonSizes): ChoiceGroup[] {
  const choices = views.map((view) => choiceOf(view, btns))
  return [0, 1].map((group) => {
    const products = choices.filter(({ catGrp }) => Math.min(catGrp, 1) === group)
    return { grpWidth: '6', prodWidth: Math.floor(12 / products.length), products }
  })
}

/** The product with which a choice begins, if there is one. */
export const defaultOf = (views: ProductView[]): string | undefined =>
  views.filter((view) => isOn(view.preSelected) && canBeOrdered(view)).at(-1)?.id

/** The sizes that the category or the site has set, and the usual ones for the rest. */
export function buttonSizes(settingOf: (size: string) => string): ButtonSizes {
  const sizeOf = (size: string, usual: number): number => Number.parseInt(settingOf(size), 10) || usual
  return { xs: sizeOf('xs', 12), sm: sizeOf('sm', 6), md: sizeOf('md', 4), lg: sizeOf('lg', 3) }
}
