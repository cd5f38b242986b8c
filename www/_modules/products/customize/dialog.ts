import { $ } from '../../../core/dom'
import { isTurnedOff } from '../../../core/rules/flags'
import { render, template } from '../../../core/templates'
import { toggle } from '../../../core/ui/visible'
import { vimo } from '../../../core/vimo'
import { afterFrame, nextTask, until } from '../../../core/wait'
import { products } from '../view'
import type { Filled } from './form/completing'
import { allergiesOf, contentOf, inSteps, insertion } from './form/content'
import { isFilling } from './form/limits'
import { hideTabs } from './form/tabs'

const dialogId = 'customizeProductModal'
/** Milliseconds for which a tap on the add button waits for what is still to come. */
const patience = 10_000

// The keyboard of a phone covers the foot of the page: the dialog, with its add button, ends above it.
window.visualViewport?.addEventListener('resize', () => {
  const { height, offsetTop, scale } = visualViewport!
  const isCovered = scale === 1 && height < innerHeight - 100
  $(`#${dialogId}`).css(isCovered ? { height, top: offsetTop } : { height: '', top: '' })
})

interface Opening {
  id: string
  /** Rows of the cart: of the customer, the current one without it, and of the line. */
  crow?: number
  irow?: number
  /** The form is for another place than the dialog: its text goes to the callback. */
  stopShow?: boolean
}

/** The page under the dialog. Whoever goes back to another one leaves the dialog too. */
let openedOn = ''
addEventListener('hashchange', () => {
  if (location.hash === openedOn) return
  $(`#${dialogId}`).modal('hide')
})

/** Opens the dialog of a product, for a line of the cart when its rows are given. */
export function show({ id, crow: customer, irow, stopShow }: Opening, cback?: Filled): void {
  const { cart } = vimo.modules
  const { mapProduct } = products.customizeModal
  vimo.log('D', 'customizeModal.mapProduct.show')
  $(`#${dialogId}`).modal('hide').remove()
  openedOn = location.hash
  cart.checkCurrentCustomerValue()
  const crow = customer ?? vimo.datas.cart.currentClient
  const pair = mapProduct.base(id)
  if (!pair.out) return vimo.log('W', `There is no product ${id} to open`)
  const line = vimo.datas.cart.customers[crow]?.items?.[irow ?? -1]
  Object.assign(pair.out, { editMode: pair.out.customizable && line?.id === id, crow, irow })
  const frame = render('productCustomizeModal', () => template.products.customizeModal.base(), pair.out)
  vimo.layout.outContent('body', frame, true)
  const dialog = $(`#${dialogId}`)
  dialog.find('.modal-header .scrolldown').on('click', () => vimo.scrollTo(dialog.find('.modal-footer'), 300))
  showKnownPicture(dialog)
  // The customer sees at once that it comes. Its picture and name are there, and its content follows while it opens.
  const open = (): void => {
    if (stopShow) return
    dialog.find('.modal-body').attr('aria-busy', 'true')
    dialog.modal('show')
    products.loadImages(dialog)
  }
  const fill = (): void => {
    const view = mapProduct.full(id, crow, irow, pair)
    if (!view) return void dialog.modal('hide')
    const bin = pair.p?.infos?.nutritionfacts ?? false
    if (bin) products.single.nutritionalFacts(bin)
    view.favoriteProductsEnabled = !isTurnedOff(vimo.datas.options.menu?.favoriteProducts?.enabled)
    const allergies = allergiesOf(view)
    const [frame, ...rows] = insertion(dialog.find('.modal-body'), contentOf(view))
    let isWanted = false
    // Whoever taps the add button before the form works needn't tap again.
    dialog.one('click.early', '.addFromModal', () => void (isWanted = true))
    const filled: Filled = (view) => {
      cback?.(view)
      dialog.off('.early')
      if (isWanted) void nextTask().then(addOnceFilled)
    }
    // The button is closed until all has come that is chosen from the start: pressed before, it would forget the tap.
    const addOnceFilled = (): void =>
      void until(
        () => !isFilling(dialog),
        { every: 50, route: openedOn, limit: patience },
        () => {
          if (dialog.is('.show') && products.customizeModal.blockAdd.init({ e: dialog }))
            dialog.find<HTMLElement>('.addFromModal')[0]?.click()
        },
      )
    const complete = (): void => {
      products.loadImages(dialog)
      mapProduct.completed({
        allergies,
        base: pair,
        bin,
        cback: filled,
        crow,
        e: dialog,
        full: view,
        id,
        irow,
        stopShow,
      })
    }
    if (stopShow) return void setTimeout(inSteps, 0, dialog, frame, ...rows, complete)
    const extras = (): JQuery => dialog.find('.itemExtras')
    const insert = (): void => {
      frame()
      if (dialog.is('[data-restoring]')) dialog.find('.editFromModal, .addFromModal').prop('disabled', true)
      toggle(extras(), false)
      hideTabs(dialog, { allergies, bin, id })
      afterFrame(() => inSteps(dialog, () => toggle(extras(), true), ...rows, complete))
    }
    // The browser lays out the dialog, what stands around the extras, and these: not all of it at once.
    afterFrame(() => inSteps(dialog, insert))
  }
  // The first time, the templates have to be read before they can be filled.
  setTimeout(inSteps, 0, dialog, open, () => void contentOf({}), fill)
  vimo.stats.track.product.view(id, 'modal')
}

/** The list has the picture already, though a small one: it fills the place until the large one comes. */
function showKnownPicture(dialog: JQuery): void {
  const holder = dialog.find('.customizeItemPicture .ProductImage')
  const id = holder.find('.ProductImageElement').attr('data-img-id')
  const known = $<HTMLElement>('[data-image-loaded="loaded"] > .ProductImageElement').filter(
    (_, { dataset }) => !!id && dataset.imgId === id,
  )[0]
  if (known) holder.css('background-image', known.style.backgroundImage)
}
