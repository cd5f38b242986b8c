import { $ } from './dom'
import { stopScroll } from './ui/scroll'
import { vimo } from './vimo'

/** A share in whole percent, cut, not rounded. Binary fractions make 29 of 100 a little less than 29: that is mended first. */
export function wholePercent(part: number, whole: number): number {
  const percent = Number(((part / whole) * 100).toFixed(8))
  return Number.isFinite(percent) ? Math.trunc(percent) : 0
}

/** The share of a daily value as text, for the nutrition facts. */
export const dailyValue = (value: number | string, daily: number | string): string =>
  String(wholePercent(Number(value), Number(daily)))

/** Lets the content pane reach down to the footer. */
export function setContentHeight(): void {
  const top = $('#DynamicContent').get(0)?.getBoundingClientRect().top ?? 0
  const footer = $('#Footer').outerHeight() ?? 0
  $('#Pane-Content').css('min-height', Math.max(0, innerHeight - top - scrollY - footer - 15))
}

vimo.functions.dailyValue = dailyValue
vimo.functions.getSize = (): string => vimo.layout.getWindowSize()
vimo.layout.setContentHeight = setContentHeight
vimo.MouseWheelHandler = stopScroll

declare module './vimo' {
  interface Functions {
    dailyValue: typeof dailyValue
    /** The size class of the window. */
    getSize: () => string
  }
  interface Root {
    /** Ends an animated scroll as soon as the customer turns the wheel. */
    MouseWheelHandler: () => void
  }
  interface Layout {
    setContentHeight: typeof setContentHeight
  }
}
