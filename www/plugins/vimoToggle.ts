import { $ } from '../core/dom'
import { vimo } from '../core/vimo'

interface ToggleOptions {
  /** Columns that the trigger row of a table spans. */
  cols: number
  /** Icon classes while expanded and while collapsed; no icon when `more` is false. */
  icons: { less: string | false; more: string | false }
  /** An element with an ancestor that matches one of these selectors is left alone. */
  ignore: string[]
  /** Locale paths of the trigger's text while collapsed and while expanded. */
  loc: [string, string]
  onComplete: (element: JQuery) => void
  onShow: () => void
  onHide: () => void
  /** Scroll to the items after each toggle; lists never scroll. */
  scroll: boolean
  scrollSpeed: number
  /** Items shown while collapsed; none when -1 or 0. */
  show: number
  /** Selector of the blocks to toggle, where the element holds neither a table nor list items. */
  target?: string
  /** Extra classes of the trigger. */
  triggerCls: string
}

const defaults: ToggleOptions = {
  cols: 2,
  icons: { less: 'fa-minus', more: 'fa-plus' },
  ignore: [],
  loc: ['genericTerms.showMore', 'genericTerms.showLess'],
  onComplete: () => {},
  onShow: () => {},
  onHide: () => {},
  scroll: false,
  scrollSpeed: 250,
  show: 10,
  triggerCls: '',
}

const isReady = (item: Element): boolean => item.getAttribute('data-rendered') === 'true'

/** What a list, a table and a set of blocks do differently. */
interface Kind {
  items(): JQuery
  /** The items that the trigger reveals. */
  hidden(): JQuery
  /** Items that aren't ready don't show while collapsed. */
  waits: boolean
  scrolls: boolean
  /** Where the trigger goes, and its markup around the link. */
  places(): JQuery
  trigger(attributes: string, link: string): string
}

function listOf(element: JQuery): Kind {
  const items = (): JQuery => element.find('li').not('.triggerShowMore')
  return {
    items,
    hidden: items,
    waits: true,
    scrolls: false,
    places: () => element,
    trigger: (attributes, link) => `<li ${attributes}>${link}</li>`,
  }
}

function tableOf(element: JQuery, columns: number): Kind {
  const body = (): JQuery => (element.is('table') ? element : element.children('table')).children('tbody')
  const items = (): JQuery => body().children('tr').not('.triggerShowMore')
  return {
    items,
    hidden: () => element.find('tr[data-rendered="true"]'),
    waits: true,
    scrolls: true,
    places: () => body().last(),
    trigger: (attributes, link) => `<tr ${attributes}><td colspan="${columns}">${link}</td></tr>`,
  }
}

function blocksOf(element: JQuery, target: string): Kind {
  const items = (): JQuery => element.find(target)
  return {
    items,
    hidden: items,
    waits: false,
    scrolls: true,
    places: () => items().parent(),
    trigger: (attributes, link) => `<div ${attributes}>${link}</div>`,
  }
}

/** The host's content decides how the element is toggled. */
function kindOf(element: JQuery, host: JQuery, { cols, target }: ToggleOptions): Kind | undefined {
  if (host.children('table').length) return tableOf(element, cols)
  if (host.children('li').length) return listOf(element)
  return target && host.find(target).length ? blocksOf(element, target) : undefined
}

function warn(code: number, description: string, element: JQuery): void {
  vimo.log('W', `Error code ${code} - ${description}\n${element[0]?.outerHTML}`, true)
}

function setUp(element: JQuery, options: ToggleOptions): void {
  const { ignore, show, icons, loc, triggerCls } = options
  if (ignore.length && element.parents(ignore.join()).length) return
  if (!vimo.scrollTo) warn(1, 'vimo.scrollTo is undefined, and may cause errors if scrolling is enabled.', element)
  const host = element.is('table, tr') ? element.parents('.ExtraGroupItems').first() : element
  host.attr({ 'data-vimotoggle-listener': 'init', 'data-vimotoggle-show': show, 'data-showbound': 'false' })
  const kind = kindOf(element, host, options)
  if (!kind) return warn(2, 'VIMO-Plugin vimoToggle called on unmanaged type of element.', element)

  const collapse = (): void => {
    let shown = 0
    for (const item of kind.items().toArray()) {
      const visible = shown < show && (!kind.waits || isReady(item))
      if (visible) shown++
      // Without asking the browser how each item looks now.
      item.style.display = visible ? '' : 'none'
    }
  }
  const scrollTo = (item: number): void => {
    const target = kind.items()[item]
    if (options.scroll && kind.scrolls && target) vimo.scrollTo(target, options.scrollSpeed)
  }
  const toggle = (trigger: JQuery): void => {
    const expand = trigger.attr('data-show') === 'false'
    if (expand) kind.hidden().show().attr('data-hidden', 'false')
    else collapse()
    trigger.attr('data-show', String(expand))
    trigger.find('a').attr('aria-expanded', String(expand))
    const text = trigger.find('.toggleLink').attr('vimo-lang', loc[expand ? 1 : 0])
    if (expand) options.onShow()
    else options.onHide()
    scrollTo(expand ? show - 2 : 0)
    const icon = trigger.find('.toggleIcon')
    if (icons.more) icon.toggleClass(icons.more, !expand)
    if (icons.less) icon.toggleClass(icons.less, expand)
    vimo.functions.language.parseLocales(text)
  }

  const places = kind.places()
  places.children('.triggerShowMore').remove()
  collapse()
  const count = kind.items().length
  if (count > Math.max(show, 0)) {
    const icon = icons.more ? `<i class="toggleIcon fa ${icons.more}" aria-hidden="true"></i> ` : ''
    const text = `<span class="toggleLink" vimo-lang="${loc[0]}"></span>`
    const link = `<a href="#" aria-expanded="false">${icon}${text}</a>`
    $(kind.trigger(`class="triggerShowMore ${triggerCls}" data-show="false" data-click-bound="true"`, link))
      .appendTo(places)
      .on('click', (event) => {
        // The link's address would take the customer to another page.
        event.preventDefault()
        event.stopPropagation()
        toggle($(event.currentTarget))
      })
    places.filter('tbody').attr({ 'data-rows-cnt': count, 'data-show-cnt': show })
    vimo.functions.language.parseLocales(element)
  }
  element.attr('data-showbound', 'true')
  options.onComplete(element)
}

function destroy(element: JQuery): void {
  element.find('.triggerShowMore').remove()
  element.find('[data-rendered="true"]').show().removeAttr('data-show data-hidden')
  const host = element.closest('[data-vimotoggle-listener]')
  element.removeAttr('data-showbound')
  host.removeAttr('data-vimotoggle-listener data-vimotoggle-show data-showbound')
  vimo.log(
    'L',
    [element, host].map((marked) => marked.clone().empty()[0]?.outerHTML),
  )
}

const key = 'plugin_vimoToggle'

$.fn.vimoToggle = function (options = {}) {
  for (const node of this.toArray()) {
    const element = $(node) as unknown as JQuery
    const present = element.data(key) !== undefined
    if (typeof options === 'string' && options !== 'destroy') {
      if (!present) vimo.log('L', `Unknown vimoToggle method "${options}"`)
      continue
    }
    const merged = { ...defaults, ...(typeof options === 'string' ? {} : options) }
    if (!present) element.data(key, { element, options: merged })
    if (options === 'destroy') destroy(element)
    else if (!present) setUp(element, merged)
  }
  return this
}

declare global {
  interface JQuery<TElement = HTMLElement> {
    /**
     * Shows the first items of a list, a table or a set of blocks, and a trigger that shows the others and hides them
     * again. An element is set up once; "destroy" takes the trigger away and shows every item.
     */
    vimoToggle(options?: Partial<ToggleOptions> | string): this
  }
}
