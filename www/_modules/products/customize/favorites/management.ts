/*
 * Carries a favourite from the form of a product to the server and back into the page. For saving,
 * the product is awaited, its form is read into one object, and the naming dialog takes that
 * object through to the request. Removal starts at a confirmed button and also ends in a request.
 * In both cases the user's list in vimo.datas changes only once the server has answered; then the
 * index is rebuilt before hearts and the favourites page are redrawn. One timer is shared by
 * sending and answering.
 */
import { $ } from '../../../../core/dom'
import { pointOut } from '../../../../core/forms/dom'
import { textOf } from '../../../../core/markup'
import { beginAt, dialog } from '../../../../core/page/dialog'
import type { ProductRecord } from '../../../../core/records'
import { request } from '../../../../core/request'
import { isTurnedOff } from '../../../../core/rules/flags'
import { render, template } from '../../../../core/templates'
import { slideUp } from '../../../../core/ui/motion'
import { vimo } from '../../../../core/vimo'
import { inSlices } from '../../../../core/wait'
import { unitsOf } from '../../../cart/rules/stock'
import type { FavoriteRecord } from '../../protocol'
import { productAt } from '../../status'
import { heldProduct } from '../../store'
import { products } from '../../view'
import { namedProducts, whenCome } from '../../waiting'
import { formOf } from '../container'
import type { BuilderForm, ProductForm } from '../rules/choices'
import { confirmRemoval } from './confirm'
import { builderIn, type Customization, customizationIn } from './fcts'
import { inWords, nameOf } from './words'

const naming = (): JQuery => $('#saveFavoriteProduct')
const controls = 'input, button'
/** The server says nothing of a favourite that it couldn't keep: after so many milliseconds the customer may try again. */
const patience = 15_000

/** What is chosen for the product in the form that the customer sees; nothing where he sees none. */
function customizationOf(product: ProductRecord): Customization {
  // False and an empty list differ: customizationIn gives an empty list where the product has
  // groups but nothing is ticked in them. The page of favourites tells the two apart when it adds
  // one to the cart. Without a form there is no qty either.
  const plain: Customization = {
    id: product.id,
    name: nameOf(product.id),
    builder: false,
    _extras: false,
    _inclusions: false,
    _halfnhalf: false,
    custom: false,
    secondHalf: false,
    extras: false,
    halfnhalf: false,
    inclusions: false,
  }
  const form = formOf(product.id)
  if (!form.length) return plain
  const fields = vimo.forms.read(form) as { product?: ProductForm; builder?: BuilderForm }
  const qty = unitsOf(form.find('.builderQty').val())
  // The fields of a builder win over those of a product. The number from .builderQty counts only
  // here, as a product brings its own qty out of customizationIn.
  if (fields.builder) return { ...plain, qty, builder: builderIn(fields.builder), custom: true }
  const chosen = customizationIn(fields.product ?? {})
  return { ...plain, ...chosen, ...inWords(product.id, chosen) }
}

/** Asks under which name the product is to be kept as it is chosen now. */
function save(_control: unknown, id: string): void {
  openNaming.close()
  // Taken once, at the click, so that both waits below get the same route even if the hash changes
  // between them.
  const here = { route: location.hash }
  const name = (): void => {
    const product = heldProduct(id)
    if (!product) return
    vimo.log(`Saving favorite product (id=${id})`)
    // Read when the product has come, not at the click. The dialog shows this object and submit
    // sends it, so later changes in the form don't reach the favourite.
    const saved = customizationOf(product)
    const { _extras, _inclusions, secondHalf } = saved
    // The products that its words name.
    whenCome(namedProducts({ _extras, _inclusions, secondHalf }), () => openNaming(saved), here)
  }
  whenCome([id], name, here)
}

const openNaming = dialog({
  markup: (saved: Customization) => render('favProdModal', () => template.products.favoriteProducts.modal(), saved),
  bind(element, saved) {
    beginAt(element, 'input')
    element
      .on('click', '.markAsFavorite', () => submit(saved))
      .on('keydown', 'input', (event) => {
        // Other keys go on into the field. Enter saves like the button does, and its default, such
        // as sending a surrounding form, is held back.
        if (event.key !== 'Enter') return
        event.preventDefault()
        submit(saved)
      })
  },
})

let timer: ReturnType<typeof setTimeout> | undefined

function submit(saved: Customization): void {
  const { user } = vimo.datas
  const field = naming().find<HTMLInputElement>('[name="favoriteProducts.alias"]')
  // Trimmed before it is measured: " a " counts as one character and is refused, " ab " is kept as
  // "ab".
  const alias = String(field.val() ?? '').trim()
  if (alias.length < 2) return pointOut(field, textOf('products.favoriteProducts.modal.short'))
  if (!user?.id) return
  const datas = { alias, id: saved.id, data: { ...saved, alias }, user: user.id, siteid: vimo.cfg.site.id }
  // A timer left from an earlier try would otherwise show "failed" in the middle of this one.
  clearTimeout(timer)
  const isSent = request('products/saveFavorite', datas, undefined, 'once')
  // A request that didn't go out shows as failed at once and starts no timer, so the customer can
  // try again straight away.
  showState(isSent ? 'sending' : 'failed')
  if (!isSent) return
  vimo.log('I', `Product marked as favorite ${JSON.stringify(datas)}`)
  // The last argument is handed on to showState: without an answer within 15 seconds the controls
  // work again and the message appears.
  timer = setTimeout(showState, patience, 'failed')
  report('favoriteProductAdded', saved.id, { custom: saved.custom })
}

function showState(state: 'sending' | 'failed'): void {
  naming()
    .find(controls)
    .prop('disabled', state === 'sending')
  naming()
    .find('.favoriteNotSaved')
    .toggle(state === 'failed')
}

function report(event: string, id: string, more: object = {}): void {
  const { codepos = '', defaultname = '' } = productAt(id) ?? {}
  vimo.stats.track.event({ event, codepos, name: defaultname, id, ...more })
}

/** The server has kept a favourite. */
function saveReturn(favorite: FavoriteRecord): void {
  const { favoriteProducts } = products
  const { user } = vimo.datas
  if (!user) return
  // A favourite with a known id replaces the old one and moves to the end of the list, so an id is
  // never in it twice through this path.
  const others = (user.favoriteProducts ?? []).filter(({ id }) => id !== favorite.id)
  user.favoriteProducts = [...others, favorite]
  favoriteProducts.rebuildIndexArray()
  // The dialog may by now be open for another product. Then this set is empty, the timer runs on,
  // and the calls on it below do nothing.
  const asked = naming().filter((_, { dataset }) => dataset.id === favorite.productid)
  if (asked.length) clearTimeout(timer)
  asked.modal('hide')
  // Undoes what showState did on sending.
  asked.find(controls).prop('disabled', false)
  const hearts = $('.favProducts').filter((_, { dataset }) => dataset.productid === favorite.productid)
  // Only empty hearts are found, so the toggle swaps both classes on them and leaves hearts that
  // are already full alone.
  hearts.find('.fa-heart-o').toggleClass('fa-heart-o fa-heart')
  showChange(favorite.productid)
}

function showChange(product: string): void {
  const { favoriteProducts } = products
  favoriteProducts.management.renderItemBtn(product)
  // An element that isn't displayed has no client rects, so the page of favourites is loaded again
  // only while it is on the screen.
  if (document.querySelector('#favoriteProductsPage')?.getClientRects().length) favoriteProducts.load()
}

const remove = {
  /** Makes the buttons ask before they take a favourite away. */
  init(buttons: JQuery): void {
    for (const button of buttons.toArray()) {
      const id = button.closest<HTMLElement>('[data-favoriteproduct]')?.dataset.favoriteproduct ?? ''
      confirmRemoval(button, () => products.favoriteProducts.management.remove.onConfirm(id))
    }
  },

  // Changes nothing in the page: the row stays until the server's answer reaches confirmed.
  onConfirm(id: string): void {
    request('products/deleteFavorite', { id, siteid: vimo.cfg.site.id, user: vimo.datas.user?.id ?? '' })
  },

  /** The server has taken a favourite away. */
  async confirmed({ id }: { id: string }): Promise<void> {
    const rows = $('[data-favoriteproduct]').filter((_, { dataset }) => dataset.favoriteproduct === id)
    // Awaited first, because showChange may load the whole page again and would cut the movement
    // short.
    await slideUp(rows)
    const favorite = vimo.datas.user?.favoriteProducts?.find((one) => one.id === id)
    if (!favorite) return
    // The record stays in the list and is only marked: the page of favourites skips those whose
    // active isn't on.
    favorite.active = 0
    report('favoriteProductRemoved', favorite.productid)
    products.favoriteProducts.rebuildIndexArray()
    showChange(favorite.productid)
  },
}

/** Draws the heart of a product in its list: a drop-down where there are favourites. */
function renderItemBtn(id: string): void {
  const item = $('#productsPage .ProductsList .ItemContainer').filter((_, { dataset }) => dataset.productid === id)
  if (!item.length) return
  whenCome([id], () => {
    const view = products._format(id)
    if (!view) return
    const { options, user } = vimo.datas
    const favoriteProductsEnabled = !isTurnedOff(options.menu?.favoriteProducts?.enabled)
    const text = (): string => template.products.buttons.favorite()
    const html = render('productsFavBtn', text, { ...view, user, isGuest: false, favoriteProductsEnabled })
    vimo.layout.outContent(item.find('.favoriteBtnPlaceholder'), html, 'replaceWith')
    // The button has just been put into the page, so its events are bound after outContent and not
    // before.
    products.bindListItemEvents.favorites(item)
    products.bindFavBtn(item)
  })
}

export const management = { save, saveReturn, remove, renderItemBtn }

/** Follows favourites that come after the page. */
export function refresh(): void {
  const { favoriteProducts } = products
  // Without a user this is an empty set, and only items lacking a button count as stale.
  const kept = new Set(vimo.datas.user?.favoriteProductsArray)
  // Items that were drawn before a customer was known have no heart at all.
  const isStale = (item: HTMLElement): boolean =>
    kept.has(item.dataset.productid ?? '') || !item.querySelector('.favoriteBtnPlaceholder .btn')
  const items = $('#productsPage .ProductsList .ItemContainer').toArray().filter(isStale)
  inSlices(items, ({ dataset }) => favoriteProducts.management.renderItemBtn(dataset.productid ?? ''))
  if (document.querySelector('#favoriteProductsPage')?.getClientRects().length) favoriteProducts.load()
}
