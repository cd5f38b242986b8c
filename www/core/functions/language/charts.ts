import { $ } from '../../dom'
import { getLocale } from './texts'

interface Labelled {
  localePath?: string
  text?: string
}

/** What the language needs of a chart. The widget that draws it keeps it as the element's data "chart". */
interface LocalizedChart {
  title?: Labelled
  subtitle?: Labelled
  axes: { title?: Labelled }[]
  legend: Labelled[]
  redraw: () => void
}

/** Writes the words of the element's chart in the given or the current language and draws it anew, once. */
export function _chart(element: Element, language?: string): void {
  const chart = $(element).data('chart') as LocalizedChart | undefined
  if (!chart) return
  for (const part of [...chart.legend, ...chart.axes.map((axis) => axis.title)])
    if (part?.localePath) part.text = getLocale(part.localePath, language)
  for (const title of [chart.title, chart.subtitle])
    if (title) title.text = title.localePath ? getLocale(title.localePath, language) : ''
  chart.redraw()
}
