import { forVisitor } from '../../../../core/customer'
import { $ } from '../../../../core/dom'
import { icon, textOf } from '../../../../core/markup'
import type { CartItem } from '../../../../core/records'
import { toggle } from '../../../../core/ui/visible'
import { vimo } from '../../../../core/vimo'
import { nextTask, until } from '../../../../core/wait'
import { inPlaceOf, placeOf } from '../../../cart/rules/lines'
import { products } from '../../view'
import { editedLine } from './editedLine'
import { askAgain } from './lost'

/** A control of the form with what it does. Binding again replaces it. */
function bind(e: JQuery, selector: string, event: string, act: (control: JQuery) => void): void {
  e.find(selector)
    .off(`${event}.product`)
    .on(`${event}.product`, ({ currentTarget }) => act($(currentTarget)))
}

export function bindModal(e: JQuery): void {
  const { inclusionChanged } = products.customizeModal.mapProduct
  vimo.modules.cart.checkCurrentCustomerValue()
  bind(e, '.addFromModal', 'click', (button) => add(button, e))
  bind(e, '.editFromModal', 'click', (button) => {
    const id = button.attr('data-productid') ?? ''
    const [crow, irow] = placeOf(vimo.datas.cart.customers, editedLine(button))
    const { edit, build, isListed } = products.addToCart
    if (crow >= 0) edit.fromModal(id, crow, irow)
    // The line has been taken out in another tab, and is wanted after all.
    else build.item({ id, customized: true, form: e, cback: (item) => isListed(item) })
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
  bind(e, '.showMissing', 'click', () => {
    const missing = e.find('.itemInclusionsGroup:has([data-blockadd-valid="false"])')
    // An extra that is chosen may stand in the folded part of its list.
    toggle(missing.closest('tr[data-checked="true"]'), true)
    vimo.scrollTo(
      missing.filter((_, group) => group.getClientRects().length > 0),
      300,
    )
  })
  bind(e, '.askAgain', 'click', () => askAgain(e))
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

/** Puts an item in place of the line that a button changes. Without the line, which may be gone, it is a new one. */
function change(button: JQuery, item: CartItem): void {
  const { customers } = vimo.datas.cart
  const line = editedLine(button)
  const [crow, irow] = placeOf(customers, line)
  if (!line || crow < 0) return products.addToCart.isListed(item)
  const asksParts = button.closest('.categoryWrapper').find('#itemSummary').length > 0
  putAt(inPlaceOf(line, item, asksParts), irow, crow)
  button.data('line', customers[crow]!.items[irow])
}

/** Puts the product into the cart as it is chosen, or changes the line that the button names, and says so for a moment. */
export function add(button: JQuery, e: JQuery): void {
  // News of the stock may free it while it still says that the product has been added.
  if (button.is('[data-busy]')) return
  const { addToCart, customizeModal } = products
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
  const build = forVisitor(() =>
    addToCart.build.item({
      id: button.attr('data-productid'),
      customized: true,
      form: e,
      cback(item) {
        clearTimeout(patience)
        const isUpdate = button.attr('data-action') === 'update'
        // The customer sees first that his tap has done something.
        void nextTask().then(forVisitor(() => (isUpdate ? change(button, item) : addToCart.isListed(item))))
        const complements = e.find('.productUpsellers').filter((_, { offsetWidth }) => offsetWidth > 0)
        if (complements.length) vimo.scrollTo(complements, 300, { isUnasked: true })
        else vimo.scrollTop(300)
        vimo.layout.outContent(button, `${icon('check')} ${textOf('products.buttons.addedtocart')}`)
        setTimeout(restore, 3000)
      },
    }),
  )
  // Only when its product has come is it known whether a chosen extra can be had.
  const chosen = 'tr[data-checked="true"][data-rendered="false"]'
  const isKnown = (): boolean => !e[0]?.isConnected || !e.find(chosen).not('[data-lost]').length
  until(isKnown, { every: 50, limit: 25_000 }, () => (e.find(chosen).length ? restore() : build()), restore)
}
