import type { Override, Switch } from '../../core/rules/flags'
import type { DayHours, Minutes } from '../../core/rules/hours'
import type { BranchSearchResult } from '../home/protocol'

/** What a branch has set for one ordering mode. */
export interface BranchMode {
  enabled?: Switch
  /** Preparation time. */
  leadtime?: Minutes
  /** Seven days, Sunday first. */
  hours?: DayHours[]
  /** Hours before a window opens from which orders for it are taken, or "none". */
  preOrder?: { delay?: number | string }
  /** An order may be due at the very opening. */
  availableAtOpen?: { enabled?: Switch }
  /** Only "as soon as possible" is offered. */
  asapOnly?: { enabled?: Switch }
  paymentMode?: string
  /** Percentage of the total that is paid in advance. */
  defaultDeposit?: number | string
}

/** What the point of sale has set for the moment. */
export interface PosOverrides {
  status?: { override?: Override<string> }
  leadtime?: { override?: Override<Minutes> }
}
/** The settings of a branch's point of sale; those of a single mode stand under the mode's name. */
export interface BranchPos extends PosOverrides {
  integrated?: Switch
  Delivery?: PosOverrides
  Carryout?: PosOverrides
  Inhouse?: PosOverrides
  Catering?: PosOverrides
  stockunits?: { enabled?: Switch; action?: string }
  invoice?: {
    options?: {
      tip?: Switch
      creditcards?: { enable?: Switch }
      cod?: { cash?: { enable?: Switch }; card?: { enable?: Switch } }
      loyaltyCards?: { enabled?: Switch }
    }
  }
  centralmenu?: {
    override?: {
      prices?: { enabled?: Switch }
      status?: { enabled?: Switch }
      masterDisabled?: { enabled?: Switch }
    }
  }
}

export interface DeliveryZone {
  fees?: number | string
  min_amount?: number | string
  advanced?: { free?: { minAmnt?: number | string } }
  notax?: Switch
  noTax?: Switch
}

export interface BranchConfigs {
  /** By ordering mode. */
  modes?: Record<string, BranchMode | undefined>
  pos?: BranchPos
  zones?: Record<string, DeliveryZone | undefined>
  /** The branch whose menu this branch uses. */
  menu?: { master?: string }
  display?: { nutritionfacts?: { enabled?: Switch } }
  /** Registration numbers by tax code. */
  taxes?: Record<string, string>
  /** An image id, or "default" for the site's logo. */
  logo?: string | { id?: string; mimetype?: string }
  noOrderTimeout?: Switch
  headOffice?: { dataSync?: { group?: string } }
}

export interface BranchAddress {
  stnumber?: string
  street?: string
  city?: string
  state?: string
  zipcode?: string
  country?: string
  lat?: number
  lng?: number
  phone?: string
  tollfree?: string
  coords?: { lat: number; lng: number }
}

/** A change of a branch's state; what is missing stays as it is. */
export interface BranchStatusChange {
  id: string
  online?: Switch
  enabled?: Switch
  health?: string
  lastActive?: string
}

declare module '../../core/records' {
  interface BranchRecord {
    name?: string
    /** Id of the site that owns the branch. */
    master?: string
    timezone?: string
    /** The branch takes online orders at all; one that doesn't is shown as coming soon. */
    online?: Switch
    /** Older name of `online`. */
    online_status?: Switch
    enabled?: Switch
    /** State of the link between the server and the point of sale: "OK" or "FAIL". */
    health?: string
    /** Last sign of life of the point of sale, ISO 8601. */
    lastActive?: string
    /** Left out of searches and lists. */
    stealth?: boolean
    /** "Completed" once the branch is set up. */
    setup?: string
    phone?: string
    tollfree?: string
    address?: BranchAddress
    configs?: BranchConfigs
  }
  interface SiteOptions {
    /** "restaurant" or "retail". */
    mode?: string
    /** Branches that share one menu. */
    centralmenu?: {
      enabled?: Switch
      groups?: { branch?: string; isDefault?: Switch }[]
      /** The one menu branch of a site without groups. */
      branch?: string
      /** Whether branches have a say in what they sell, and whether it counts alone. */
      override?: { status?: { enabled?: Switch }; masterDisabled?: { enabled?: Switch } }
    }
    delays?: { timespan?: number | string }
  }
  interface MenuOptions {
    accountRequired?: { enabled?: Switch }
    accountsNeedApproval?: { enabled?: Switch }
    guestCheckout?: { enabled?: Switch; maxAmnt?: number | string; emailMandatory?: Switch }
  }
  interface CustomerRecord {
    accountConfig?: {
      /** "all", branch ids, or "group:" and the id of a menu branch. */
      allowedBranchs?: string[] | Record<string, string>
    }
  }
}

declare module '../../core/protocol' {
  interface FromServer {
    /** The answer to a search, with the module that asked in `refModule` beside it. */
    'branchs/branchSearchResult': BranchSearchResult
    'branchs/addressUpdated': { id: string; address: BranchAddress }
    'branchs/configUpdated': { id: string; configs: BranchConfigs }
    'branchs/branchStatusChange': BranchStatusChange
    /** One value of a branch's settings, at its dotted path. */
    'branchs/settings.set': { id: string; path: string; value: unknown }
  }
}
