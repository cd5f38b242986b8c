import { $ } from '../../../../core/dom'
import { isOn } from '../../../../core/rules/flags'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import type { NutritionFacts, ProductInfos } from '../../protocol'
import { products } from '../../view'
import { contentOf, inSteps, insertion } from './content'
import { pageInclusions } from './paging'
import { offersOf } from './renewing'
import { formAround, innerForm } from './rows'
import { hideTabs } from './tabs'
import type { DialogView, ProductPair } from './views'
import { hasHalvesAlways } from './views'

/** Gets the view of a form that has been filled. */
export type Filled = (view: DialogView) => void

interface Completion {
  allergies: ProductInfos['allergies'] | false
  base: ProductPair
  /** Nutrition facts. */
  bin: NutritionFacts | false
  cback?: Filled | false
  crow?: number
  /** Nothing but the pane for the choices. */
  customizeOnly?: boolean
  /** The element that holds the form. */
  e: JQuery
  full: DialogView
  id: string
  irow?: number
  path?: string
  stopShow?: boolean
  onRenderDone?: () => void
}

/** Fills and binds the form of a product, wherever it stands. What comes later relies on what came before. */
export function completed(vars: Completion): void {
  const { base, cback, e, full: view, id, path, stopShow } = vars
  const { customizeModal } = products
  if (path) view.path = path
  view.hideCheckbox = hasHalvesAlways()
  const banner = $('.custom-product-banner').filter(
    (_, slot) => slot.closest<HTMLElement>('.productPage')?.dataset.id === id,
  )
  if (banner.length) {
    const { productPage } = template.products
    vimo.layout.outContent(
      banner,
      render('customProductBanner', () => productPage.customProductBanner(), view, products._tpls),
    )
  }
  if (!path && base.p) formAround(e).data('offers', offersOf(base.p))
  const steps = [
    (): void => {
      hideTabs(e, vars)
      // Whoever has closed it by now doesn't get it again while its shade still fades.
      if (!stopShow && !e.attr('aria-hidden')) e.modal('show')
    },
    () => void products.single.loadExtras(e, id),
    () => customizeModal.bindFields?.(e),
    () => {
      if (!view.customizable) addButtons(id)
      if (!path) pageInclusions(e, id, base.p)
      customizeModal.blockAdd?.init({ e })
      if (cback) cback(view)
      customizeModal.mapProduct.bindModal(e)
      e.find('.modal-body').removeAttr('aria-busy')
      if (Array.isArray(view.upsellers) && view.upsellers.length) products.single.load(view.upsellers)
      setTimeout(finish, 100, vars)
      // What is sold out stays closed.
      e.find('option').not('[vimo-instock="0"]').prop('disabled', false)
      // A list whose choices were all disabled has none chosen.
      for (const list of e.find('select').toArray()) if (list.selectedIndex < 0) list.selectedIndex = 0
    },
  ]
  const goOn = (): void => inSteps(e, ...steps)
  setTimeout(() => (stopShow ? fillPlace(vars, goOn) : goOn()), 10)
}

/** Puts the form into a place that has buttons and tabs of its own. */
function fillPlace({ customizeOnly, e, full: view }: Completion, then: () => void): void {
  if (customizeOnly) view.tabName = 'inclusionCustomizationTab'
  view.html = customizeOnly
    ? render('customizeTab', () => template.products.customizeModal._customizable(), view)
    : contentOf(view)
  const panes = ['nutritional', 'allergies', 'gallery', 'infos'].map((name) => `#customizeProductModal_tab_${name}`)
  const [frame, ...rows] = insertion(e, view.html)
  const insert = (): void => {
    frame()
    // At once: another quantity of the product would be taken for its own.
    e.find(['.nav-tabs', '.priceAndButtons', ...panes].join()).remove()
  }
  setTimeout(inSteps, 0, e, insert, ...rows, then)
}

/** A product without choices, among the products of a category, gets a foot of its own. */
function addButtons(id: string): void {
  // A form with a foot has its buttons there.
  const places = $('.customizeModalWrapper:not(:has(.productCustomizePageFooter))').filter(
    (_, { dataset }) => dataset.id === id,
  )
  if (!places.length) return
  const buttons = render('addBtn', () => template.products.customizeModal._dry.priceAndButtons(), {
    id,
    isAvailable: true,
  })
  vimo.layout.outContent(places, buttons)
  setTimeout(() => {
    const { addToCart } = products
    places
      .find('.addFromModal')
      .off('click')
      .on('click', () => addToCart.build.item({ id, customized: true, cback: addToCart.isListed }))
  }, 100)
}

function finish(vars: Completion): void {
  const { base, e, full: view, onRenderDone } = vars
  products.customizeModal.mapProduct.limits({ e, item: base.p })
  for (const list of e.find('.ExtraGroupItems').toArray())
    list.dataset.toReceive = String(list.querySelectorAll('tr[data-id]').length)
  setTimeout(() => {
    products.loadImages(e)
    if (view.hideCheckbox) e.find('.hideCheckbox .moonboys').removeClass('hidden').show()
    e.find('option[value="choose_option"]').prop('disabled', true)
    onRenderDone?.()
  }, 500)
}

/** Sets how many units of an extra can be chosen at most. */
export function limits({ e, item }: { e: JQuery; item?: ProductPair['p'] }): void {
  if (!isOn(item?.extras?.enabled)) return
  for (const [number, group] of (item?.extras?.groups ?? []).entries()) {
    const most = Number.parseInt(String(group?.maxUnitQty), 10)
    if (!(most > 0)) continue
    e.find(`.itemExtrasGroup[data-group="${number}"]`)
      .filter((_, element) => !$(element).parentsUntil(e).is(innerForm))
      .find('.itemExtraQty [data-field="qty"]')
      .attr('max', most)
  }
}
