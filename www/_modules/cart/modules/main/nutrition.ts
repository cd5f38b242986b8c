/*
 * Fetches the products module first; only then does the dialog build its markup, in one go, from
 * that module and the customer's record in the cart.
 */
import { nameAt } from '../../../../core/customer'
import { atHand, fetchLate } from '../../../../core/late'
import { dialog } from '../../../../core/page/dialog'
import { render, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'

const open = dialog({
  markup(crow: number) {
    const { nutrition } = vimo.datas.cart.customers[crow]!
    const name = nameAt(crow) || `${vimo.functions.language.getLocale('locales.cart.customers.client')} #${crow + 1}`
    // The facts are worked out on a copy, so the cart's own record stays as it is.
    const nutritionfacts = atHand(vimo.modules.products.single).nutritionalFacts(structuredClone(nutrition ?? {}))
    const view = { crow, name, nutrition: { nutritionfacts } }
    return render('customerNutritionModal', () => template.cart.main.nutrition!.modal(), view)
  },
})

/** Shows the nutrition facts of all that a customer has chosen. */
export async function customerModal(row: number | string): Promise<void> {
  await fetchLate(vimo.modules.products.single)
  // Looked up after the wait, since the customer may have left the cart meanwhile.
  if (vimo.datas.cart.customers[Number(row)]) open(Number(row))
}
