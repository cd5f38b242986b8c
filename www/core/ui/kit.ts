// The parts of the UI kit that the client uses, as plug-ins of the DOM library: `$(dialog).modal('show')`.
import { onPageClick } from '../clicks'
import { $ } from '../dom'
import { freeLine } from '../firstScreen'
import { fetchPart, sharedLoad } from '../parts'

/** Widgets that were set up before their code was there. */
const waiting: (() => void)[] = []

/** Dialogs, menus, tooltips and the like come after the first screen, or when the first one is used. */
const loadFloating = sharedLoad(async () => {
  await fetchPart(() => import('./floating'))
  for (const setUp of waiting.splice(0)) setUp()
})
void freeLine().then(loadFloating)

type Plugin = (this: JQuery, ...options: unknown[]) => JQuery
const plugins = $.fn as unknown as Record<string, Plugin>
for (const name of ['alert', 'collapse', 'dropdown', 'modal', 'tooltip', 'popover']) {
  const standIn: Plugin = function (...options) {
    if (!this.length) return this
    const run = (): unknown => plugins[name] !== standIn && plugins[name]?.apply(this, options)
    if (typeof options[0] === 'string') void loadFloating().then(run)
    else {
      waiting.push(run)
      if (name === 'popover') this.one('click', openLate)
    }
    return this
  }
  plugins[name] = standIn
}

/** What explains something opens at the tap that has come before its code. Only the element itself hears of it once more. */
function openLate({ currentTarget }: { currentTarget: HTMLElement }): void {
  if (!('Constructor' in plugins.popover!))
    void loadFloating().then(() => currentTarget.dispatchEvent(new Event('click')))
}

/** Milliseconds within which a second tap on a menu's button belongs to the one that has opened it. */
const doubleTap = 500
const opened = new WeakMap<Element, number>()

// Merchants' templates also carry the kit's older attribute names.
const older = ['toggle', 'dismiss', 'target', 'parent']
addEventListener(
  'click',
  (event) => {
    const element =
      event.target instanceof Element &&
      event.target.closest<HTMLElement>('[data-toggle], [data-dismiss], [data-bs-toggle="dropdown"]')
    if (!element) return
    for (const name of older) {
      const value = element.getAttribute(`data-${name}`)
      if (value && value !== 'tab' && value !== 'pill') element.setAttribute(`data-bs-${name}`, value)
    }
    if (element.dataset.bsToggle !== 'dropdown') return
    if (event.timeStamp - (opened.get(element) ?? Number.NEGATIVE_INFINITY) < doubleTap) return event.stopPropagation()
    if ('Constructor' in plugins.dropdown!) return
    event.preventDefault()
    void loadFloating().then(() => $(element).dropdown('toggle'))
  },
  true,
)

$(document)
  // Links that act as buttons answer the space bar as buttons do.
  .on('keydown', 'a[role="button"]', (event) => {
    if (event.key !== ' ') return
    event.preventDefault()
    event.currentTarget.click()
  })
  .on(
    'shown.bs.dropdown',
    '[data-bs-toggle]',
    ({ currentTarget: toggle }) => void opened.set(toggle, performance.now()),
  )
  // The keyboard goes on at the button of a menu that closes, not at the top of the page.
  .on('hide.bs.dropdown', '[data-bs-toggle]', ({ currentTarget: toggle }) => {
    opened.delete(toggle)
    if (toggle.parentElement?.contains(document.activeElement)) toggle.focus()
  })

const tabLinks = ['data-toggle', 'data-bs-toggle'].flatMap((name) => [`[${name}="tab"]`, `[${name}="pill"]`]).join()

/** The pane of a tab: the nearest one with its id, for the page and a dialog over it may show the same tabs. */
function paneOf(link: HTMLElement): JQuery {
  const id = CSS.escape((link.getAttribute('href') ?? '').slice(1))
  for (let place = id && link.parentElement; place; place = place.parentElement) {
    const pane = place.querySelector<HTMLElement>(`#${id}`)
    if (pane) return $(pane)
  }
  return $()
}

/** Shows the pane of a tab. A tab set marks the chosen tab on its list item as well as on its link. */
function showTab(link: HTMLElement): void {
  const pane = paneOf(link)
  const others = $(link).closest('ul, [role="tablist"]').find(tabLinks).not(link)
  others.removeClass('active').attr({ 'aria-selected': 'false', tabindex: '-1' }).closest('li').removeClass('active')
  $(link).addClass('active').attr({ 'aria-selected': 'true', tabindex: '0' }).closest('li').addClass('active')
  pane.addClass('active in show').siblings('.tab-pane').removeClass('active in show')
  // Where there is no room for all tabs, their bar scrolls.
  link.scrollIntoView?.({ block: 'nearest', inline: 'center' })
  $(link).trigger('shown.bs.tab')
}

onPageClick(tabLinks, (link, event) => {
  event.preventDefault()
  showTab(link)
})
$(document).on('keydown', tabLinks, (event) => {
  const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key as string]
  if (!step) return
  const links = $(event.currentTarget).closest('ul, [role="tablist"]').find<HTMLElement>(tabLinks)
  const next = links.get((links.index(event.currentTarget) + step) % links.length)
  if (next) showTab(next)
  next?.focus()
})
