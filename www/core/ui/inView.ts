/** Does something once the element comes into view; `margin` is how many pixels before. */
export function whenInView(element: HTMLElement, then: () => void, margin = 0): void {
  if (typeof IntersectionObserver === 'undefined') {
    setTimeout(then, 500)
    return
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
}
