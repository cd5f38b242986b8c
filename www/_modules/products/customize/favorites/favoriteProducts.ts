import { later } from '../../../../core/late'
import { isOn } from '../../../../core/rules/flags'
import { vimo } from '../../../../core/vimo'
import type { FavoriteMembers } from './favorites'

const index = {
  /** Notes of which products the customer has favourites. */
  rebuildIndexArray(): void {
    const { user } = vimo.datas
    const active = (user?.favoriteProducts ?? []).filter((favorite) => isOn(favorite?.active))
    if (user) user.favoriteProductsArray = [...new Set(active.map(({ productid }) => productid))]
  },
}

/** The customer's own customizations of products, kept under names of his own. */
export const favoriteProducts: typeof index & FavoriteMembers = later(index, {}, () => import('./favorites'))
