import { $ } from '../core/dom'

export interface ToggleOptions {
  /** Columns that the trigger row of a table spans. */
  cols: number
  /** Icon classes while expanded and while collapsed; no icon when `more` is false. */
  icons: { less: string | false; more: string | false }
  /** An element with an ancestor that matches one of these selectors is left alone. */
  ignore: string[]
  /** Locale paths of the trigger's text while collapsed and while expanded. */
  loc: [string, string]
  onComplete: (element: JQuery) => void
  onShow: () => void
  onHide: () => void
  /** Scroll to the items after each toggle. */
  scroll: boolean
  scrollSpeed: number
  /** Items shown while collapsed; none when -1 or 0. */
  show: number
  /** Selector of the blocks to toggle. */
  target?: string
  /** Extra classes of the trigger. */
  triggerCls: string
}

$.fn.vimoToggle = function () {
  return this
}

declare global {
  interface JQuery<TElement = HTMLElement> {
    /** Shows the first items of a list, a table or a set of blocks, and a trigger for the others. */
    vimoToggle(options?: Partial<ToggleOptions> | 'destroy'): this
  }
}
