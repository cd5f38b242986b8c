import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { inSlices } from '../../../../core/wait'
import type { ProductInfos } from '../../protocol'
import type { DialogView } from './views'

/** Takes the steps in several tasks, so that a slow phone answers taps between them, until the form has gone. */
export function inSteps(e: JQuery, ...steps: (() => void)[]): void {
  inSlices(steps, (step) => {
    if (e[0]?.isConnected) step()
  })
}

export const contentOf = (view: Partial<DialogView>): string =>
  render('customizeProductModalContent', () => template.products.customizeModal.content(), view)

export const allergiesOf = ({ infos }: DialogView): ProductInfos['allergies'] | false =>
  infos ? infos.allergies : false

/**
 * The steps that put the content of a form into its place: all but the extras first, then the rows of each group by
 * themselves, for there may be hundreds.
 */
export function insertion(place: JQuery, content: string): [frame: () => void, ...rows: (() => void)[]] {
  const groups: string[] = []
  const frame = content.replace(
    /(<table class="table extrasTable"[^>]*><tbody)>(.*?)(?=<\/tbody>)/gs,
    (whole, start, rows) => {
      // A merchant's rows may hold tables of their own: nobody knows where the group ends.
      if (rows.includes('<table')) return whole
      return `${start} data-rows="${groups.push(rows) - 1}">`
    },
  )
  const fill = (rows: string, index: number) => (): void =>
    vimo.layout.outContent(place.find(`tbody[data-rows="${index}"]`).removeAttr('data-rows'), rows)
  return [() => vimo.layout.outContent(place, frame), ...groups.map(fill)]
}
