import { $, type Target } from '../dom'
import { vimo } from '../vimo'
import { isCalm } from './motion'
import { holdTaps } from './still'

interface ScrollOptions {
  /** Pixels added to the element's position; minus the height of the navigation bar when not given. */
  offset?: number
  /** Scroll only when the element is out of view. */
  ifNotVisible?: boolean
  /**
   * The customer hasn't asked for it: taps are held back meanwhile, or one would hit what has moved under his finger.
   */
  isUnasked?: boolean
  /** Called when a scroll of the page ends; on the web only. */
  cback?: () => void
}

/** A running scroll of the page or of a dialog. */
export interface Scroll {
  stop(): void
  finished: Promise<void>
}

let running: Scroll | undefined
let inDialog: Scroll | undefined

/** Stops the animated scroll of the page, and of a dialog: the customer's own hand always wins. */
export function stopScroll(): void {
  running?.stop()
  inDialog?.stop()
}

/** Moves the element's scroll position over the time given; with reduced motion at once. */
function glide(scroller: Element, target: () => number, speed: number): Scroll {
  // Read in the first frame, which computes the layout anyway.
  let from: number | undefined
  const began = performance.now()
  let frame = 0
  let end = (): void => {}
  const finished = new Promise<void>((resolve) => {
    end = resolve
  })
  const step = (now: number): void => {
    const part = speed > 0 && !isCalm() ? (now - began) / speed : 1
    const eased = part >= 1 ? 1 : 0.5 - Math.cos(Math.max(0, part) * Math.PI) / 2
    from ??= scroller.scrollTop
    scroller.scrollTo({ top: from + (target() - from) * eased, behavior: 'instant' })
    // Whoever is at the top already needn't travel there.
    if (part < 1 && (from || target())) frame = requestAnimationFrame(step)
    else end()
  }
  frame = requestAnimationFrame(step)
  return {
    finished,
    stop() {
      cancelAnimationFrame(frame)
      end()
    },
  }
}

function glidePage(target: () => number, speed: number): Scroll {
  running?.stop()
  return (running = glide(document.scrollingElement ?? document.documentElement, target, speed))
}

const inView = (element: Element): boolean => {
  const { top, bottom } = element.getBoundingClientRect()
  return top >= 0 && bottom <= window.innerHeight
}

/** Brings an element to the top of the page, below the navigation bar, or to the top of the dialog that it stands in. */
export function scrollTo(
  target: Target | undefined,
  speed: number,
  options: ScrollOptions = {},
): 'is_undefined' | 'invisible' | 'is_modal' | Scroll {
  const element = target ? $(target as JQuery)[0] : undefined
  if (!element) return 'is_undefined'
  if (options.ifNotVisible && inView(element)) return 'invisible'
  // Room above it, also for what stays at the top of a dialog.
  const margin = (): number => Number.parseFloat(getComputedStyle(element).scrollMarginTop) || 0
  const dialog = element.closest('.modal')
  if (dialog) {
    const top = dialog.scrollTop + element.getBoundingClientRect().top - dialog.getBoundingClientRect().top - margin()
    inDialog = glide(dialog, () => top, speed)
    if (options.isUnasked) void holdTaps(inDialog.finished, dialog)
    return 'is_modal'
  }
  // Both are measured in a frame: before the first screen shows, the layout would be computed for this alone.
  const offset = (): number => options.offset ?? -($('#mainNav')[0]?.offsetHeight ?? 0)
  const position = (): number => element.getBoundingClientRect().top + window.scrollY - margin()
  requestAnimationFrame(() => vimo.parentFrame?.scroll?.(position()))
  const scroll = glidePage(() => Math.max(0, position() + offset()), speed)
  if (options.isUnasked) void holdTaps(scroll.finished)
  if (!vimo.cfg.mobile) {
    vimo.vars._scrolling = true
    void scroll.finished.then(() => {
      if (running === scroll) vimo.vars._scrolling = false
      options.cback?.()
    })
  }
  return scroll
}

function scrollTop(speed = 600): Scroll {
  return glidePage(() => 0, speed)
}

const members = {
  scrollTo,
  scrollTop,
  /** Ends an animated scroll as soon as the customer turns the wheel, or presses something: it would slip from under his finger. */
  MouseWheelHandler: stopScroll,
}
type Members = typeof members
Object.assign(vimo, members)

declare module '../vimo' {
  interface Root extends Members {}
}
