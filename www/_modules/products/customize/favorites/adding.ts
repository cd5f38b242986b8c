/*
 * Finds a favourite of the customer by its id, reads the choices saved in it and hands them to one
 * of two builders: one for products put together in steps, one for customized products. Where
 * favourites or choices are lacking it logs a warning, and nothing is added.
 */
import type { CartItem } from '../../../../core/records'
import { vimo } from '../../../../core/vimo'
import { unitsOf } from '../../../cart/rules/stock'
import type { Built } from '../adding/building'
import { addToCart } from '../adding/chosen'
import { choicesOf } from '../rules/favorites'
import { readFavorite } from './fcts'

export interface FavoriteRequest {
  favorite: { fav: string }
  item: CartItem
  cback: Built
}

/** Makes a cart item of what the customer has saved. */
export function addFavorite(request: FavoriteRequest): void {
  const { favorite, item, cback } = request
  const favorites = vimo.datas.user?.favoriteProducts
  const warn = (text: string, values: unknown): void =>
    vimo.log('W', `User addToCart from favorites -> ${text}${JSON.stringify(values)}`, true)
  if (!favorites?.length) return warn('no favorites; logging vars and user favs', { favs: favorites, vars: request })
  const saved = favorites.find(({ id }) => id === favorite.fav)
  // An unknown id ends here without a warning, and the callback isn't called.
  if (!saved) return
  const choices = readFavorite(saved)?.choices
  if (!choices) return warn('no choices saved; logging favorite', saved)
  vimo.log('L', `Adding favorite product: ${JSON.stringify(choices)}`)
  const qty = unitsOf(item.qty)
  // This way takes only the quantity from `item`; the result goes to `isListed` and not to
  // `cback`.
  if (choices.builder) {
    const builder = addToCart.format.favoriteToBuilder(choices.builder)
    return addToCart.build.item({ builder, id: choices.id, qty, cback: (built) => addToCart.isListed(built) })
  }
  // `false` stands for nothing to choose and passes, while an empty list means that nothing was
  // chosen and stops the adding.
  const { _extras, _inclusions } = choices
  if (_extras && !_extras.length) return warn('no custom extras; logging custom', choices)
  if (_inclusions && !_inclusions.length) return warn('custom.inclusions; logging custom', choices)
  // Written into the caller's own object, which the builder then receives.
  item.qty = qty
  addToCart.build.customized._init(item, choicesOf(choices), cback)
}
