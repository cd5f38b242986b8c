/*
 * Lets the people who order together pick whose order the next product goes into: each select
 * lists the rows of `cart.customers`, and the choice lands in `cart.currentClient`, which the
 * building and filing of items read.
 */
import { nameAt } from '../../core/customer'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { vimo } from '../../core/vimo'
import './products'

const selectors = '.productsClientSelection'

/** Fills every list of the customers who order together, and follows the choice of the one who gets what is added next. */
function bindClientSelection(reset = false): void {
  const { cart } = vimo.datas
  const client = vimo.functions.language.getLocale('cart.customers.client')
  // A second customer without a name shows as the translated word with #2, while the value of the
  // option is the row, 1.
  const names = cart.customers.map((_, row) => nameAt(row) || `${client} #${row + 1}`)
  for (const element of $(selectors).toArray()) {
    const field = $(element).find('select')
    if (reset) field.empty()
    // Options already there stay, so changed names show only after a `reset`.
    if (!field.children().length)
      field.append(names.map((name, row) => $('<option>').val(row).text(name)) as unknown as JQuery)
    field
      .val(String(cart.currentClient || 0))
      .off('change.customer')
      .on('change.customer', () => {
        vimo.datas.cart.currentClient = Number(field.val())
        // Setting a value through jQuery fires no change event, so the selects don't set each
        // other off.
        $(selectors).find('select').val(String(field.val()))
        field.trigger('blur')
      })
    $(element)
      .find('.addCustomer')
      .off('click.customer')
      .on('click.customer', () => vimo.modules.cart.customers.add())
    vimo.functions.language.parseLocales(element)
  }
}

join(vimo.modules.products, { bindClientSelection })

declare module '../../core/vimo' {
  interface ProductsModules {
    bindClientSelection: typeof bindClientSelection
  }
}
