import { onPageClick } from '../../../../core/clicks'
import { $, counterpartOf } from '../../../../core/dom'
import { byId, names, within } from '../../names'

// The page is drawn anew under the hands of whoever changes the order: what he has before him stays.

/** Shows again at once the pictures that have loaded. */
function keepPictures(page: HTMLElement): () => void {
  const shown = new Map<string | undefined, string>()
  for (const { dataset, style } of $(page).find('[data-image-loaded="loaded"] > .ProductImageElement').toArray())
    shown.set(dataset.imgId, style.backgroundImage)
  return () => {
    for (const picture of $(`#${names.fullCart} .ItemContainer .ProductImageElement`).toArray()) {
      const address = shown.get(picture.dataset.imgId)
      if (!address) continue
      picture.style.backgroundImage = address
      picture.parentElement!.dataset.imageLoaded = 'loaded'
      $(picture).siblings().remove()
    }
  }
}

/** The suggestions stand until the server has others. */
function keepSuggestions(page: HTMLElement): () => void {
  const place = '.smartComplements .vimoPanelBody'
  const suggestions = $(page).find(place).children().detach()
  return () => void $(`#${names.fullCart} ${place}`).append(suggestions)
}

/** A menu stays open as long as the lines stand where they were: another one's would act on another line. */
function keepMenu(page: HTMLElement): () => void {
  const opener = page.querySelector('.menuButton.show')
  if (!opener) return () => {}
  const { activeElement } = document
  const lists = page.querySelectorAll('.dropdown-submenu.open')
  const lines = linesOf(page)
  return () => {
    if (linesOf(document.getElementById(names.fullCart)!) !== lines) return
    $(counterpartOf(opener) as HTMLElement).dropdown('show')
    for (const list of lists) counterpartOf(list).classList.add('open')
    const entry = activeElement && counterpartOf(activeElement)
    if (entry instanceof HTMLElement) entry.focus({ preventScroll: true })
  }
}

const linesOf = (page: HTMLElement): string =>
  $(page)
    .find(`[${names.itemRow}]`)
    .toArray()
    .map((line) => $(line).closest(`[${names.customer}]`).attr(names.customer) + line.getAttribute(names.product)!)
    .join()

/** Call it before the page is drawn anew, and what it returns when it is there. */
export function keepPage(): () => void {
  const page = document.getElementById(names.fullCart)
  if (!page) return () => {}
  // The keyboard finds its line again by its place: one that fades out has none any more.
  $(page).find(within('customerPanel', 'item')).not(`[${names.itemRow}]`).remove()
  const putBack = [keepPictures(page), keepSuggestions(page), keepMenu(page)]
  return () => {
    for (const put of putBack) put()
  }
}

/** Milliseconds in which the order is drawn and worked out after a suggestion was tapped. */
const patience = 4000
let chosenAt = Number.NEGATIVE_INFINITY
let letGo = (): void => {}
onPageClick(`${byId('fullCart')} .smartComplements`, () => {
  chosenAt = performance.now()
})
for (const hand of ['wheel', 'touchstart', 'keydown']) addEventListener(hand, () => letGo(), { passive: true })

/** Whoever adds a suggestion goes on with the next one: its line comes in above them, and they stay where they are. */
export function keepSuggestionsInPlace(change: () => void): void {
  const top = (): number => $('.smartComplements')[0]?.getBoundingClientRect().top ?? 0
  const former = top()
  change()
  letGo()
  const left = chosenAt + patience - performance.now()
  if (left <= 0) return
  const stay = (): void => scrollBy({ top: top() - former, behavior: 'instant' })
  stay()
  // Discounts and notices come with the refresh.
  const sizes = new ResizeObserver(stay)
  sizes.observe($(byId('fullCart'))[0]!)
  const timer = setTimeout(() => letGo(), left)
  letGo = () => {
    clearTimeout(timer)
    sizes.disconnect()
  }
}
