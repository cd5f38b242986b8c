import { $ } from '../../../../core/dom'
import { fetchPart } from '../../../../core/parts'
import { request } from '../../../../core/request'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { byId } from '../../marks'

const place = (): JQuery => $(`${byId('fullCart')} .smartComplements .vimoPanelBody`)

/** Asks what would go with the order. Each product fills its own tile once it is there. */
export async function offerComplements(): Promise<void> {
  const { cart } = vimo.datas
  vimo.modules.cart.setCartComposition._init()
  vimo.spin(place())
  await fetchPart(() => import('../../../products/modules/customizeModal/form')).catch(() => {})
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
      const text = (): string => template.products.customizeModal.upsellers.base()
      vimo.layout.outContent(place(), render('smartComplements', text, { upsellers: suggestion }))
      if (suggestion.length) vimo.modules.products.single.load(suggestion)
    },
  )
}
