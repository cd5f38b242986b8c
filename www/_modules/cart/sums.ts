import type { CartCustomer } from '../../core/records'
import { addressOf } from '../../core/rules/delivery'
import { isOn } from '../../core/rules/flags'
import { toNumber } from '../../core/rules/money'
import { vimo } from '../../core/vimo'
import { hasZones } from '../branchs/zones'
import { type AmountLine, amountLines, type Sums } from './rules/amountLines'
import { chosenService, enabledCarriers } from './rules/carriers'
import type { CustomerView } from './rules/display'

/** A shop whose parcels a carrier takes: the customer works out himself what that costs. */
export function hasCalculator(): boolean {
  const { cart, options } = vimo.datas
  return !hasZones() && isOn(options.shipping?.enabled) && enabledCarriers(options).length > 0 && !!cart.shipping
}

/** What the order comes to, for `amountLines`. */
export function sumsNow(): Sums {
  const { cart, user } = vimo.datas
  const { deliveryFees = 0, depositamt, discount = 0, mode, subtotal = 0, tip = 0, total = 0, useDeposit } = cart
  const hasFee = toNumber(deliveryFees) !== 0
  const isFree = !!cart.freeDelivery || !!cart.deliveryFeesExempt
  // What a delivery costs depends on where it goes.
  const isAddressOpen =
    mode === 'Delivery' && hasZones() && !hasFee && !isFree && !cart.zoneid && !addressOf(cart, user)
  return {
    ...cart,
    ...{ deliveryFees, discount, subtotal, tip, total },
    depositamt: useDeposit ? depositamt : undefined,
    isDelivered: mode === 'Delivery' && (hasCalculator() || hasFee || isFree || isAddressOpen),
    // No promotion takes anything off what a carrier asks.
    isFeeReduced: !!cart.deliveryFeesRegular || (isFree && !hasFee && !hasCalculator()),
    // An amount would promise that it costs nothing.
    isFeeOpen: isAddressOpen || (hasCalculator() && !chosenService(cart)),
  }
}

/** The same for one of those who order together. */
export function customerLines(customer: CartCustomer | CustomerView): AmountLine[] {
  const { discount = 0, subtotal = 0, taxlist, total = 0 } = customer
  const { custDelFees: deliveryFees = vimo.datas.cart.custDelFees ?? 0 } = customer as CustomerView
  return amountLines({ deliveryFees, discount, subtotal, taxlist, total })
}
