import { onCustomerLeaves } from '../customer'
import { $ } from '../dom'
import { fetchAfterwards } from '../firstScreen'
import { closeButton } from '../layout'
import { usePart } from '../parts'
import { vimo } from '../vimo'
import { fadeOut } from './motion'

/** Fetched ahead: without a link it could not be had when it is needed. */
export const clearPlace = (): Promise<typeof import('./clearPlace')> => import('./clearPlace')
fetchAfterwards(clearPlace)

type ToastType = 'success' | 'info' | 'warning' | 'error'

/** The icon of each type, and how many seconds its toasts stay: bad news takes longer to read. */
const types: Record<ToastType, [icon: string, seconds: number]> = {
  success: ['check-circle', 5],
  info: ['info-circle', 5],
  warning: ['warning', 10],
  error: ['times-circle', 10],
}

/**
 * Shows a toast and returns its element: `toastr(type, message)` or `toastr(type, title, message)`. Both texts are
 * markup, mostly an element that names a locale path; a text from outside is cleaned or escaped by the caller.
 */
function toastr(type: ToastType, text: string, second?: string): HTMLElement {
  const kind = Object.hasOwn(types, type) ? type : 'info'
  const [icon, seconds] = types[kind]
  const [title, message] = second ? [text, second] : ['', text]
  if (!$('#toast-container').length) $('<div id="toast-container" aria-live="polite"></div>').appendTo('body')
  vimo.layout.outContent(
    '#toast-container',
    /* html */ `<div class="toast toast-${kind}" role="${seconds > 5 ? 'alert' : 'status'}">
      <i class="fa fa-${icon}" aria-hidden="true"></i>
      <div class="toast-text">
        ${title && `<div class="toast-title">${title}</div>`}
        <div class="toast-message">${message}</div>
      </div>
      ${closeButton('toast')}
    </div>`,
    'prepend',
  )
  const toast = $('#toast-container').children('.toast').first().attr('data-toast-id', Date.now())
  // More than three notices would cover the page that they speak of.
  toast.siblings().slice(2).remove()
  usePart(clearPlace, ({ keepClear }) => keepClear($('#toast-container')[0]!))
  const close = (): void => void fadeOut(toast).then(() => toast.remove())
  let timer = setTimeout(close, seconds * 1000)
  toast
    .on('pointerenter focusin', () => clearTimeout(timer))
    .on('pointerleave focusout', () => {
      clearTimeout(timer)
      timer = setTimeout(close, seconds * 1000)
    })
    .on('click', '.close', close)
  return toast[0]!
}

vimo.toastr = toastr

// The notices speak of what he has done.
onCustomerLeaves(() => $('#toast-container').empty())

declare module '../vimo' {
  interface Root {
    toastr: typeof toastr
  }
}
