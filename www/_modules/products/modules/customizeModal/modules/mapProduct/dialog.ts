import { $ } from '../../../../../../core/dom'
import { join } from '../../../../../../core/late'
import { icon, textOf } from '../../../../../../core/markup'
import type { CartItem } from '../../../../../../core/records'
import { isOn, isTurnedOff, type Switch } from '../../../../../../core/rules/flags'
import { render, template } from '../../../../../../core/templates'
import { vimo } from '../../../../../../core/vimo'
import { inSlices, until } from '../../../../../../core/wait'
import type { NutritionFacts, ProductInfos } from '../../../../protocol'
import { productAt } from '../../../../status'
import { innerForm } from '../../rows'
import type { DialogView, ProductPair } from './mapProduct'
import { pageInclusions } from './paging'
import './upsellers'
import { hasHalvesAlways } from './views'

const dialogId = 'customizeProductModal'
const placeholder = 'option[value="choose_option"]'

type Filled = (view: DialogView) => void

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
  const dialog = $(`#${dialogId}`)
  const close = (): void => void dialog.modal('hide')
  // While it opens, it can't be closed.
  dialog.one('shown.bs.modal', close)
  close()
})

/** Opens the dialog of a product, for a line of the cart when its rows are given. */
function show({ id, crow: customer, irow, stopShow }: Opening, cback?: Filled): void {
  const { cart, products } = vimo.modules
  const { mapProduct } = products.customizeModal
  vimo.log('D', 'customizeModal.mapProduct.show')
  takeAway($(`#${dialogId}`))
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
  const fill = (): void => {
    const view = mapProduct.full(id, crow, irow, pair)
    if (!view) return
    const bin = pair.p?.infos?.nutritionfacts ?? false
    if (bin) products.single.nutritionalFacts(bin)
    view.favoriteProductsEnabled = !isTurnedOff(vimo.datas.options.menu?.favoriteProducts?.enabled)
    const allergies = allergiesOf(view)
    insert(dialog.find('.modal-body'), contentOf(view), () => {
      products.loadImages(dialog)
      mapProduct.completed({ allergies, base: pair, bin, cback, crow, e: dialog, full: view, id, irow, stopShow })
    })
  }
  // The first time, to read the templates takes longer than to fill them.
  setTimeout(inSteps, 10, dialog, () => void contentOf({}), fill)
  vimo.stats.track?.product?.view?.(id, 'modal')
}

/** On a slow phone each step has a task of its own. They end with the form: the customer may have opened another one. */
export function inSteps(e: JQuery, ...steps: (() => void)[]): void {
  inSlices(steps, (step) => {
    if (e[0]?.isConnected) step()
  })
}

/** Puts the content of a form into its place: the rows of each group of extras by themselves, for there may be hundreds. */
function insert(place: JQuery, content: string, then: () => void): void {
  const groups: string[] = []
  const frame = content.replace(
    /(<table class="table extrasTable"[^>]*><tbody>)(.*?)(?=<\/tbody>)/gs,
    (_, start, rows) => {
      groups.push(rows)
      return start
    },
  )
  const fill = (rows: string, index: number) => (): void =>
    vimo.layout.outContent(place.find('.extrasTable > tbody').eq(index), rows)
  setTimeout(inSteps, 0, place, () => vimo.layout.outContent(place, frame), ...groups.map(fill), then)
}

const contentOf = (view: Partial<DialogView>): string =>
  render('customizeProductModalContent', () => template.products.customizeModal.content(), view)

const allergiesOf = ({ infos }: DialogView): ProductInfos['allergies'] | false => (infos ? infos.allergies : false)

/** Removes a dialog at once, with what it has done to the page. */
function takeAway(dialog: JQuery): void {
  if (!dialog.length) return
  dialog.modal('dispose').remove()
  if (document.querySelector('.modal.show')) return
  $('body').removeClass('modal-open').css({ overflow: '', paddingRight: '' })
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

interface Completion {
  allergies: ProductInfos['allergies'] | false
  base: ProductPair
  /** Nutrition facts. */
  bin: NutritionFacts | false
  cback?: Filled | false
  crow?: number
  /** Nothing but the pane for the choices. */
  customizeOnly?: boolean
  /** Where the form stands. */
  e: JQuery
  full: DialogView
  id: string
  irow?: number
  path?: string
  stopShow?: boolean
  onRenderDone?: () => void
}

/** Fills and binds the form of a product, wherever it stands. What comes later relies on what came before. */
function completed(vars: Completion): void {
  const { base, cback, e, full: view, id, path, stopShow } = vars
  const { products } = vimo.modules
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
  const steps = [
    (): void => {
      hideTabs(vars)
      if (!stopShow) e.modal('show')
    },
    () => void products.single.loadExtras(e, id),
    () => customizeModal.bindFields?.(e),
    () => {
      if (!view.customizable) addButtons(id)
      if (!path) pageInclusions(e, id, base.p)
      customizeModal.blockAdd?.init({ item: base.p })
      if (cback) cback(view)
      customizeModal.mapProduct.bindModal(e)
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
  const panes = ['nutritional', 'allergies', 'gallery', 'infos'].map((name) => `#${dialogId}_tab_${name}`)
  insert(e, view.html, () => {
    e.find(['.nav-tabs', '.priceAndButtons', ...panes].join()).remove()
    then()
  })
}

/** Product, branch and site let their customers see nutrition facts. */
export function showsNutrition(id: string): boolean {
  const { branchs, cart, options } = vimo.datas
  const facts = productAt(id)?.infos?.nutritionfacts as { enabled?: unknown } | undefined
  const switches = [
    facts?.enabled,
    branchs[cart.branch ?? '']?.configs?.display?.nutritionfacts?.enabled,
    options.configs?.menu?.nutritionfacts?.enabled,
  ]
  return !switches.some(isTurnedOff)
}

/** Leaves the tabs that have something to say. */
function hideTabs({ allergies, bin, e, id }: Completion): void {
  const tabs = e.find('.nav-tabs')
  if (!bin || !showsNutrition(id)) tabs.find('.nutritional').hide()
  if (!allergies) tabs.find('.allergies').hide()
  if (!isOn(vimo.datas.options.menu?.infosModal?.enabled)) tabs.hide()
}

/** A product without choices, among the products of a category, gets a foot of its own. */
function addButtons(id: string): void {
  // A place with a foot gets them there.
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
    const { addToCart } = vimo.modules.products
    places
      .find('.addFromModal')
      .off('click')
      .on('click', () => addToCart.build.item({ id, customized: true, cback: addToCart.isListed }))
  }, 100)
}

function finish(vars: Completion): void {
  const { base, e, full: view, onRenderDone } = vars
  const { products } = vimo.modules
  products.customizeModal.mapProduct.limits({ e, item: base.p })
  for (const list of e.find('.ExtraGroupItems').toArray())
    list.dataset.toReceive = String(list.querySelectorAll('tr[data-id]').length)
  setTimeout(() => {
    products.loadImages(e)
    if (view.hideCheckbox) e.find('.hideCheckbox .moonboys').removeClass('hidden').show()
    e.find(placeholder).prop('disabled', true)
    onRenderDone?.()
  }, 500)
}

/** A control of the form with what it does. Binding again replaces it. */
function bind(e: JQuery, selector: string, event: string, act: (control: JQuery) => void): void {
  e.find(selector)
    .off(`${event}.product`)
    .on(`${event}.product`, ({ currentTarget }) => act($(currentTarget)))
}

function bindModal(e: JQuery): void {
  const { products } = vimo.modules
  const { inclusionChanged } = products.customizeModal.mapProduct
  vimo.modules.cart.checkCurrentCustomerValue()
  bind(e, '.addFromModal', 'click', (button) => add(button, e))
  bind(e, '.editFromModal', 'click', (button) => {
    const row = (name: string): number => Number(button.attr(name) || e.attr(name) || 0)
    products.addToCart.edit.fromModal(button.attr('data-productid') ?? '', row('data-crow'), row('data-irow'))
  })
  bind(e, '.gallery .ProductImageElement', 'click', (image) =>
    products.lightbox(image.attr('light-gallery') ?? '', image.attr('data-index')),
  )
  bind(e, '.favProducts', 'click', (button) =>
    products.favoriteProducts.management.save(button, button.attr('data-productid') ?? ''),
  )
  bind(e, '.showExtras button', 'click', (button) => {
    button.closest('.showExtras').hide()
    e.find('.itemExtrasGroup.hiddenExtra').removeClass('hiddenExtra').show()
  })
  bind(e, '.showMissing', 'click', () =>
    vimo.scrollTo(e.find('.itemInclusionsGroup:has([data-blockadd-valid="false"])'), 300),
  )
  bind(e, '.itemInclusionsGroup .inclusionSelection', 'change', inclusionChanged)
  // Some choices are made from the start.
  for (const select of e.find('.itemInclusionsGroup .inclusionSelection').toArray()) inclusionChanged(select)
  products.minQtyOne(e.find('input[type="number"]'))
}

/** Puts an item in place of the line at a row of a customer; behind the last one, when there is none. */
export function putAt(item: CartItem, irow: number, crow: number): void {
  const { cart } = vimo.modules
  const items = vimo.datas.cart.customers[crow]?.items
  if (!items) return
  items.splice(irow, 1, structuredClone(item))
  cart.calculate.calculate()
  cart.side?.display({ force: true })
  cart.update()
}

/** Puts the product into the cart as it is chosen, or changes the line that the button names, and says so for a moment. */
export function add(button: JQuery, e: JQuery): void {
  const { addToCart, customizeModal } = vimo.modules.products
  const content = button.html()
  const restore = (): void => {
    // The customer may read another language by now.
    vimo.layout.outContent(button, content)
    button.removeAttr('data-busy').prop('disabled', false)
    // A button that can't be pressed loses the keyboard.
    if (document.activeElement === document.body) button[0]?.focus({ preventScroll: true })
    customizeModal.blockAdd.init({ e })
  }
  // Nothing that is chosen meanwhile lets it be pressed again.
  button.attr('data-busy', 'true').prop('disabled', true)
  // A product that never comes leaves the button alone.
  const patience = setTimeout(restore, 30_000)
  addToCart.build.item({
    id: button.attr('data-productid'),
    customized: true,
    form: e,
    cback(item) {
      clearTimeout(patience)
      if (button.attr('data-action') === 'update') putAt(item, Number(button.attr('irow')), Number(button.attr('crow')))
      else addToCart.isListed(item)
      const complements = e.find('.productUpsellers').filter((_, { offsetWidth }) => offsetWidth > 0)
      if (complements.length) vimo.scrollTo(complements, 300)
      else vimo.scrollTop(300)
      vimo.layout.outContent(button, `${icon('check')} ${textOf('products.buttons.addedtocart')}`)
      setTimeout(restore, 3000)
    },
  })
}

/** A choice that belongs to the product may have choices of its own: their form stands below it. */
function inclusionChanged(target: JQuery | Element | { target: Element }): void {
  const select = $(('target' in target ? target.target : target) as JQuery)
  const { mapProduct } = vimo.modules.products.customizeModal
  const container = select.closest('.modal, .customizeModalWrapper[data-id], .productPage')
  const group = select.closest('[data-group]')
  const number = group.attr('data-group')
  const record = productAt(container.attr('data-id'))
  // The choices of an extra or of another choice end there.
  if (group.closest(`${innerForm}, .extraInclusionsArea`).length) return
  if (!isOn(record?.inclusions?.groups[Number(number)]?.customize?.enabled)) return
  const area = group.find(innerForm).first()
  const id = String(select.val() ?? '')
  if (area.attr('data-id') === id) return
  area.empty().attr('data-id', id).removeAttr('data-filled')
  if (!vimo.isUUID(id)) return
  if (!productAt(id)) {
    // It comes a little later than the form.
    area.removeAttr('data-id')
    const isLeft = (): boolean => !document.contains(select[0]!) || select.val() !== id
    const goOn = (): void => void (isLeft() || inclusionChanged(select))
    return void until(() => isLeft() || productAt(id), { every: 100, limit: 20_000 }, goOn)
  }
  const { cart } = vimo.datas
  const crow = cart.currentClient
  const irow = cart.customers[crow]?.items.length ?? 0
  const base = mapProduct.base(id)
  const full = mapProduct.full(id, crow, irow, base)
  if (!full) return
  // Another choice takes this place away, and with it what is still to come into it.
  const e = $('<div></div>').appendTo(area)
  vimo.layout.outContent(e, `${icon('spinner', 'fa-spin')} ${textOf('genericTerms.refreshing')}`)
  mapProduct.completed({
    allergies: allergiesOf(full),
    base,
    bin: base.p?.infos?.nutritionfacts ?? false,
    cback: () => void area.attr('data-filled', 'true'),
    crow,
    customizeOnly: true,
    e,
    full,
    id,
    irow,
    path: `inclusions.groups[${number}]`,
    stopShow: true,
  })
}

/** Sets how many units of an extra can be chosen at most. */
function limits({ e, item }: { e: JQuery; item?: ProductPair['p'] }): void {
  if (!isOn(item?.extras?.enabled)) return
  for (const [number, group] of (item?.extras?.groups ?? []).entries()) {
    const most = Number.parseInt(String(group?.maxUnitQty), 10)
    if (!(most > 0)) continue
    e.find(`.itemExtrasGroup[data-group="${number}"]`)
      .filter((_, element) => !$(element).parentsUntil(e).is(innerForm))
      .find('.itemExtraQty input[type="number"]')
      .attr('max', most)
  }
}

const members = { show, completed, bindModal, inclusionChanged, limits }
join(vimo.modules.products.customizeModal.mapProduct, members)

type Members = typeof members
declare module './mapProduct' {
  interface MapProductMembers extends Members {}
}
declare module '../../../../../../core/records' {
  interface SiteOptions {
    configs?: { menu?: { nutritionfacts?: { enabled?: Switch } } }
  }
}
