import { $ } from './dom'

type Act = (control: HTMLElement, event: JQuery.TriggeredEvent) => void

const controls: [selector: string, act: Act][] = []

/**
 * Does something at each click on what the selector names, whenever that is drawn. The browser is asked once for each
 * selector; the library's own way, to try it on every element around the click, takes a slow phone a while.
 */
export function onPageClick(selector: string, act: Act): void {
  controls.push([selector, act])
}

$(document).on('click', (event: JQuery.TriggeredEvent) => {
  const { target } = event
  for (const [selector, act] of controls) {
    const control = target instanceof Element && target.closest<HTMLElement>(selector)
    if (control) act(control, event)
  }
})
