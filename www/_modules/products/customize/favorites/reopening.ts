import { $ } from '../../../../core/dom'
import { icon, textOf } from '../../../../core/markup'
import type { CartItem } from '../../../../core/records'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import { productsIn } from '../../../cart/rules/chosenParts'
import { isLost, isSoldOut, productAt } from '../../status'
import { heldProduct } from '../../store'
import { namedProducts, whenCome } from '../../waiting'
import type { FavoriteChoices } from '../rules/favorites'
import { lineOf, quantityOf, readFavorite, strayChoices } from './fcts'

const choicesAt = (id: string): FavoriteChoices | undefined => {
  const favorite = vimo.datas.user?.favoriteProducts?.find((one) => one.id === id)
  return favorite && readFavorite(favorite)?.choices
}

/** Opens the form of a product for a new line of the order. */
function openForm(product: string, then: () => void): void {
  const { currentClient, customers } = vimo.datas.cart
  const crow = Number(currentClient) || 0
  const irow = customers[crow]?.items?.length ?? 0
  const { customizeModal } = vimo.modules.products
  const open = (): void => {
    // The controls of the form are bound right after it has been drawn.
    customizeModal.mapProduct.show({ id: product, crow, irow }, () =>
      setTimeout(() => {
        then()
        hold(-1)
      }),
    )
    hold(1)
  }
  whenCome([product], open, { route: location.hash })
}

/** Without its choices, a favourite is any product: it waits for them. */
const hold = (change: 1 | -1): void =>
  vimo.modules.products.customizeModal.checkBindFields.hold($('#customizeProductModal'), change)

/** The product can't be had any more, neither by itself nor in another one. */
const isGone = (id: string): boolean => !isLost(id) && (!vimo.modules.products._fcts.isAvailable(id) || isSoldOut(id))

/** What of a favourite can't be had any more, or not with its product. */
export const goneFrom = (choices: FavoriteChoices): string[] => [
  ...new Set([...namedProducts(choices).filter(isGone), ...strayChoices(choices, productAt(choices.id))]),
]

/** Says that all is chosen as the customer has kept it, or what of it can't be had any more. */
function noticeOn(choices: FavoriteChoices): string {
  const gone = goneFrom(choices)
  if (!gone.length)
    return `<div class="alert alert-info whyChecked">${icon('heart')} <b>${textOf('products.favoriteDetails.whyChecked')}</b></div>`
  const named = gone.filter((id) => heldProduct(id))
  const names = named.map((id) => `<b>${textOf(`vimo.datas.products.${id}.locales.%LANG%.name`)}</b>`).join(', ')
  return `<div class="alert alert-warning whyChecked">${icon('warning')} ${names}<br> ${textOf('products.customize.withdrawn')}</div>`
}

/** Opens a product as the customer has kept it. */
export const customizeModal = {
  init(id: string, product: string): void {
    const own = vimo.modules.products.favoriteProducts.customizeModal
    const favorites = (vimo.datas.user?.favoriteProducts ?? []).filter(
      ({ active, productid }) => isOn(active) && productid === product,
    )
    if (favorites.length > 1) own.multiple(id, product)
    else own.single(id, product)
  },

  /** Without the favourite nothing opens: the customer has others of the product. */
  multiple(id: string, product: string): void {
    if (choicesAt(id)) customizeModal.single(id, product)
  },

  single(id: string, product: string, qty?: number): void {
    const kept = choicesAt(id)
    const choices = kept && { ...kept, ...(qty && { qty }) }
    // A product with a builder can be changed on its page only.
    if (choices?.builder || isOn(heldProduct(product)?.builder?.enabled))
      return vimo.modules.productBuilder.base.reopen(product, choices?.builder || {}, choices?.qty)
    openForm(product, () => {
      if (!choices) return
      vimo.log(['Matched a favorite product', choices])
      vimo.modules.products.favoriteProducts.customizeModal.check(choices)
    })
  },

  /** Puts the choices into the open form. */
  check(choices: FavoriteChoices): void {
    const dialog = $('#customizeProductModal')
    const line = { id: choices.id, qty: quantityOf(choices, productAt(choices.id)), ...lineOf(choices) } as CartItem
    const apply = (): void => {
      if (!dialog[0]?.isConnected) return
      vimo.modules.products.customizeModal.checkBindFields.init(line)
      hold(-1)
      dialog.find('.whyChecked').remove()
      vimo.layout.outContent(dialog.find('#customizeProductModal_tab_customize'), noticeOn(choices), 'prepend')
    }
    hold(1)
    whenCome(productsIn([line]), apply)
  },
}
