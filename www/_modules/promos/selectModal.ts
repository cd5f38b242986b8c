import { onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { icon, textOf } from '../../core/markup'
import { dialog } from '../../core/page/dialog'
import type { CartItem } from '../../core/records'
import { addTemplates, render, template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import { isLost, productAt } from '../products/status'
import { whenCome } from '../products/waiting'
import { freeProducts, runningPromos } from './offers'
import type { PromoRecord } from './protocol'

// The dialog in which customers choose the free product that goes with an item.

/** An item whose free product is to be chosen. */
export interface FreeWithRequest {
  promo: PromoRecord
  /** The item's place and name. It may be a copy of the one in the cart. */
  item: CartItem
  /** The customer wants another product than the one that he has. */
  isEdit?: boolean
  /** Gets the id of the chosen product. */
  onSelect?(product: string): void
}
interface Waiting extends FreeWithRequest {
  /** The item in the cart itself: others may move into its place while it waits. */
  line: CartItem
}

const dialogId = 'promoFreeWithSelectModal'
const nameOf = (product: string): string => `vimo.datas.products.${product}.locales.%LANG%.name`

const templates = {
  base: (): string =>
    vimo.layout.modal({
      id: dialogId,
      title: `${textOf('promos.freeWith.selectModal.title')} <span class="curItem">0</span>/<span class="totItem">1</span>`,
      btns: template.promos.freeWith.selectModal.footer(),
    }),

  footer: (): string => /* html */ `
<button type="button" class="btn btn-success btnValidate">
  <span class="noNext">${icon('check')}</span>
  ${textOf('promos.freeWith.selectModal.footer.validate')}
  <span class="hasNext">${textOf('promos.freeWith.selectModal.footer.thennext')} ${icon('chevron-right')}</span>
</button>`,

  inner: (): string => /* html */ `
<p class="freeWithDescription" vimo-lang="vimo.modules.promos._datas.promos.{{siteid}}.{{promo.id}}.data.locales.%LANG%.description"></p>
<p id="${dialogId}Item">
  ${textOf('promos.freeWith.selectModal.form.youselected')} <b>{{item.name}}</b>
  ${textOf('promos.freeWith.selectModal.form.givesyou')}:
</p>
<div class="freeProductSelectionWrapper" role="group" aria-labelledby="${dialogId}Item">
  {{#promo.data.options.products}}
  <button type="button" class="freeProduct" data-product="{{productid}}" aria-pressed="false">
    <span class="itemSelected">${icon('check')}</span>
    ${template.products.productImage()}
    <span class="productName" vimo-lang="vimo.datas.products.{{productid}}.locales.%LANG%.name">{{productname}}</span>
  </button>
  {{/promo.data.options.products}}
</div>
{{{form}}}`,
}
addTemplates('promos', { freeWith: { selectModal: templates } })

declare module '../../core/templates' {
  interface PromosTemplates {
    freeWith: { selectModal: typeof templates }
  }
}

const offered = ({ promo }: FreeWithRequest): string[] => freeProducts(promo).map(({ productid }) => String(productid))

/** The line is still there, and its promotion still gives something. */
const isOpen = (request: Waiting): boolean =>
  isInCart(request.line) && runningPromos().includes(request.promo.id) && offered(request).length > 0

const isInCart = (line: CartItem): boolean => vimo.datas.cart.customers.some(({ items }) => items?.includes(line))

/** The item no longer waits for a choice. */
function settle({ promo, line }: Waiting): void {
  // The promotions may have come anew while he was thinking.
  for (const one of [promo, vimo.modules.promos._datas.promos[vimo.cfg.site.id]?.[promo.id]])
    if (one) one.freeWithNeedSelection = one.freeWithNeedSelection?.filter((waiting) => waiting !== line)
}

/** Stores the choice. */
function choose(request: Waiting, product: string): void {
  const { line, onSelect } = request
  line.freeWithSelection = product
  settle(request)
  if (onSelect) onSelect(product)
  // Whoever asked from the menu may be on the cart page by now, whose row has nothing of it yet.
  else if (location.hash === '#!/cart') vimo.modules.cart.main.redraw()
}

const element = (): JQuery => $(`#${dialogId}`)
/** Choices made since the first request of the queue came. */
let made = 0
/** The moment between two requests, in which the choice is seen to be taken. */
let pausing: ReturnType<typeof setTimeout> | undefined

const selectModal = {
  /** The requests in the order of their arrival; the first one is being shown. */
  _queued: [] as Waiting[],
  /** The dialog is working through the queue. */
  _work: null as true | null,

  /** Has the free product of an item chosen, by the customer unless only one is offered. */
  queue(request: FreeWithRequest): void {
    const { item } = request
    const line = isInCart(item) ? item : vimo.datas.cart.customers[item.crow ?? 0]?.items[item.irow ?? 0]
    const products = offered(request)
    if (!line || selectModal._queued.some((one) => one.line === line)) return
    const waiting = { ...request, line }
    // He is asked once there is something again.
    if (!products.length) return settle(waiting)
    if (products.length === 1 && !request.isEdit) return choose(waiting, products[0]!)
    selectModal._queued.push(waiting)
    if (selectModal._work && choice.isOpen()) count()
    else selectModal.show()
  },

  /** Shows the first request of the queue, or closes the dialog after the last one. */
  show(): void {
    clearTimeout(pausing)
    for (const request of selectModal._queued) if (!isOpen(request)) settle(request)
    selectModal._queued = selectModal._queued.filter(isOpen)
    if (!selectModal._queued.length) return finish()
    if (!selectModal._work) made = 0
    selectModal._work = true
    if (!choice.isOpen()) return choice()
    draw()
    // The button that had the focus is disabled now.
    choices().get(0)?.focus()
  },

  /** The order has been worked out anew: nobody is asked for what there is no more. */
  follow(): void {
    if (selectModal._work && !selectModal._queued.every(isOpen)) selectModal.show()
  },

  /** Lets the customer change a choice, by the link that shows it in a row of the cart page. */
  edit(link: Element | JQuery): void {
    const element = $(link as JQuery)
    const promo = vimo.modules.promos._datas.promos[vimo.cfg.site.id]?.[element.attr('data-promo') ?? '']
    const irow = Number(element.closest('.ItemContainer').attr('data-item-row'))
    const crow = Number(element.closest('.customerPanel').attr('data-customer'))
    const line = vimo.datas.cart.customers[crow]?.items[irow]
    if (!promo || !line) return
    selectModal.queue({
      promo,
      item: { ...line, crow, irow },
      isEdit: true,
      onSelect: (product) => rename(line, product),
    })
  },
}

/** He has a free product already, and may keep it. */
const hasOne = (request: Waiting): boolean => offered(request).includes(String(request.line.freeWithSelection))

/** A first choice can't be skipped. */
function mustChoose(): boolean {
  const [request] = selectModal._queued
  return !!request && isOpen(request) && !hasOne(request)
}

// Comes before the dialog's own step, which can't close it while a choice is open.
onCustomerLeaves(() => {
  selectModal._queued = []
})

const choice = dialog({
  stays: true,
  markup: () => render('promoFreeWithBase', () => template.promos.freeWith.selectModal.base()),
  bind(shown) {
    shown
      .on('click', '[data-product]', ({ currentTarget }) => {
        mark(currentTarget.dataset.product)
        shown.find('.btnValidate').prop('disabled', false)
      })
      .on('click', '.btnValidate', validate)
      .on('hide.bs.modal', (event) => void (mustChoose() && event.preventDefault()))
    draw()
  },
  closed() {
    const [request] = selectModal._queued
    if (request && hasOne(request)) selectModal._queued.shift()
    selectModal.show()
  },
})

function finish(): void {
  if (selectModal._work) vimo.modules.cart.save()
  selectModal._work = null
  choice.close()
}

/** Shows how far the customer is. */
function count(): void {
  const { length } = selectModal._queued
  element()
    .find('.curItem')
    .text(made + 1)
  element()
    .find('.totItem')
    .text(made + length)
  element()
    .find('.hasNext')
    .toggle(length > 1)
  element()
    .find('.noNext')
    .toggle(length < 2)
}

/** Shows the first request of the queue. */
function draw(): void {
  const [request] = selectModal._queued
  if (!request) return
  count()
  const { promo } = request
  const products = freeProducts(promo)
  const form = vimo.forms.builder({
    id: 'promoFreeWithSelect',
    cls: 'hidden',
    fields: [
      {
        type: 'select',
        name: 'freeWithSelection',
        locale: 'promos.freeWith.selectModal.form.select',
        values: products.map(({ productid, productname }) => ({
          value: productid,
          label: productname,
          lang: nameOf(productid),
        })),
      },
    ],
  })
  const { length } = selectModal._queued
  const data = { ...promo.data, options: { ...promo.data.options, products } }
  const queue = { count: length, hasNext: length > 1 }
  const view = { ...request, ...queue, promo: { ...promo, data }, siteid: vimo.cfg.site.id, form }
  vimo.layout.outContent(
    element().find('.vimoModalBody'),
    render('promoFreeWithInner', () => template.promos.freeWith.selectModal.inner(), view),
  )
  element().find('.btnValidate').prop('disabled', true)
  element().find('[data-bs-dismiss="modal"]').toggleClass('hidden', mustChoose())
  if (request.line.freeWithSelection) mark(request.line.freeWithSelection)
  for (const button of choices().toArray()) showProduct(button)
}

const choices = (): JQuery => element().find('[data-product]')

function mark(product: string): void {
  for (const choice of choices().toArray()) {
    const isChosen = choice.dataset.product === product
    $(choice).toggleClass('selected', isChosen).attr('aria-pressed', String(isChosen))
  }
  element().find('[name="freeWithSelection"]').val(product)
}

/** Milliseconds between two looks at a product that has been lost on its way. */
const every = 1000

/** Gives an offered product its picture and its name, as soon as its record is there. */
function showProduct(button: HTMLElement): void {
  const { functions, modules } = vimo
  const { product: id = '' } = button.dataset
  whenCome([id], () => {
    const choice = $(button)
    const [request] = selectModal._queued
    if (!request || !button.isConnected) return
    if (isLost(id)) return void setTimeout(() => showProduct(button), every)
    if (!offered(request).includes(id)) {
      choice.remove()
      return selectModal.follow()
    }
    choice.find('.ProductImageElement').attr('data-img-id', productAt(id)?.imageid ?? '')
    modules.products.loadImages(choice)
    functions.language.parseLocales(choice)
  })
}

function validate(): void {
  const [request] = selectModal._queued
  if (!request) return
  const chosen = choices().filter('.selected').attr('data-product')
  // The product may have been withdrawn while he was thinking. The list would go on with another one.
  if (chosen && !offered(request).includes(chosen)) {
    vimo.toastr('warning', textOf('products.customize.withdrawn'))
    return selectModal.show()
  }
  selectModal._queued.shift()
  made++
  if (isInCart(request.line)) choose(request, String(element().find('[name="freeWithSelection"]').val()))
  element().find('.btnValidate').prop('disabled', true)
  vimo.spin(element().find('.vimoModalBody'))
  pausing = setTimeout(() => selectModal.show(), 500)
}

/** Writes the chosen product into the row of its item on the cart page. */
function rename({ crow, irow }: CartItem, product: string): void {
  const name = $(`#fullCart .customerPanel[data-customer="${crow}"] .ItemContainer[data-item-row="${irow}"]`)
    .find('.GreenDiscount[data-type="ItemPromo"] [data-promo] [vimo-lang]')
    .attr('vimo-lang', nameOf(product))
  vimo.functions.language.parseLocales(name.parent())
}

join(vimo.modules.promos.freeWith, { selectModal })
export type SelectModal = typeof selectModal
