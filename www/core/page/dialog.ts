import { onCustomerLeaves } from '../customer'
import { $ } from '../dom'
import { icon, textOf } from '../markup'
import { vimo } from '../vimo'
import { type Truth, until } from '../wait'
import type { Undo } from './screen'

/** A dialog: what it waits for, what it shows, and what the customer does there. */
interface Dialog<Parts extends unknown[]> {
  /** All that it shows is there. Asks for what is missing; when that never comes, a notice takes the dialog's place. */
  isReady?(...parts: Parts): Truth
  /** The whole dialog, as `template.modal` or `vimo.layout.modal` writes it. */
  markup(...parts: Parts): string
  /** Binds the listeners. Those on the dialog go with it; for all else it returns the undo. */
  bind?(dialog: JQuery, ...parts: Parts): Undo
  /** The customer has closed it, or its last step has. */
  closed?(...parts: Parts): void
  /** It belongs to no page: it stays open when the customer goes on to another one. */
  stays?: boolean
  /** While this is true nothing closes it: neither the customer, nor a sign-out, nor a script. */
  isHeld?(...parts: Parts): Truth
}

/** What opens a dialog. */
interface OpenDialog<Parts extends unknown[]> {
  (...parts: Parts): void
  isOpen(): boolean
  close(): void
}

/**
 * The keyboard begins at the first of these fields that shows. Whoever has begun at another one while the dialog slid in stays
 * there.
 */
export function beginAt(dialog: JQuery, fields: string): void {
  dialog.on('shown.bs.modal', () => {
    if (dialog.find(':focus').length) return
    const shown = dialog.find<HTMLElement>(fields).filter((_, field) => field.getClientRects().length > 0)
    shown.first().trigger('focus')
  })
}

const dialogIn = (markup: JQuery): JQuery => markup.filter('.modal').add(markup.find('.modal')).first()

/** Milliseconds for which a dialog waits for what it shows. */
const limit = 20_000

/** Makes the function that opens a dialog. One of its kind is open at a time. */
export function dialog<Parts extends unknown[]>(own: Dialog<Parts>): OpenDialog<Parts> {
  let element: JQuery | undefined
  /** All that the open dialog has brought into the page: a merchant's template may stand around it, or bring its own styles. */
  let brought: JQuery | undefined
  let stopWaiting: (() => void) | undefined
  /** Ends what the open dialog has bound beyond its own elements. */
  let release = (): void => {}

  const close = (): void => {
    stopWaiting?.()
    element?.modal('hide')
  }
  const show = (parts: Parts): void => {
    release()
    brought?.remove()
    const html = own.markup(...parts).trim()
    const id = dialogIn($($.parseHTML(html, document) as HTMLElement[])).attr('id')
    document.getElementById(id ?? '')?.remove()
    const before = $('body').children()
    vimo.layout.outContent('body', html, true)
    const all = $('body').children().not(before)
    const shown = dialogIn(all)
    brought = all
    element = shown
    const undo = own.bind?.(shown, ...parts)
    // The `hashchange` of the step to this page may still come.
    const { hash } = location
    const follow = (): void => void (location.hash !== hash && close())
    if (!own.stays) addEventListener('hashchange', follow)
    release = () => {
      release = () => {}
      removeEventListener('hashchange', follow)
      undo?.()
    }
    if (own.isHeld)
      shown
        .on('hide.bs.modal', (event) => void (own.isHeld!(...parts) && event.preventDefault()))
        .modal({ backdrop: 'static', keyboard: false })
    // Runs after the library's listeners, which bring the focus back: `closed` finds it there.
    shown[0]!.addEventListener('hidden.bs.modal', ({ target }) => {
      if (target !== shown[0]) return
      all.remove()
      // Another one of its kind may have taken its place.
      if (element === shown) {
        element = undefined
        release()
      }
      own.closed?.(...parts)
    })
    shown.modal('show')
  }
  onCustomerLeaves(close)

  const open = (...parts: Parts): void => {
    stopWaiting?.()
    const isReady = (): Truth => !own.isReady || own.isReady(...parts)
    const wait = { every: 100, route: location.hash, limit }
    stopWaiting = until(
      isReady,
      wait,
      () => show(parts),
      () => vimo.toastr('error', textOf('system.unavailable.dialog')),
    )
  }
  return Object.assign(open, { isOpen: () => Boolean(element?.[0]?.isConnected), close })
}

/** A question with two answers. Whoever closes it says no. */
export interface Question {
  /** Markup, as the next ones. */
  title: string
  text?: string
  yes?: string
  no?: string
  /** The step can't be undone. */
  isDangerous?: boolean
}

let answer = false
let settle: ((answer: boolean) => void) | undefined
const openQuestion = dialog({
  markup: ({ title, text = '', yes, no, isDangerous }: Question) =>
    vimo.layout.modal({
      id: 'questionModal',
      title,
      body: text,
      closeBtn: { label: no ?? textOf('system.no') },
      btns: `<button type="button" class="btn btn-${isDangerous ? 'danger' : 'primary'} yesBtn">${icon('check')} ${yes ?? textOf('system.yes')}</button>`,
    }),
  bind(element) {
    answer = false
    element.on('click', '.yesBtn', () => {
      answer = true
      element.modal('hide')
    })
  },
  closed: () => settle?.(answer),
})

/** Asks the customer: `if (await question({ title: textOf('account.cards.deleteCard.title') })) …`. */
export function question(asked: Question): Promise<boolean> {
  settle?.(false)
  return new Promise((resolve) => {
    settle = resolve
    openQuestion(asked)
  })
}
