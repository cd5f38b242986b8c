/*
 * Turns the state of the cart, the options and the user into the plain values that the templates
 * of the cart page read. viewOf gathers them all: it takes display copies of the customers, adds
 * numbers, taxes and amounts to them, and has the codes of promotions added last. frameOf draws on
 * the same sources but keeps only what changes the structure of the page, as a text that can be
 * compared with an earlier one. Whatever adds or removes a section of the page therefore concerns
 * both.
 */
import { cleanNames } from '../../../../core/clean'
import { hasAccount } from '../../../../core/customer'
import { atHand } from '../../../../core/late'
import { isOn, isTurnedOff } from '../../../../core/rules/flags'
import { toFixed, toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import type { AddressRecord } from '../../../account/protocol'
import { isOnlyBranch } from '../../../branchs/selection'
import { isSoldOut, productAt } from '../../../products/status'
import type { ChoicesView } from '../../choices'
import { amountLines } from '../../rules/amountLines'
import { productsIn } from '../../rules/chosenParts'
import { itemsOf, modeOf } from '../../rules/contents'
import type { CustomerView } from '../../rules/display'
import { regionOf } from '../../rules/taxes'
import { takesTips } from '../../rules/tip'
import { customerLines, sumsNow } from '../../sums'
import type { CateringQuote } from '../catering/protocol'
import { choicesNow } from '../side/panels'
import { codesView, hasNutrition, sortAddresses, taxLines } from './fcts'
import { editing } from './people'

/** What the templates of the cart page show. */
export interface FullCartView extends Partial<ReturnType<typeof codesView>> {
  customers: CustomerView[]
  /**
   * False outside catering; an empty object, which still counts as true, while there is no
   * quotation yet.
   */
  catering: CateringQuote | false
  /** Nobody is signed in who may ask for a quotation. */
  cateringMustLogin?: boolean
  addresses?: AddressRecord[]
  [field: string]: unknown
}

export const isCatering = (): boolean => vimo.datas.cart.mode === 'Catering'

const money = (amount: unknown): string => toFixed(toNumber(amount), 2)
/**
 * Zero and less give false, so that a section for the amount is left out: 4.5 stays 4.5, and 0
 * becomes false.
 */
const positive = (amount: unknown): number | false => toNumber(amount) > 0 && toNumber(amount)

/** What several people who order together can do with their orders. */
function sharing(): object {
  // All four abilities hang on one switch, and a catering order has none of them.
  const isShared = !isCatering() && !isTurnedOff(vimo.datas.options.menu?.multipleCustomers?.enabled)
  return { canDuplicate: isShared, canMoveItem: isShared, canCopyItem: isShared, canMergeClients: isShared }
}

/** The copies of the customers, with their numbers. */
function customersView(rates: Parameters<typeof taxLines>[1]): CustomerView[] {
  const customers = atHand(vimo.modules.cart.formatForDisplay)()
  for (const [crow, customer] of customers.entries()) {
    Object.assign(customer, { nb: crow + 1, taxlist: taxLines(customer.taxlist, rates) })
    // Comes after the taxes have been put in the form for display, since customerLines is given
    // the customer with that list.
    Object.assign(customer, { amountLines: customerLines(customer) })
    cleanNames(customer.items)
    // If lines can't be edited at all, no item is customizable, whatever it says itself.
    for (const item of customer.items) Object.assign(item, { customizable: !!editing() && item.customizable })
  }
  return customers
}

function summary(rates: Parameters<typeof taxLines>[1]): object {
  const { custDelFees, deliveryFees, discount, shipping, subtotal, taxlist, total } = vimo.datas.cart
  // A positive delivery fee goes before the price of a parcel, which counts only where parcels are
  // paid for. A discount of 0 stays a number, because as a text it would count as true and be
  // shown. With a subtotal of 40, a delivery fee of 5 and a discount of 3, newSubtotal is 42.00.
  return {
    deliveryFees: positive(deliveryFees) ? money(deliveryFees) : paysParcels() && shipping?.selection?.price,
    discount: toNumber(discount) && money(discount),
    newSubtotal: money(toNumber(subtotal) + toNumber(deliveryFees) - toNumber(discount)),
    subtotal: money(subtotal),
    taxlist: taxLines(taxlist, rates),
    custDelFees: money(custDelFees),
    total: money(total),
    amountLines: amountLines({ ...sumsNow(), taxlist: taxLines(taxlist, rates) }),
  }
}

const paysParcels = (): boolean =>
  vimo.cfg.site.mode === 'retail' && isOn(vimo.datas.options.shipping?.enabled) && !!vimo.datas.cart.shipping

function showsNutrition(): boolean {
  const { branchs, cart } = vimo.datas
  return hasNutrition(cart.customers) && isOn(branchs[cart.branch ?? '']?.configs?.display?.nutritionfacts?.enabled)
}

/** The tip stands among the amounts, where it can be taken back. */
const choices = (): ChoicesView => ({ ...choicesNow(), tip: 0 })

/** How long it takes grows with what is ordered: the refresh fills that in. */
const choicesFrame = (): object => {
  // Only whether there is a lead time matters to the frame: going from 20 to 25 leaves it the
  // same, going from 0 to 20 changes it.
  const { leadTime, ...others } = choices()
  return { ...others, hasLeadTime: leadTime > 0 }
}

/** What decides which lines, notices and buttons the page has, to compare: a refresh only fills those that it finds. */
export function frameOf(): string {
  const { branchs, cart } = vimo.datas
  const { country, state } = regionOf(branchs[cart.branch ?? ''])
  // A product that can be had adds nothing. Another adds three values in a row, its id and two
  // flags, so a change from unavailable to awaited is noticed too. A product that isn't found
  // counts as one that can't be had.
  const missing = productsIn(itemsOf(cart.customers)).flatMap((id) => {
    const { isAvailable, isAwaited, isOffMenu } = productAt(id) ?? {}
    return isAvailable && !isOffMenu && !isSoldOut(id) ? [] : [id, isAvailable, isAwaited]
  })
  // Of the addresses only the keys count: a new one changes the frame, an edited one doesn't. The
  // tip is left out as well, since choices sets it to 0. The codes are worked out on an empty
  // view, so that nothing but their own fields gets into the text.
  return JSON.stringify([
    [cart.branch, country, state, choicesFrame()],
    isCatering() && [hasAccount(), Object.keys(vimo.datas.user?.addresses ?? {})],
    !!cart.useDeposit && cart.depositpct,
    showsNutrition(),
    missing,
    code_promo({} as FullCartView),
  ])
}

/** Adds the codes of promotions to the view. */
export function code_promo(view: FullCartView): FullCartView {
  const { id } = vimo.cfg.site
  // The given view itself is filled and returned, not a copy.
  return Object.assign(view, codesView(vimo.datas.cart, vimo.modules.promos._datas.promos[id], id))
}

/** Works out what the page shows. */
export function viewOf(): FullCartView {
  const { cfg, datas, modules } = vimo
  const { branchs, cart, options, user } = datas
  // Undefined while no branch is chosen: choices and isPriced are then false.
  const branch = branchs[cart.branch ?? '']
  const { country, state } = regionOf(branch)
  const rates = cfg.taxs?.[country]?.[state]
  const customers = customersView(rates)
  // Called through the cart's module, which must have been loaded by now, so the code_promo that
  // stands there has the last word on the view.
  return atHand(modules.cart.main).code_promo({
    siteid: cfg.site.id,
    masterbranchid: modules.categories._branch(cart.branch ?? ''),
    branchid: cart.branch,
    branchIsOpen: modules.branchs.functions.branchIsOpen({ b: cart.branch ?? '' }),
    isOnlyBranch: isOnlyBranch(),
    choices: !!branch && choices(),
    prepTime: cart.prepTime,
    ...sharing(),
    customers,
    // The foot of the page is for a customer who orders alone.
    isShared: customers.length > 1,
    catering: isCatering() && (cart.catering ?? {}),
    ...(isCatering() && {
      cateringMustLogin: !hasAccount(),
      addresses: sortAddresses(user?.addresses),
    }),
    // Each branch and each way to order has its own prices.
    isPriced: !!branch && !!modeOf(cart),
    showoptions: true,
    caneditqty: true,
    showimage: true,
    tip: cart.tip,
    tipsallowed: takesTips(branch, cfg.site.mode === 'retail'),
    retail: cfg.site.mode === 'retail',
    orderMinAmount: positive(cart.orderMinAmount),
    custDelFees: positive(cart.custDelFees),
    deliveryFees: positive(cart.deliveryFees),
    shippingCosts: paysParcels(),
    ...(cart.useDeposit && { useDeposit: true, depositpct: cart.depositpct, depositamt: cart.depositamt }),
    showSmartComplements: isOn(options.menu?.smartComplements?.enabled),
    showResume: summary(rates),
    showNutritionalInfos: showsNutrition(),
  })
}
