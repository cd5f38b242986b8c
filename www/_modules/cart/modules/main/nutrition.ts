import { nameAt } from '../../../../core/customer'
import { fetchLate } from '../../../../core/late'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'
import { marks } from '../../marks'
import { openDialog } from '../update/dialogs'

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
