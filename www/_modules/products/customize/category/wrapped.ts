import '../../menu'
import { onCustomerLeaves } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { attributes } from '../../../../core/markup'
import { currentRoute, isGuestHere } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { categories } from '../../../categories/grouping'
import { currentMenu } from '../../../categories/view'
import type { Drawing } from '../../list'
import { categoryAt, type ProductView, products } from '../../view'
import { choose, chosenIn, edit } from './choosing'
import { buttonSizes, type ChoiceGroup, choiceOf, defaultOf, groupChoices } from './groups'
import { bindOwnButtons, bindSummary } from './ordering'
import './template'

// A category whose products are forms of the same thing offers them as one choice.

/** Where nobody counts the stock, a number that a record still holds says nothing. */
const asCounted = (view: ProductView): ProductView => (products.stock.enabled() ? view : { ...view, inStock: false })

/** The choice that was drawn last. Its page is drawn anew for another mode or time. */
let latest = $()
const forget = (): void => void (latest = $())
onCustomerLeaves(forget)
addEventListener('hashchange', () => {
  const [page, id] = currentRoute().split('/')
  const isOther = page === 'category' && id !== latest.attr('data-catid')
  // Whoever has changed a line of the cart begins anew.
  if (isOther || latest.find('.addFromModal[data-action="update"]').length) forget()
})

/** Takes the form out of a choice that is drawn anew, with what is chosen in it, and tells for which product it is. */
function takeForm(wrapper: JQuery): [form: JQuery, id?: string] {
  const form = wrapper.find('.customizeModalWrapper')
  const id = form.attr('data-id')
  const choices = chosenIn(form)
  if (choices) form.data('choices', choices)
  return [form.removeAttr('data-id').detach(), id]
}

/** Draws some products of the category: the first ones with the choice itself, the others into it. */
function draw({ batch, views: all, list, isFirst }: Drawing): undefined {
  const views = all.map(asCounted)
  const { user } = vimo.datas
  const catid = batch.divisionid
  const branch = currentMenu()
  const buttonsProduct = categories.pageSelectionMethod(catid, branch) === 'buttons'
  const sizes = buttonsProduct ? buttonSizes((size) => categories.pageSelectionBtnSize(catid, size, branch)) : undefined
  const groups = groupChoices(views, sizes)
  // A merchant's template may put something around it.
  const present = list.find('.categoryWrapper')
  if (present.length && !isFirst) {
    if (buttonsProduct) addButtons(present, catid, groups)
    else addOptions(present, views)
    return settle(present)
  }
  const [form, chosen] = takeForm(latest.filter(`[data-catid="${CSS.escape(catid)}"]`))
  list.children().has('.categoryWrapper').add(present).remove()
  const isKept = views.some((view) => view.id === chosen && choiceOf(view).canBeOrdered)
  const first = isKept ? chosen : defaultOf(views)
  const html = render('productsWrapper', () => template.products.wrapper.base(), {
    firstbatch: true,
    branch,
    buttonsProduct,
    category: categoryAt(branch, catid),
    catid,
    groups,
    hasDefault: first ?? false,
    user,
    isGuest: isGuestHere(),
  })
  vimo.layout.outContent(list, html, true)
  const wrapper = list.find('.categoryWrapper')
  latest = wrapper
  if (isKept) wrapper.find('.customizeModalWrapper').replaceWith(form)
  bindOwnButtons(wrapper)
  bindSummary(wrapper)
  bind(wrapper, catid)
  settle(wrapper, first)
}

function addButtons(wrapper: JQuery, catid: string, groups: ChoiceGroup[]): void {
  for (const [position, { products }] of groups.entries()) {
    const html = products.map((product) =>
      render('productsWrapperButton', () => template.products.wrapper.buttonItem(), { ...product, catid }),
    )
    if (html.length)
      vimo.layout.outContent(wrapper.find('.buttonGroup').eq(position).children('.row'), html.join(''), true)
  }
}

function addOptions(wrapper: JQuery, views: ProductView[]): void {
  const html = views
    .filter(({ isAvailable }) => isAvailable)
    .map((view) => render('productsWrapperOption', () => template.products.wrapper.option(), choiceOf(view)))
  if (html.length) vimo.layout.outContent(listOf(wrapper), html.join(''), true)
}

const listOf = (wrapper: JQuery): JQuery =>
  wrapper.find(`select[name="category_${wrapper.attr('data-catid')}_wrapper"]`)
const buttonsOf = (wrapper: JQuery): JQuery => wrapper.find(`[name^="category_${wrapper.attr('data-catid')}_product"]`)

/** Takes the choice of a product, also of those that come later. */
function bind(wrapper: JQuery, catid: string): void {
  wrapper
    .on('change', `select[name="category_${catid}_wrapper"]`, ({ currentTarget }) => choose(currentTarget))
    .on('click', `[name^="category_${catid}_product"]`, (event) => {
      event.preventDefault()
      if (!event.currentTarget.matches('.disabled')) choose(event.currentTarget)
    })
}

/** Where only one product can be ordered there is nothing to choose: it shows at once, under its name. */
function settle(wrapper: JQuery, first?: string): undefined {
  const [list, buttons] = [listOf(wrapper), buttonsOf(wrapper)]
  const choices = list.find('option').not('[data-status="disabled"]').add(buttons)
  const orderable = choices.not(':disabled, .disabled')
  const only = orderable.length === 1 ? idOf(orderable[0]!) : undefined
  const isSettled = !!only && (list.length > 0 || choices.length === 1)
  wrapper.find('.chooser').toggle(!isSettled)
  const view = isSettled && products._format(only)
  if (view) {
    list.find('[data-status="disabled"]').remove()
    products.wrapped.singleTitle(wrapper, view)
  } else wrapper.children('.firstItemName').remove()

  const chosen = wrapper.find('.customizeModalWrapper').attr('data-id')
  const next = first ?? (!chosen || (isSettled && chosen !== only) ? only : undefined)
  if (!next) {
    if (!chosen) vimo.modules.categories.loadBannerImage(wrapper.attr('data-catid') ?? '')
    return
  }
  if (list.length) list.val(next).trigger('change')
  else buttons.filter((_, button) => idOf(button) === next).trigger('click')
}

const idOf = (choice: HTMLElement): string => choice.dataset.value ?? choice.getAttribute('value') ?? ''

/** The heading of a choice of which one product is left, with what is left of it where that is counted. */
function singleTitle(wrapper: JQuery, { id, name, inStock, outOfStock }: ProductView): void {
  const isCounted = products.stock.enabled() && (outOfStock || typeof inStock === 'number')
  const title = `<span${attributes({
    'vimo-lang': `vimo.datas.products.${id}.locales.%LANG%.name`,
    'vimo-inStock': isCounted ? (outOfStock ? 0 : Number(inStock)) : undefined,
  })}>${name || ''}</span>`
  const place = wrapper.find('.firstItemName')
  if (place.length) vimo.layout.outContent(place, title)
  else vimo.layout.outContent(wrapper, `<h2 class="firstItemName">${title}</h2>`, 'prepend')
}

/** Brings the entry of a product in line with what the merchant has changed. */
function renew(id: string): void {
  const view = products._format(id)
  if (!view) return
  const choice = choiceOf(view)
  for (const element of $('.categoryWrapper').toArray()) {
    const wrapper = $(element)
    const isIt = (_: number, one: HTMLElement): boolean => idOf(one) === id
    const fresh = $(render('productsWrapperOption', () => template.products.wrapper.option(), choice).trim())
    const list = listOf(wrapper)
    const options = list.find('option').filter(isIt)
    if (!options.length && list.length && wrapper.attr('data-catid') === view.divisionid)
      addOptions(wrapper, [asCounted(view)])
    options.attr('vimo-lang-append', fresh.attr('vimo-lang-append') ?? null)
    if (choice.isAvailable) options.prop({ disabled: choice.outOfStock, hidden: false })
    const button = buttonsOf(wrapper).filter(isIt).prop('disabled', !choice.canBeOrdered)
    const prices = button.find('.price').attr('vimo-lang-price', choice.charged)
    for (const one of options.add(prices).toArray()) vimo.functions.language.parseLocales(one)
    if (choice.canBeOrdered && wrapper.attr('data-catid') === view.divisionid) settle(wrapper)
  }
}

const wrapped = { draw, edit, renew, singleTitle }
join(vimo.modules.products, { wrapped })

export type Wrapped = typeof wrapped
