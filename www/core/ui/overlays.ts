import { $, type Target } from '../dom'
import { outContent } from '../layout'
import { isPhoneApp } from '../state'
import { vimo } from '../vimo'
import { fadeIn, slideUp } from './motion'

interface BlockOptions {
  /** The element to cover; the whole page without one. */
  target?: Target
  /** HTML of the text beside the spinner. */
  message?: string
  /** Only the shading. */
  noSpinner?: boolean
  iconOnly?: boolean
  textOnly?: boolean
  boxed?: boolean
  zIndex?: number
  overlayColor?: string
  opacity?: number
}

/** The speeds that callers name. */
const speeds = { fast: 200, slow: 600 }
type Speed = number | keyof typeof speeds

const overlay = (): JQuery => $('#loadingOverlay')
const messages = (): JQuery => overlay().find('[data-msg-id]')

/** The overlay over the whole page with its stack of messages: it stays up as long as one of them is left. */
export const loadingOverlay = {
  show(text?: string): number | undefined {
    // At once; an earlier slide that is still under way no longer hides it.
    void fadeIn(overlay(), 0)
    $('#pageLoading .serviceReboot').show()
    $('body').addClass('modal-open')
    return text ? loadingOverlay.msg(text) : undefined
  },
  msg(text: string, append?: boolean): number {
    const id = vimo.microtime()
    outContent(overlay().find('.messages'), `<p data-msg-id="${id}">${text}</p>`, append ? 1 : false)
    return id
  },
  hide(id?: number, speed: Speed = 'fast'): void {
    const message = messages().filter(`[data-msg-id="${id}"]`)
    if (id && message.length) message.remove()
    if (messages().length) return
    $('#pageLoading .serviceReboot').hide()
    $('body').removeClass('modal-open')
    if (overlay()[0]?.style.display !== 'none')
      void slideUp(overlay(), typeof speed === 'number' ? speed : speeds[speed])
  },
}

const spinnerImage = 'assets/css/img/loading-spinner-grey.gif'

function loadingMessage(options: BlockOptions): string {
  const { iconOnly, textOnly, boxed, message = '<span vimo-lang="system.loading.spinner">Loading...</span>' } = options
  const address = isPhoneApp() ? spinnerImage : `${vimo.cfg.cdn.userContent ?? ''}/${spinnerImage}`
  const image = textOnly ? '' : `<img class="loading-spinner" src="${address}" alt="">`
  const text = iconOnly ? '' : `<span>&nbsp;&nbsp;${message}</span>`
  return `<div class="loading-message${boxed ? ' loading-message-boxed' : ''}">${image}${text}</div>`
}

/** Covers one element, or the page, while something is under way. */
export function blockUI(options: BlockOptions = {}): void {
  const { target, noSpinner, boxed, zIndex = 1000, overlayColor = '#000' } = options
  const box = noSpinner ? '' : `<div class="blockMsg">${loadingMessage(options)}</div>`
  for (const element of $((target ?? 'body') as JQuery).toArray()) {
    lift(element)
    const cover = $(`<div class="blockUI" role="status"><div class="blockOverlay"></div>${box}</div>`)
      .toggleClass('blockPage', !target)
      .css('z-index', zIndex)
    cover.find('.blockOverlay').css({ backgroundColor: overlayColor, opacity: options.opacity || (boxed ? 0.05 : 0.1) })
    cover.find('.loading-spinner').on('error', (event) => event.currentTarget.remove())
    if (box) vimo.functions.language.parseLocales(cover)
    // The class makes the element hold its cover: to ask for its `position` would compute the styles of the page here.
    if (target) $(element).addClass('blockUIEnabled').attr('aria-busy', 'true')
    element.append(cover[0]!)
  }
}

export function unblockUI(target?: Target): void {
  for (const element of $((target ?? 'body') as JQuery).toArray()) {
    if (!lift(element) || !target) continue
    element.style.position = ''
    element.style.removeProperty('zoom')
  }
}

/** Removes the cover of exactly this element, if it has one. */
function lift(element: HTMLElement): boolean {
  $(element).removeClass('blockUIEnabled').removeAttr('aria-busy')
  const cover = $(element).children('.blockUI')
  cover.remove()
  return cover.length > 0
}

/** Covers the body of every portlet inside the element. */
function blockPortlet(element: Target, options: BlockOptions = {}): void {
  for (const body of $(element as JQuery)
    .find('.portlet-body')
    .toArray())
    blockUI({ ...options, target: body })
}

const ofLayout = {
  loadingOverlay,
  showLoadingOverlay: (): void => void loadingOverlay.show(),
  hideLoadingOverlay: (): void => loadingOverlay.hide(),
}
const ofRoot = { blockUI, unblockUI, blockPortlet }
type OfLayout = typeof ofLayout
type OfRoot = typeof ofRoot
Object.assign(vimo.layout, ofLayout)
Object.assign(vimo, ofRoot)

declare module '../vimo' {
  interface Layout extends OfLayout {}
  interface Root extends OfRoot {}
}
