import { nameAt } from '../../../../core/customer'
import { $, type Target } from '../../../../core/dom'
import { fetchLate } from '../../../../core/late'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { byId, marks, within } from '../../marks'

/** Puts a dialog in place of the one of its kind that was open before. */
export function openDialog(id: string, markup: string): void {
  $(`#${id}`).remove()
  vimo.layout.outContent('body', markup, true)
  $(`#${id}`).modal('show')
}

/** Tells how several people order together. */
export function howTo(): void {
  openDialog(
    'howTo_multipleCustomersModal',
    render('cartCustomersHowTo', () => template.cart.customers.howToModal()),
  )
}

/** Shows the nutrition facts of all that a customer has chosen. */
export async function customerModal(row: number | string): Promise<void> {
  await fetchLate(vimo.modules.products.single)
  const { getLocale } = vimo.functions.language
  const crow = Number(row)
  const customer = vimo.datas.cart.customers[crow]
  const text = template.cart.main.nutrition?.modal
  if (!customer || !text) return
  const name = nameAt(crow) || `${getLocale('locales.cart.customers.client')} #${crow + 1}`
  const nutritionfacts = vimo.modules.products.single.nutritionalFacts(structuredClone(customer.nutrition ?? {}))
  const view = { crow, name, nutrition: { nutritionfacts } }
  openDialog(
    marks.customerNutrition,
    render('customerNutritionModal', () => template.cart.main.nutrition!.modal(), view),
  )
}

/** Asks the device where it is, which may take a moment. */
export function getPosition(cback?: Parameters<typeof vimo.functions.geoLocation.getPosition>[0]): void {
  vimo.blockUI()
  vimo.functions.geoLocation.getPosition((position) => {
    vimo.unblockUI()
    cback?.(position)
  })
}

/** Opens the cart from the buttons inside the container. */
export function viewCart(container: Target = 'body'): void {
  $(container as JQuery)
    .find(within('viewCart'))
    .off('click.viewCart')
    .on('click.viewCart', () => {
      vimo.modules.categories.showHideNav('hide')
      vimo.scrollTo(byId('top'), 300)
      vimo.log('cart.bind.viewCart, goto #!/cart')
      location.hash = '#!/cart'
    })
}
