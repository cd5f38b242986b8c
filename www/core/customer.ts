import { vimo } from './vimo'

const parts: (() => void)[] = []

/** A module that keeps something of the customer's says here how to forget it, once, when it loads. */
export function onCustomerLeaves(forget: () => void): void {
  parts.push(forget)
}

/** Clears everything that belongs to the customer, so that the next one on this device finds nothing of it. */
export function forgetCustomer(): void {
  for (const forget of parts)
    try {
      forget()
    } catch (error) {
      vimo.log('E', `forgetCustomer: ${(error as Error).message}`)
    }
}
