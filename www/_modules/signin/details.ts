import { customerNames } from '../../core/customer'
import type { CustomerRecord } from '../../core/records'
import { numberOf } from '../account/fcts'

export interface GuestDetails {
  firstname?: string
  lastname?: string
  phone?: string
  email?: string
}

/** What a guest has told of himself, as he has typed it: after a reload only the server knows it. */
export function detailsOf(guest: CustomerRecord): GuestDetails {
  const { firstname, lastname } = customerNames(guest)
  return { firstname, lastname, phone: numberOf(guest.phone), email: guest.email }
}
