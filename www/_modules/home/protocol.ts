import type { Flag } from '../../core/rules/flags'

/** An address as the search form sends it: texts only. */
export interface AddressSearch {
  address?: string
  stnumber?: string
  street?: string
  city?: string
  state?: string
  zipcode?: string
  country?: string
  lat?: string
  lng?: string
  mode?: string
  duetime?: string
}

/** The answer to a search, in the message "branchs/branchSearchResult" to the module that asked. */
export interface BranchSearchResult {
  items: {
    /** Branch id. */
    id: string
    /** "out_of_zone" when the branch doesn't deliver to the address. */
    status?: string
    zoneid?: string
    fees?: string
    min_amount?: string
    advanced?: { free?: { minAmnt?: number | string } }
    branch?: {
      health?: string
      online?: boolean | Flag
      enabled?: number | Flag
      fees?: string
      /** Shown as it comes. */
      distance?: number | string
    }
  }[]
  /** "FAILED" when the server couldn't place the address. */
  geocoding?: string
  /** Where the server placed it. */
  search?: { lat: number; lng: number }
}

declare module '../../core/protocol' {
  interface Requests {
    /** The branches that deliver to an address, typed or kept in the account. */
    'branchs/searchByAddress': { datas: { search: AddressSearch | { id: string; mode: string } } }
  }
}
