import type { ByLanguage, CategoryRecord, ImageInfos } from '../../core/records'
import type { Flag } from '../../core/rules/flags'

/** A picture of a category: `id` is an image id or "none". */
export interface CategoryImage extends ImageInfos {
  href?: string
  /** Percentage. */
  opacity?: number | string
}

/** Each value may be "useSiteDefault". */
export interface GroupOptions {
  /** "buttons", or else a drop-down list. */
  displayMode?: string
  /** Columns of twelve, by size of screen: "xs", "sm", "md" and "lg". */
  btnSize?: Record<string, string>
}

export interface CategoryOptions {
  availability?: {
    enabled?: Flag
    /** "enabled" when the category is available while no availability group decides. */
    default_status?: string
    /** One entry per availability group of the site, in the same order. */
    groups?: { status?: 'enabled' | 'disabled' | 'na' }[]
    disabledByBranch?: Record<string, { enabled?: Flag }>
  }
  images?: {
    thumbnail?: CategoryImage
    banner?: CategoryImage
    footerBanner?: CategoryImage
    background?: CategoryImage
  }
  groupProducts?: {
    enabled?: Flag
    label?: string | ByLanguage
    options?: GroupOptions
  }
  isFavorite?: { enabled?: Flag }
  isGlutenFree?: { enabled?: Flag }
  isVege?: { enabled?: Flag }
  restricted?: { needidcard?: { enabled?: Flag } }
  upsellers?: { enabled?: Flag; products?: string[] }
  imageStack?: { enabled?: Flag }
}

/** The site's times of service. A category has a status for each group, at the same position. */
export interface AvailabilityGroups {
  enabled?: Flag
  groups?: {
    enabled?: Flag
    modes?: Record<string, { enabled?: Flag }>
    /** By weekday from Sunday. */
    days?: Record<number, { enabled?: Flag }>
    /** Minutes since midnight as text: from "0000" to "1440" for the whole day. */
    start_time?: string | number
    end_time?: string | number
  }[]
}

declare module '../../core/records' {
  interface MenuOptions {
    availabilityGroups?: AvailabilityGroups
  }
  interface CategoryRecord {
    /** The branch whose menu it belongs to, where the server tells. */
    clientid?: string
    /** The master category; a top-level category carries its own id or none. */
    parent?: string
    /** May hold markup. */
    name?: string
    defaultname?: string
    /** Sort position. */
    indexer?: number
    enabled?: Flag
    thumbnail?: string
    /** By language code. */
    locales?: Record<string, { name?: string; description?: string }>
    options?: CategoryOptions

    /** The last answer of the availability rule. */
    isAvailable?: boolean
    /** Other categories belong to it. */
    hasslaves?: boolean
    /** Some of its products have come; the rest goes on from a position, unless all have. */
    productsLoaded?: boolean
    productsNext?: number
    productsTotal?: number
    /** The order in which they came, and what it goes by. */
    productsSort?: string
    /** The server's clock at the last answer with products of the category. */
    productsLastLoaded?: number | string
    /** When the products of the category changed last, in the server's own form. */
    productsLastUpdated?: number | string
  }
}

/** A category as the templates take it. */
export interface CategoryView extends CategoryRecord {
  /** Where the locale engine finds the name and the description. */
  localepath: string
  description: string
  isSlave?: 1
  /** The categories under it. */
  slaves: CategoryView[]
  imageid: string
  imageInfos: ImageInfos | ''
  hasBanner: boolean
  hasThumb: boolean
  /** A list, so that a template's section shows once. */
  isFavorite: [true] | false
  isGlutenFree: [true] | false
  isVege: [true] | false
}

/** The categories of one menu branch, as the server and the catalogue file give them. */
export interface CategoryList {
  items: CategoryRecord[]
  /** Products with a step-by-step builder that the menu lists. */
  builder?: string[]
}

declare module '../../core/protocol' {
  interface FromServer {
    'categories/get': CategoryList
    /** The fields of a category that changed; `clientid` is its menu branch. */
    'categories/adminUpdate': Partial<CategoryRecord> & { clientid: string; id: string }
  }
  interface Requests {
    'categories/get': {
      datas: { branch: string; mode: string | null; dev_opt_no_cache?: true; clearCache?: true }
      reply: CategoryList
    }
  }
}
