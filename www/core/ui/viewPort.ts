import { join } from '../late'
import { vimo } from '../vimo'

/** Resizes the window so that the page gets this size. */
function resizeViewPort(width: number, height: number): void {
  const root = document.documentElement
  const { overflow } = root.style
  root.style.overflow = 'scroll'
  if (!window.outerWidth) window.resizeTo(500, 500)
  const outer = window.outerWidth ? [window.outerWidth, window.outerHeight] : [500, 500]
  window.resizeTo(width + outer[0]! - root.clientWidth, height + outer[1]! - root.clientHeight)
  root.style.overflow = overflow
}

join(vimo.layout, { resizeViewPort })

declare module '../vimo' {
  interface Layout {
    resizeViewPort: typeof resizeViewPort
  }
}
