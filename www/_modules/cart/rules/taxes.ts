import type { BranchRecord, CartCustomer } from '../../../core/records'
import { isOn } from '../../../core/rules/flags'
import { calculateTaxes, toCents, toFixed, toNumber } from '../../../core/rules/money'
import { counted } from './counted'
import { zoneOf } from './delivery'
import type { Pricing } from './pricing'

/** The region whose taxes are charged. A branch may name none, or have its address as a plain text. */
export function regionOf(branch: BranchRecord | undefined): { country: string; state: string } {
  const { country, state } = branch?.address ?? {}
  return branch ? { country: country || 'CA', state: state || 'QC' } : { country: '', state: '' }
}

/** The taxes of one customer, by the rates of the branch's region, and with them those of the cart. */
export function taxCustomer(pricing: Pricing, customer: CartCustomer): CartCustomer {
  const { cart, branch, options, taxes } = pricing
  const zone = zoneOf(pricing)
  const { country, state } = regionOf(branch)
  const isExempt = isOn(zone?.noTax) || isOn(zone?.notax)
  const rates = isExempt ? undefined : taxes?.[country]?.[state]
  customer.taxlist = calculateTaxes(toNumber(customer.Taxable) - toNumber(customer.discount), rates).taxes
  customer.taxAmount = 0
  cart.taxlist ??= []
  for (const line of customer.taxlist) {
    const amount = counted(toNumber(line.amount), options)
    if (amount !== toNumber(line.amount)) line.amount = toFixed(amount, 2)
    customer.taxAmount += amount
    // One by one, as the server adds them: another order gives another last digit.
    cart.taxAmount = toNumber(cart.taxAmount) + amount
    const sum = cart.taxlist.find(({ code }) => code === line.code)
    if (sum) sum.amount = toCents(toNumber(sum.amount) + amount)
    else cart.taxlist.push({ ...line })
  }
  return customer
}
