/** A telephone number with its kind: "home", "mobile" or "work". */
export interface Phone {
  type?: string
  number?: string
}

/** One delivery address of the customer. */
export interface AddressRecord {
  id?: string
  userid?: string
  /** The customer's name for it. */
  alias?: string
  /** "residential" or "commercial". */
  addresstype?: string
  business?: string
  stnumber?: string
  street?: string
  apartment?: string
  city?: string
  state?: string
  country?: string
  zipcode?: string
  near?: string
  note?: string
  isDefault?: boolean | string | number
  deleted?: boolean | string
  /** "SUCCESS" when the server could place it. */
  lastgeocoderesult?: string
  lat?: string
  lng?: string
  /** The branch nearest to it. */
  geo_branchID?: string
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
