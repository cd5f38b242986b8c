import { changed } from './changed'
import { decodeHtmlEntity } from './functions/strings'
import type { CustomerRecord } from './records'
import { vimo } from './vimo'

/** The customer's names as plain texts: the server writes accents and signs as character references. */
export function customerNames(user: CustomerRecord): { firstname: string; lastname: string; name: string } {
  const [firstname, lastname] = [user.firstname, user.lastname].map((name) => decodeHtmlEntity(name ?? ''))
  return { firstname: firstname!, lastname: lastname!, name: `${firstname} ${lastname}` }
}

const parts: (() => void)[] = []

/** A module that keeps something of the customer's account says here, once, how to forget it. */
export function onCustomerLeaves(forget: () => void): void {
  parts.push(forget)
}

/**
 * Clears what the page knows of the customer's account, so that the next one on this device finds nothing of it:
 * at a sign-out, and when the server names another customer or none. The order being built is no part of it.
 */
export function forgetCustomer(): void {
  vimo.datas.user = {}
  changed()
  for (const forget of parts)
    try {
      forget()
    } catch (error) {
      vimo.log('E', `forgetCustomer: ${(error as Error).message}`)
    }
}
