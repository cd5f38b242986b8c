import { dialog } from '../../../../core/page/dialog'
import { render, template } from '../../../../core/templates'

export const openHowTo = dialog({
  markup: () => render('cartCustomersHowTo', () => template.cart.customers.howToModal()),
})
