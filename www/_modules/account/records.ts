/** A telephone number with its kind: "home", "mobile" or "work". */
export interface Phone {
  type?: string
  number?: string
}

/** One delivery address of the customer. */
export interface AddressRecord {
  id?: string
  zipcode?: string
  deleted?: boolean
  /** "home", "mobile", "phone_work" or "custom" for the address's own number. */
  usePhone?: string
  phone?: string
  phoneType?: string
  branch?: { uid?: string; zone?: string; name?: string }
}

declare module '../../core/records' {
  interface CustomerRecord {
    /** "active", "inactive", "disabled" or "pendingApproval". */
    accountStatus?: string
    /** Home number. */
    phone?: string | Phone
    mobile?: string | Phone
    phone_work?: string | Phone
    /** The number to call: "home", "mobile" or "workPhone". */
    phonetype?: string
    language?: string
    country?: string
    dateformat?: string
    addresses?: Record<string, AddressRecord>
    cards?: Record<string, unknown> | null
    loyaltyCards?: Record<string, unknown> | null
  }
}
