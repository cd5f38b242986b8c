import { changed } from './changed'
import { asTyped } from './functions/strings'
import type { Cart, CustomerRecord } from './records'
import { isMember } from './rules/guests'
import { customersDatas } from './rules/ownership'
import { callBacks } from './socket/callbacks'
import { isFilled, isKiosk, storeKey } from './state'
import { vimo } from './vimo'

/** The customer's names as plain texts. */
export function customerNames(user: CustomerRecord): { firstname: string; lastname: string; name: string } {
  const [firstname, lastname] = [user.firstname, user.lastname].map((name) => asTyped(name))
  return { firstname: firstname!, lastname: lastname!, name: `${firstname} ${lastname}` }
}

/** The first name of whoever orders, with an account or without, as far as he has told it. */
export function firstName(cart: Partial<Cart> = vimo.datas.cart): string {
  const { user } = vimo.datas
  const told = [user, cart.guestInfos?.signup, cart.anonymous].find((one) => one?.firstname)
  return customerNames(told ?? {}).firstname
}

/** Somebody with an account: a guest has none. */
export const hasAccount = (user = vimo.datas.user): boolean => isMember(user)

/** The page on which somebody signs in. That of a guest is another one: he gives his address there, then his password. */
export const signinPage = (): string => (isFilled(vimo.datas.user) && !hasAccount() ? '#!/guestSignup' : '#!/signin')

/** The name at a row of the cart's customers, as far as it is known: the first is whoever has signed in. */
export function nameAt(crow: number): string {
  const { cart, user } = vimo.datas
  return cart.customers[crow]?.name || (crow === 0 && user ? customerNames(user).firstname : '')
}

/**
 * Keeps the address with which the customer signs in next time. The next one of a kiosk is a stranger: what an older version has
 * kept goes too.
 */
export function keepEmail(email?: string): void {
  const key = storeKey('account.email')
  if (isKiosk()) vimo.storage.removeItem(key)
  else if (email) vimo.storage.setItem(key, email)
}

const parts: (() => void)[] = []

/** A module that keeps something of the customer's account says here, once, how to forget it. */
export function onCustomerLeaves(forget: () => void): void {
  parts.push(forget)
}

/** Whoever stands before the page, with an account or without. */
let visitor = {}

/** Wraps a step that follows something slow: it is dropped once the customer who has asked for it has left. */
export function forVisitor<Given extends unknown[]>(step?: (...given: Given) => void): (...given: Given) => void {
  const own = visitor
  return (...given) => {
    if (own === visitor) step?.(...given)
  }
}

/** Drops what is under way for the customer who leaves: it mustn't reach the next one here. */
export function visitorLeaves(): void {
  visitor = {}
  callBacks.forget()
}

/**
 * Clears what the page knows of the customer's account, so that the next one on this device finds nothing of it:
 * at a sign-out, and when the server names another customer or none. The order being built is no part of it.
 */
export function forgetCustomer(): void {
  const { datas } = vimo
  for (const name in customersDatas) delete datas[name as keyof typeof customersDatas]
  Object.assign(datas, { user: {}, userOrders: {} })
  callBacks.forget()
  changed()
  for (const forget of parts)
    try {
      forget()
    } catch (error) {
      vimo.log('E', `forgetCustomer: ${(error as Error).message}`)
    }
}
