/*
 * Joins the members that manage, show and reopen favourites to the `favoriteProducts` object,
 * whose own module imports this one on demand.
 */
import '../../menu'
import './template'
import '../../../../styles/favorites.scss'
import '../../../../styles/ownPages.scss'
import { join } from '../../../../core/late'
import { vimo } from '../../../../core/vimo'
import { management, refresh } from './management'
import { load } from './page'
import { customizeModal } from './reopening'

const members = { management, customizeModal, load, refresh }
join(vimo.modules.products.favoriteProducts, members)

export type FavoriteMembers = typeof members
