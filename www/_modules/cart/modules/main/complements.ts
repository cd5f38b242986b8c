import { $ } from '../../../../core/dom'
import { fetchPart } from '../../../../core/parts'
import { request } from '../../../../core/request'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { orderNow } from '../../../products/list'
import { byId } from '../../names'

const place = (): JQuery => $(`${byId('fullCart')} .smartComplements .vimoPanelBody`)

/** What the prices of the tiles depend on, as it was when they were drawn. */
let shownFor = ''

/** Asks what would go with the order. Each product fills its own tile once it is there. */
export async function offerComplements(): Promise<void> {
  const { cart } = vimo.datas
  if (!place().children().length) vimo.spin(place())
  // The tiles come with the form of products.
  const hasTiles = await fetchPart(() => import('../../../products/customize/form/form')).catch(() => false)
  if (!hasTiles) return
  // The list is made anew when the cart is saved, which may be long ago.
  vimo.modules.cart.setCartComposition._init()
  request(
    'cart/smartComplements.suggestion',
    {
      siteid: vimo.cfg.site.id,
      branch: cart.branch ?? '',
      complements: cart.complements,
      products: cart.productsList,
      page: 'cart',
      mode: cart.mode,
      duetime: cart.duetime,
    },
    ({ suggestion = [] }) => {
      const present = place().find('.upseller').toArray()
      const order = orderNow()
      const isSame = order === shownFor && String(present.map(({ dataset }) => dataset.id)) === String(suggestion)
      if (present.length && isSame) return
      shownFor = order
      const text = (): string => template.products.customizeModal.upsellers.base()
      vimo.layout.outContent(place(), render('smartComplements', text, { upsellers: suggestion }))
      if (suggestion.length) vimo.modules.products.single.load(suggestion)
    },
  )
}
