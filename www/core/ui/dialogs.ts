// What the UI kit leaves undone for hasty customers. It passes over whatever closes a dialog that still slides in, a dialog
// that makes way for another one of its kind comes back, or leaves its shade over the page, a double tap closes what it has
// opened, and a dialog over another one loses the keyboard to it, then frees the page below both.
import { $ } from '../dom'
import { holdTaps } from './still'
import 'bootstrap/js/src/modal.js'

/** What the kit knows of a dialog. Of one that a script has disposed of, it knows nothing any more. */
interface Dialog {
  _element: HTMLElement | null
  /** The shade that lies over the page. */
  _backdrop: { _isAppended: boolean; dispose(): void; hide(then: () => void): void } | null
  _scrollBar: { reset(): void }
  /** Keeps the keyboard in the dialog. */
  _focustrap: { _config: { autofocus: boolean }; activate(): void; deactivate(): void }
  _isShown: boolean
  _isTransitioning: boolean
  show(opener?: Element): void
  hide(): void
  dispose(): void
  _adjustDialog(): void
  _showElement(opener?: Element): void
}
const { prototype: dialogs } = ($.fn.modal as unknown as { Constructor: { prototype: Dialog } }).Constructor
const { show, hide, dispose, _showElement: slideIn } = dialogs

/** The last one lies on top of those of the same height. */
const shown = new Set<Dialog>()
const isGone = ({ _element }: Dialog): boolean => !_element?.isConnected
const open = (): Dialog[] => [...shown].filter((dialog) => dialog._isShown && !isGone(dialog))
/** That of a downtime lies over all others, also over those that open later. */
const heightOf = ({ _element }: Dialog): number => Number(getComputedStyle(_element!).zIndex) || 0
const onTop = (): Dialog | undefined =>
  open()
    .sort((one, other) => heightOf(one) - heightOf(other))
    .at(-1)

function clearAway(dialog: Dialog): void {
  dialog._focustrap?.deactivate()
  const { _backdrop: shade, _scrollBar: scrollBar } = dialog
  if (!shown.delete(dialog) || !shade?._isAppended) return
  shade.dispose()
  // The kit would go on to free the page, which the next dialog needs locked.
  shade.hide = () => {}
  scrollBar.reset()
  document.body.classList.remove('modal-open')
}

/** Milliseconds within which a second tap belongs to the one that has opened something. */
const doubleTap = 500
let openedAt = Number.NEGATIVE_INFINITY
addEventListener(
  'mousedown',
  (event) => {
    // The second tap of a double tap lands on the shade, which would close the dialog.
    if (performance.now() - openedAt < doubleTap && (event.target as Element).matches?.('.modal'))
      event.stopPropagation()
  },
  true,
)

/** Where the keyboard was before the latest dialog opened. */
let place: Element | null = null

dialogs.show = function (opener) {
  openedAt = performance.now()
  place = document.activeElement
  for (const dialog of shown) if (isGone(dialog)) clearAway(dialog)
  for (const dialog of open()) if (dialog !== this) dialog._focustrap.deactivate()
  shown.delete(this)
  shown.add(this)
  if (!this._isShown && this._element) void holdTaps(undefined, this._element)
  if (this._focustrap) this._focustrap._config.autofocus = true
  show.call(this, opener)
}

// The kit would take the keyboard once the dialog has slid in: what a quick customer types by then would go elsewhere.
document.addEventListener('focusin', ({ target }) => {
  for (const dialog of shown)
    if (isArriving(dialog) && dialog._element !== target && dialog._element!.contains(target as Node))
      dialog._focustrap._config.autofocus = false
})

/** Keeps the keyboard in the dialog again. It goes on where it was. */
function holdKeyboard({ _focustrap: trap }: Dialog): void {
  trap._config.autofocus = false
  trap.activate()
  trap._config.autofocus = true
}

// What opens behind another dialog would get what is typed into that one.
document.addEventListener('shown.bs.modal', ({ target }) => {
  const top = onTop()
  if (!top || top._element === target || top._isTransitioning) return
  for (const dialog of open()) dialog._focustrap.deactivate()
  holdKeyboard(top)
  ;((top._element!.contains(place) ? place : top._element) as HTMLElement).focus()
})

document.addEventListener('hidden.bs.modal', () => {
  const below = onTop()
  if (!below) return
  document.body.classList.add('modal-open')
  if (!below._isTransitioning) holdKeyboard(below)
})

dialogs._showElement = function (opener) {
  if (!isGone(this)) return slideIn.call(this, opener)
  clearAway(this)
  // Its slide never ends: what waits for that would keep the dialog for ever.
  this._isTransitioning = this._isShown = false
}

/** The dialog is still sliding in and hasn't taken the focus yet. */
const isArriving = (dialog: Dialog): boolean => dialog._isShown && dialog._isTransitioning && !isGone(dialog)

dialogs.hide = function () {
  if (isArriving(this)) this._element!.addEventListener('shown.bs.modal', () => hide.call(this), { once: true })
  else hide.call(this)
}

// The kit would free the page for which another dialog is open, and no longer fit that one into the window.
dialogs.dispose = function () {
  if (!open().length) clearAway(this)
  dispose.call(this)
}
addEventListener('resize', () => {
  for (const dialog of open()) if (!dialog._isTransitioning) dialog._adjustDialog()
})

addEventListener(
  'keydown',
  (event) => {
    const dialog = event.key === 'Escape' && [...shown].find(isArriving)?._element
    if (!dialog || dialog.contains(event.target as Node)) return
    event.stopPropagation()
    dialog.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  },
  true,
)
