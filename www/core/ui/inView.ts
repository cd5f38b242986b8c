type Wait = (element: HTMLElement, then: () => void) => () => void

/** Waits by their margins. One observer serves all elements of each: a long list has many pictures. */
const waits = new Map<number, Wait>()

function observe(margin: number): Wait {
  const waiting = new WeakMap<Element, () => void>()
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target } of entries) {
        if (!isIntersecting) continue
        observer.unobserve(target)
        ;(target as HTMLElement).dataset.loadonappear = 'false'
        waiting.get(target)?.()
      }
    },
    { rootMargin: `${margin}px` },
  )
  return (element, then) => {
    element.dataset.loadonappear = 'true'
    waiting.set(element, then)
    observer.observe(element)
    return () => observer.unobserve(element)
  }
}

/** Does something once the element comes into view; `margin` is how many pixels before. Returns what ends the wait. */
export function whenInView(element: HTMLElement, then: () => void, margin = 0): () => void {
  if (typeof IntersectionObserver === 'undefined') {
    const timer = setTimeout(then, 500)
    return () => clearTimeout(timer)
  }
  const wait = waits.get(margin) ?? observe(margin)
  waits.set(margin, wait)
  return wait(element, then)
}
