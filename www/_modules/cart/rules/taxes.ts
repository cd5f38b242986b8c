import type { CartCustomer } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { calculateTaxes, toCents, toNumber } from '../../../core/rules/money'
import { zoneOf } from './delivery'
import type { Pricing } from './pricing'

/** The taxes of one customer, by the rates of the branch's region, and with them those of the cart. */
export function taxCustomer(pricing: Pricing, customer: CartCustomer): CartCustomer {
  const { cart, branch, taxes } = pricing
  const zone = zoneOf(pricing)
  const { country = '', state = '' } = branch?.address ?? {}
  const isExempt = isOn(zone?.noTax) || isOn(zone?.notax)
  const rates = isExempt ? undefined : taxes?.[country]?.[state]
  customer.taxlist = calculateTaxes(toNumber(customer.Taxable) - toNumber(customer.discount), rates).taxes
  customer.taxAmount = 0
  cart.taxlist ??= []
  for (const line of customer.taxlist) {
    const amount = toNumber(line.amount)
    customer.taxAmount += amount
    // One by one, as the server adds them: another order gives another last digit.
    cart.taxAmount = toNumber(cart.taxAmount) + amount
    const sum = cart.taxlist.find(({ code }) => code === line.code)
    if (sum) sum.amount = toCents(toNumber(sum.amount) + amount)
    else cart.taxlist.push({ ...line })
  }
  return customer
}
