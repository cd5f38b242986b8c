import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { type Flag, isOn } from '../../core/rules/flags'
import { vimo } from '../../core/vimo'
import { currentMenu } from '../categories/view'
import { expectProducts } from './list'

// What a customer sets above the products of a category.

/** Takes the choice of an entry of a menu. Binding again replaces it. */
function bindMenu(menu: JQuery, choose: (value: string) => void): void {
  menu
    .find('li[data-value] > a')
    .off('click.choose')
    .on('click.choose', (event) => {
      event.preventDefault()
      choose(event.currentTarget.parentElement!.dataset.value!)
    })
}

/** The menu that sorts the products, where the site lets customers do so. */
function bindSortBy(): void {
  const menu = $('.sortFilterAndLayout .sortProductsBy')
  const isOffered = isOn(vimo.datas.options.design?.products?.customerCanSort?.enabled)
  menu.toggleClass('hidden', !isOffered)
  if (isOffered) bindMenu(menu, sortBy)
}

/** The server sorts: the client may not have the whole category yet. */
function sortBy(value: string): void {
  const { cart, divisions_index } = vimo.datas
  const { cart: keeper, products } = vimo.modules
  Object.assign((cart.layoutopts ??= {}), { sortProducts: value })
  products.setSortView()
  keeper.save()
  const { category } = cart
  if (!category) return
  const index = divisions_index[currentMenu()]
  if (index?.[category]) index[category] = []
  expectProducts($('#productsPage .ProductsList'))
  products._get(category, 0, { force: true })
}

// Names have another order in another language.
vimo.functions.language.onChange(() => {
  const sort = vimo.datas.cart.layoutopts?.sortProducts
  if (sort?.startsWith('name') && $('#productsPage').length) sortBy(sort)
})

/** The menu that shows the products as a grid or as a list. */
function bindViewType(): void {
  bindMenu($('#layoutToggle'), (value) => {
    const { cart, products } = vimo.modules
    Object.assign((vimo.datas.cart.layoutopts ??= {}), { products: value })
    products.setLayoutViewType()
    cart.save()
    products.flexbox.widths({ container: $('.ProductsList > ul'), first: $('.ProductsList_layout_grid li').first() })
  })
}

const members = { bindSortBy, bindViewType }
join(vimo.modules.products, members)

type Members = typeof members
declare module '../../core/vimo' {
  interface ProductsModules extends Members {}
}
declare module '../../core/records' {
  interface DesignProductsOptions {
    customerCanSort?: { enabled?: Flag }
  }
}
