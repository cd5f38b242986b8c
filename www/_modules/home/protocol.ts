import type { Point } from '../../core/functions/geolocation'
import type { BranchRecord } from '../../core/records'
import type { Flag, Switch } from '../../core/rules/flags'

/** Pictures above the merchant's own start page. */
export interface SliderOptions {
  enabled?: Switch
  configs?: {
    /** The design size of the slides, in pixels. */
    size?: { width?: number | string; height?: number | string }
    /** By language. */
    slides?: Record<string, { name?: string; bgImage: string }[] | undefined>
    slideTransition?: string
    /** Milliseconds. */
    slideTransitionSpeed?: number | string
    timeout?: number | string
    controls?: Switch
    pager?: Switch
    progressLine?: Switch
    pauseOnHover?: Switch
  }
}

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

/** The client itself finds the branches of a city: their records stand in the list as they are. */
export type SearchAnswer = Partial<BranchSearchResult>

/** What the list shows of a branch. */
export interface BranchRow {
  /** Position in the list, and number of the marker on the map. */
  marker: number
  id: string
  inzone: true
  zoneid?: string
  delivery_fees?: number | false
  free_delivery_min_amnt?: number
  min_amount?: number | false
  cls: string
  name?: string
  mode_enabled: boolean
  status_online: boolean
  status_enabled: boolean
  /** Also a branch that can't be reached shows its menu. */
  status_health: 1
  health?: string
  hours_cls: string
  hours_label: string | false
  hours_lang: string
  address: Partial<NonNullable<BranchRecord['address']>>
  addresshtml: { value: string }[]
  phone: string
  /** As the crow flies. */
  approxDistance?: number
  /** Metres by road. */
  distance?: number
}

/** What the templates of the list take. */
export interface ResultView {
  geocodefailed?: boolean
  showbranchs: boolean
  /** Nobody delivers there, but the customer may pick his order up. */
  offersPickup?: boolean
  /** One of them takes an order for that time. */
  canOrder?: boolean
  /** One of them offers the mode at all. */
  hasMode?: boolean
  branchs: BranchRow[]
  mode?: string | null
  /** Minutes of preparation: a range, or the one number. */
  leadtime?: number | { min: number; max: number }
  origin?: Point
}

declare module '../../core/protocol' {
  interface FromServer {
    /** The answer to a search of the start screen, handed on by the branches' module. */
    'home/branchSearchResult': BranchSearchResult
  }
  interface Requests {
    /** The branches that deliver to an address, typed or kept in the account. */
    'branchs/searchByAddress': { datas: { search: AddressSearch | { id: string; mode: string } } }
  }
}

declare module '../../core/records' {
  interface SiteOptions {
    /** How many days ahead an order may be placed. */
    preorders?: { enabled?: Switch; days?: number | string }
  }
  interface DesignOptions {
    homePage?: {
      /** The merchant's own home page. */
      custom?: string | ByLanguage
      /** What the choice of a mode says under the branch's name. */
      modeSelect?: { message?: string | ByLanguage }
      slider?: SliderOptions
    }
  }
}
