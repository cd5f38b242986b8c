import { products } from '../../view'
import '../../../cart/modules/update/pages'
import '../../../../plugins/vimoToggle'
import { $ } from '../../../../core/dom'
import { textOf } from '../../../../core/markup'
import { screen } from '../../../../core/page/screen'
import { isOn } from '../../../../core/rules/flags'
import { isFilled } from '../../../../core/state'
import { render, template } from '../../../../core/templates'
import { step } from '../../../../core/ui/stepper'
import { vimo } from '../../../../core/vimo'
import { listOf } from '../../../cart/rules/chosenParts'
import { unitsOf } from '../../../cart/rules/stock'
import { sayAdded } from '../../added'
import { followers } from '../../modules/single/inForms'
import type { FavoriteRecord } from '../../protocol'
import { canOrderNow, isSoldOut, productAt } from '../../status'
import { haveCome, namedProducts } from '../../waiting'
import { choicesOf, type FavoriteChoices } from '../rules/favorites'
import { lacksChoice, quantityOf, readFavorite } from './fcts'
import { goneFrom } from './reopening'
import { viewFavorite } from './view'

interface Kept {
  favorite: FavoriteRecord
  alias: string
  choices: FavoriteChoices
}

/** What the customer has kept, and not thrown away since. */
function kept(): Kept[] {
  return (vimo.datas.user?.favoriteProducts ?? []).flatMap((favorite) => {
    const content = isOn(favorite?.active) && readFavorite(favorite)
    return content ? { favorite, ...content } : []
  })
}

/** The page of the customer's favourites. */
export const load = screen({
  isPartial: true,
  title: () => textOf('account.favoriteProducts'),
  elsewhere() {
    const { user } = vimo.datas
    // A guest keeps nothing for another time.
    if (user?.type === 'guest') return '#!/cart/selectAddress/force'
    return !isFilled(user) && '#!/signin'
  },
  isReady: () => vimo.datas.user?.favoriteProducts && haveCome(namedProducts(kept().map(({ choices }) => choices))),
  markup() {
    for (const { choices } of kept()) products._fcts.isAvailable(choices.id)
    const { branch, mode } = vimo.datas.cart
    const favorites = kept().map(({ favorite, alias, choices }) => viewFavorite(favorite, alias, choices))
    // Without a branch nothing can be had, which says nothing of the products.
    const view = { favorites, hasBranch: !!branch && !!mode }
    return render('favoriteProducts', () => template.products.favoriteProducts.page(), view)
  },
  bind(page) {
    const table = page.find('table.favoriteProducts')
    products.loadImages(table)
    products.favoriteProducts.management.remove.init(table.find('.btn-danger'))
    table
      .on('click', '.btn-success', ({ currentTarget }) => add($(currentTarget)))
      .on('click', '.stepper [data-step]', ({ currentTarget }) => step(currentTarget))
    table.find('.favoriteproductinfos').vimoToggle({
      show: -1,
      icons: { less: false, more: false },
      loc: ['products._show', 'products._hide'],
    })
  },
})

// The merchant may turn a product off, or on again, while its customer looks at it.
followers.add((id) => {
  const row = document.querySelector<HTMLElement>(`#favoriteProductsPage [data-originalproduct="${CSS.escape(id)}"]`)
  if (row && row.dataset.available !== String(canOrderNow(id) && !isSoldOut(id))) load.redraw()
})

function add(button: JQuery): void {
  const row = button.closest<HTMLElement>('[data-favoriteproduct]')
  const { favoriteproduct: fav = '', originalproduct: orig = '' } = row[0]?.dataset ?? {}
  if (button.is('.disabled') || !products.addToCart.handleMaxQty(orig)) return
  const choices = kept().find(({ favorite }) => favorite.id === fav)?.choices
  const own = choices ? quantityOf(choices, productAt(orig)) : 1
  const field = row.find<HTMLInputElement>('[type="number"]')
  const qty = Math.max(unitsOf(field.val() ?? own), unitsOf(productAt(orig)?.minQty))
  vimo.log('D', `User #${vimo.datas.user?.id} added favorite product #${fav}`)
  for (const one of $<HTMLInputElement>('#favoriteProductsPage [type="number"]').toArray()) one.value = one.defaultValue
  const { addToCart } = products
  const thank = (): void => {
    addToCart.animation.moveInto(orig, row)
    sayAdded(button)
  }
  const file: typeof addToCart.isListed = (item) => {
    thank()
    addToCart.isListed(item)
  }
  if (choices?.builder) {
    const { _fcts, _isCustomizable } = products
    // What belongs to a product that was chosen is not kept.
    const isWhole = (id: string): boolean => {
      const product = _fcts.isAvailable(id) && !isSoldOut(id) && productAt(id)
      return !!product && !(_isCustomizable(product) || undefined)?.inclusions
    }
    const chosen = listOf(choices.builder.steps).flatMap(({ groups }) =>
      listOf(groups).flatMap(({ items }) => listOf(items)),
    )
    // In the cart, what was put together step by step can't be changed any more.
    if (!chosen.every(isWhole) || lacksChoice(choices, productAt(orig)))
      return vimo.modules.productBuilder.base.reopen(orig, choices.builder, qty)
    // Nothing is left to choose: the favourite goes into the cart at once.
    thank()
  }
  // What is missing, or can't be had any more, is chosen in the form.
  else if (choices && (lacksChoice(choices, productAt(orig)) || goneFrom(choices).length))
    return products.favoriteProducts.customizeModal.single(fav, orig, qty)
  // Nothing was chosen where there is something to choose.
  const isPlain = choices && [choices._extras, choices._inclusions].some((list) => list && !list.length)
  if (!isPlain) return addToCart.build.item({ id: orig, favorite: { fav, orig }, qty, cback: file })
  const fill: typeof file = (item) => addToCart.build.customized._init(item, choicesOf(choices), file)
  addToCart.build.item({ id: orig, qty, cback: fill })
}
