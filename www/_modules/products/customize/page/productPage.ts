import '../../menu'
import { products } from '../form/form'
import './template'
import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import type { CartItem, ProductRecord } from '../../../../core/records'
import { isOn, isTurnedOff } from '../../../../core/rules/flags'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { titleOf } from '../../../categories/title'
import { categoriesOf } from '../../../categories/view'
import { orderNow } from '../../list'
import { canOrderNow } from '../../status'
import { addToCart } from '../adding/chosen'
import { inSteps } from '../form/content'
import { showsNutrition } from '../form/tabs'
import type { DialogView } from '../form/views'
import { productScreen } from '../productScreen'
import { showSimilar } from './similar'

interface Drawn {
  page: JQuery
  product: ProductRecord
  /** The order and the price for which the page was drawn: for others it is drawn anew. */
  context: string
}
/** The pages by product, as the customer has left them. */
const drawn = new Map<string, Drawn>()

const column = (): JQuery => $('#Pane-Content .colwrapper')

onCustomerLeaves(() => {
  for (const { page } of drawn.values()) page.remove()
  drawn.clear()
})

const productPage = {
  /** Opens the page of a product. */
  load: productScreen({
    // Its parts are chosen step by step, on a page of their own.
    elsewhere: (product) => isOn(product?.builder?.enabled) && `#!/productBuilder/${product!.id}`,
    isReady: () => isFilled(categoriesOf()),
    put: showPage,
  }),
}

function showPage(product: ProductRecord): void {
  const { id, divisionid = '' } = product
  const { categories, system } = vimo.modules
  const context = [orderNow(), canOrderNow(id), products.getProductPrice(id)].join()
  const present = drawn.get(id)
  const isThere = present?.page[0]?.isConnected
  // Prices may be those of another order, and the merchant may have changed the product.
  const isCurrent =
    isThere && present?.context === context && present.product === product && !present.page.is('[data-outdated]')
  const name = `<span vimo-lang="vimo.datas.products.${id}.locales.%LANG%.name"></span>`
  system.title.set([name, titleOf(divisionid)].filter(Boolean).join(' - '))
  categories.setActive(divisionid)
  if (isCurrent) {
    present.page.appendTo(column()).show()
    products.customizeModal.blockAdd.init({ e: present.page })
    products.customizeModal.updateTotal(present.page)
    return
  }
  const choices = isThere ? addToCart.build.preview(id, present!.page) : undefined
  // By the browser: the library would first visit each of the many elements.
  present?.page[0]?.remove()
  drawn.set(id, { page: draw(product, choices), product, context })
  // Whoever has it before him anew, at another price, looks at it once.
  if (!isThere) vimo.stats.track.product.view(id, 'page')
}

/** Draws the page, with what was chosen on the former one as far as it is still offered. */
function draw(product: ProductRecord, choices?: CartItem): JQuery {
  const { id } = product
  const { cart, options } = vimo.datas
  const { mapProduct } = products.customizeModal
  vimo.modules.cart.checkCurrentCustomerValue()
  const crow = cart.currentClient
  const irow = cart.customers[crow]?.items.length ?? 0
  const base = mapProduct.base(id)
  const view = mapProduct.full(id, crow, irow, base) as DialogView
  view.favoriteProductsEnabled = !isTurnedOff(options.menu?.favoriteProducts?.enabled)
  const bin = base.p?.infos?.nutritionfacts ?? false
  if (bin) products.single.nutritionalFacts(bin)
  const html = render('productPage', () => template.products.productPage.base(), { product: view })
  vimo.layout.outContent(column(), html, true)
  const page = column().children('.productPage').last()
  tidy(page, !!bin && showsNutrition(id))
  bind(page)
  const e = page.find('.product_main_infos').attr('data-id', id)
  // The page has the banner already.
  if (!product.promo?.image) view.banners.product = false
  inSteps(
    page,
    () => products.loadImages(page),
    () =>
      mapProduct.completed({
        allergies: view.infos ? view.infos.allergies : false,
        base,
        bin,
        cback() {
          addFoot(e, view)
          // The controls of the form are bound right after this.
          setTimeout(() => page[0]?.isConnected && products.customizeModal.checkBindFields.init(choices, page))
        },
        crow,
        e,
        full: view,
        id,
        irow,
        stopShow: true,
      }),
    () => {
      if (view.upsellers === 'smart') mapProduct.upsellers.getSmart(view)
      showSimilar(page, product)
    },
  )
  return page
}

/** Takes away what has nothing to say. */
function tidy(page: JQuery, hasFacts: boolean): void {
  if (!products.stock.enabled()) page.find('.stockUnits').hide()
  const infos = page.find('.productMoreInfos')
  const entries = (): JQuery => infos.find('.nav-tabs > li')
  const paneOf = (entry: JQuery): JQuery => infos.find(entry.children('a').attr('href') ?? '')
  if (!hasFacts) entries().filter('.nutritional').remove()
  for (const entry of entries().toArray()) {
    const words = paneOf($(entry)).clone()
    words.find(':header').remove()
    if (!words.text().trim()) entry.remove()
  }
  infos.toggle(entries().length > 0)
  paneOf(entries().removeClass('active').first().addClass('active')).addClass('active').siblings().removeClass('active')
  // Merchants' templates may have a place beside the form.
  const aside = page.find('.product_side_infos')
  if (aside.length && !aside.text().trim()) {
    aside.hide()
    page.find('.product_main_infos').attr('class', 'product_main_infos col-xs-12')
  }
}

function bind(page: JQuery): void {
  page.find('.backButton').on('click', () => vimo.modules.system.goBack())
  page
    .find('.productImages')
    .on('click', '.ProductImageElement', ({ currentTarget }) =>
      products.lightbox(page.attr('data-id') ?? '', currentTarget.dataset.index),
    )
}

/** The foot of the form: how much it comes to, how many, and the way into the cart. */
function addFoot(e: JQuery, view: DialogView): void {
  const { customizeModal } = products
  const area = e.find('.productCustomizePageFooter')
  // A merchant's form may have one.
  if (!e.find('.addFromModal').length) {
    const text = (): string => template.products.customizeModal._dry.priceAndButtons()
    vimo.layout.outContent(area, render('addBtn', text, { ...view, isAvailable: true }))
  }
  customizeModal.bindExtras(e)
}

join(vimo.modules.products, { productPage })

export type ProductPage = typeof productPage
