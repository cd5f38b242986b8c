/** Does something once the element comes into view; `margin` is how many pixels before. Returns what ends the wait. */
export function whenInView(element: HTMLElement, then: () => void, margin = 0): () => void {
  if (typeof IntersectionObserver === 'undefined') {
    const timer = setTimeout(then, 500)
    return () => clearTimeout(timer)
  }
  element.dataset.loadonappear = 'true'
  const observer = new IntersectionObserver(
    (entries) => {
      if (!entries.some((entry) => entry.isIntersecting)) return
      observer.disconnect()
      element.dataset.loadonappear = 'false'
      then()
    },
    { rootMargin: `${margin}px` },
  )
  observer.observe(element)
  return () => observer.disconnect()
}
