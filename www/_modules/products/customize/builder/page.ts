import '../../menu'
import '../../../cart/modules/calculate/calculate'
import '../form/form'
import './template'
import '../../../../styles/builder.scss'
import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { atHand, join } from '../../../../core/late'
import type { ProductRecord } from '../../../../core/records'
import { isTurnedOff } from '../../../../core/rules/flags'
import { isGuestHere } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { followers } from '../../modules/single/inForms'
import { canOrderNow, productAt } from '../../status'
import { whenCome } from '../../waiting'
import { builderIn } from '../favorites/fcts'
import { productScreen } from '../productScreen'
import { candidatesOf, putInOrder } from '../rules/builder'
import type { SavedBuilder } from '../rules/favorites'
import { bindEvents, isGone, isStale, nextStep, restore, summary, takeOut, takeOver } from './choosing'
import { choicesIn, numberIn, pageOf, stepsIn } from './elements'
import { openStep, validate } from './steps'
import { calculate, priceOf } from './total'
import { buildObject } from './view'

interface Drawn {
  page: JQuery
  /** Branch, mode and the like, and the prices, for which the page was drawn: for others it is drawn anew. */
  context: string
  product: ProductRecord
  /** The records that it was drawn from. A kiosk drops them with its customer. */
  records: object
}
/** The pages by product. One that another screen has replaced stays here, with its choices. */
const drawn = new Map<string, Drawn>()
/** What is to be chosen when the page opens, and how many of it. */
const wanted = new Map<string, SavedBuilder & { qty?: number }>()

onCustomerLeaves(() => {
  for (const { page } of drawn.values()) page.remove()
  drawn.clear()
  wanted.clear()
})

const base = {
  /** Opens the page of a product. */
  show: productScreen({
    load: (product) => new Promise<void>((resolve) => productBuilder.loadProducts(product, resolve)),
    put: showPage,
  }),

  /** Opens the page with what the customer has chosen before. */
  reopen(id: string, choices: SavedBuilder, qty = 1): void {
    wanted.set(id, { ...choices, qty })
    const route = `#!/productBuilder/${id}`
    if (location.hash === route) productBuilder.base.show(id)
    else location.hash = route
  },

  bindEvents,
  nextStep,
  summary,
}

/** Waits for the products that can be chosen, and puts the steps of the record in order. */
function loadProducts(product: ProductRecord, cback: () => void): void {
  if (!product.builder?.steps) return cback()
  const goOn = (): void => {
    putInOrder(product)
    cback()
  }
  whenCome(candidatesOf(product), goOn, { route: location.hash })
}

function showPage(product: ProductRecord): void {
  const { id } = product
  vimo.modules.system.title.set(`<span vimo-lang="vimo.datas.products.${id}.locales.%LANG%.name"></span>`)
  const present = drawn.get(id)?.page
  const page = currentPage(product)
  if (page === present) {
    page.appendTo('#Pane-Content .colwrapper').show().find('.favProducts').toggle(canSave())
    takeOut(product)
  }
  vimo.stats.track.product.view(id, 'builder')
}

/** The page of a product at the prices of now, with what has been chosen on it. */
function currentPage(product: ProductRecord): JQuery {
  const { id } = product
  const { products: records } = vimo.datas
  const present = drawn.get(id)
  if (present && !wanted.has(id) && isCurrent(present, product)) return present.page
  const before = present?.records === records && !wanted.has(id) ? present.page : undefined
  if (before) wanted.set(id, builderIn(choicesIn(before)))
  present?.page.remove()
  const page = draw(product, before)
  drawn.set(id, { page, context: contextOf(product), product, records })
  return page
}

const isCurrent = (present: Drawn, product: ProductRecord): boolean =>
  present.records === vimo.datas.products &&
  present.product === product &&
  present.context === contextOf(product) &&
  !isShort(present)

function contextOf(product: ProductRecord): string {
  const { branch, mode } = vimo.datas.cart
  return [branch, mode, canOrderNow(product.id), ...[product.id, ...candidatesOf(product)].map(priceOf)].join()
}

/** Brings the page that shows in line with what has been told of a product. */
export function followBuilders(id: string): void {
  for (const [own, present] of drawn) {
    const product = productAt(own)
    const { page } = present
    // Much is told of products that aren't on it.
    if (!product || ![own, ...candidatesOf(product)].includes(id) || !page.is(':visible')) continue
    if (!isCurrent(present, product))
      productBuilder.loadProducts(product, () => void (page[0]?.isConnected && currentPage(product)))
    else if (isStale(page, id)) takeOut(product)
  }
}
followers.add(followBuilders)

function draw(product: ProductRecord, before?: JQuery): JQuery {
  const { id } = product
  const view = { ...atHand(productBuilder).buildObject(product), basePrice: priceOf(id), isAvailable: canOrderNow(id) }
  const column = $('#Pane-Content .colwrapper')
  vimo.layout.outContent(
    column,
    render('productBuilderBase', () => template.productBuilder.layout(), view),
    true,
  )
  const page = pageOf(product)
  page.find('.favProducts').toggle(canSave())
  vimo.modules.products.loadImages(page.find('.builderHeader'))
  if (!stepsIn(page).length) return page
  productBuilder.base.bindEvents(product)
  takeOut(product)
  const choices = wanted.get(product.id)
  wanted.delete(product.id)
  if (before) takeOver(page, before)
  if (choices?.qty) page.find('.builderQty').val(choices.qty)
  if (choices) restore(product, choices, before && numberIn(before.find('.builderStepPanel.open'), 'data-step'))
  else openStep(product, 0)
  calculate(product)
  return page
}

/** Products can be had that the page doesn't offer. */
function isShort({ page, product }: Drawn): boolean {
  const offered = new Set(
    page
      .find('.productBuilderItem, option')
      .toArray()
      .map((one) => one.dataset.id ?? one.getAttribute('value')),
  )
  return candidatesOf(product).some((id) => !offered.has(id) && productAt(id) && !isGone(id))
}

/** Favourites are for customers with an account, where the site has them. */
function canSave(): boolean {
  const { options, user } = vimo.datas
  return !!user?.id && !isGuestHere() && !isTurnedOff(options.menu?.favoriteProducts?.enabled)
}

const members = { base, buildObject, calculate, loadProducts, validate }
const productBuilder: typeof vimo.modules.productBuilder = join(vimo.modules.productBuilder, members)

export type Builder = typeof members
