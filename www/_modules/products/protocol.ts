import type { ByLanguage, ProductRecord } from '../../core/records'
import type { Flag } from '../../core/rules/flags'
import type { Mode } from '../../core/vimo'

/** On or off, overall and by weekday: seven flags from Sunday, or an empty text and seven from Monday. */
export interface ProductStatus {
  enabled?: Flag
  days?: (Flag | '')[]
}
/** The status overall and per ordering mode. */
export type ProductEnabled = ProductStatus & { [Name in Mode]?: ProductStatus }

export interface SpecialPrice {
  startDate: string
  endDate: string
  unitPrice: number | string
}
export type ModePrices = { [Name in Mode]?: number | string }
/** Prices for orders online; "free_" before a mode makes the product free there. */
export type WebPrices = ModePrices & { [Name in Mode as `free_${Name}`]?: Flag }

/** A product offered inside another one: its id, or a record with it. */
export type ProductChoice = string | { id: string }

export interface ExtrasGroup {
  type: 'single' | 'multiple' | 'mandatory'
  label: ByLanguage
  items: ProductChoice[]
  allowHalves?: Flag
  allowQty?: Flag
  maxUnitQty?: number | string
  maxGroupQty?: number | string
  /** "none", or the number of a consolidated group, counted from 1. */
  consolidatedGroup?: string
  /** Columns of twelve. */
  itemWidth?: string
}
export interface Extras {
  enabled: Flag
  maxExtras?: number | string
  /** The customer chooses as many extras as products. */
  partyCombo?: { enabled?: Flag; byGroup?: { enabled?: Flag } }
  consolidatedGroups?: {
    enabled?: Flag
    groups?: { label: ByLanguage; type: string; maxUnitQty?: string; maxGroupQty?: string }[]
  }
  groups: ExtrasGroup[]
}
export interface Inclusions {
  enabled: Flag
  hideNotice?: Flag
  splitToPage?: { enabled?: Flag }
  groups: { label: ByLanguage; items: ProductChoice[]; customize?: { enabled?: Flag } }[]
}
export interface BuilderGroup {
  type: 'mandatory' | 'multiple' | 'single' | 'unique'
  /** "grid" for tiles with pictures, else a list. */
  display?: string
  forcePriceZero?: Flag
  /** How many must and may be chosen; 0 is no bound. */
  limits?: { lower: number; upper: number }
  /** The page of the product gives each its place; `srow` and `grow` are those of steps and groups. */
  items: { id: string; irow?: number }[]
  grow?: number
  label: ByLanguage
  locales?: { label?: ByLanguage }
}
export interface BuilderStep {
  groups: BuilderGroup[]
  srow?: number
  label: ByLanguage
  locales?: { label?: ByLanguage; description?: ByLanguage }
}
export interface Builder {
  enabled: Flag
  steps: BuilderStep[]
}

export interface Stock {
  units?: number
  /** What happens at zero: "notify", "notice" or "disable". */
  action?: string
}

/** By nutrient; `dailyValue` is a percentage. */
export type NutritionFacts = Record<string, { value: number | string; dailyValue?: string }>

export interface ProductInfos {
  /** "xs", "sm", "md", "lg", "xl" or "half". */
  size?: string
  sizeFeminine?: Flag
  allergies?: { peanutFree?: Flag | boolean; contains?: Record<string, boolean> }
  pungency?: { custom?: { level?: { value: number; scale: number } } }
  nutritionfacts?: NutritionFacts
  /** The parcel in which a shop sends the product. */
  shipping?: { size?: Record<'depth' | 'height' | 'width', string>; weight?: string }
}

declare module '../../core/records' {
  interface CustomerRecord {
    favoriteProducts?: FavoriteRecord[]
  }
  interface ProductRecord {
    /** The menu branch that holds the product. */
    clientid?: string
    /** Its category. */
    divisionid?: string
    /** Its code in the point of sale. */
    codepos?: string
    defaultname?: string
    /** By language code. */
    locales?: Record<string, { name?: string; description?: string; ingredients?: string }>
    /** `main` names the kind of product, such as "pizza". */
    type?: { main?: string; extra?: { fullOnly?: Flag; noQtys?: Flag } }
    price?: ModePrices & { special?: SpecialPrice[] }
    webprice?: WebPrices
    /** By branch id. */
    priceOverride?: Record<string, { price?: ModePrices; webprice?: WebPrices; special?: SpecialPrice[] }>
    enabled?: ProductEnabled
    /** By branch id. */
    statusOverride?: Record<string, { enabled?: ProductEnabled }>
    extras?: Extras
    inclusions?: Inclusions
    halfnhalf?: { enabled: Flag; items: ProductChoice[] }
    builder?: Builder
    mustCustomize?: Flag
    imageid?: string
    imageInfos?: ImageInfos
    /** The gallery's image ids. */
    images?: string[]
    bannerImage?: string
    bannerImageInfos?: ImageInfos
    promo?: { image?: string }
    featured?: { enabled?: Flag }
    /** Group inside a grouped category, counted from 1. */
    catGrp?: number
    minQty?: number
    preSelected?: Flag
    /** The product whose price a half portion of this one takes. */
    half?: string
    /** A restaurant's order needs a meal to be complete. With a `mealCount` of 0 the product is none. */
    isMeal?: Flag | { enabled?: Flag; mealCount?: string }
    /** Minutes. */
    preparation?: { time?: number | { unit?: number } }
    infos?: ProductInfos
    taxable?: { enabled?: Flag }
    stock?: Stock
    /** The last answer of the availability rule. */
    isAvailable?: boolean
    /** It hasn't come yet: nobody knows whether it can be had. */
    isAwaited?: boolean
    /** The order can have it inside other products only. */
    isOffMenu?: boolean
  }
}

/** A customer's saved customization of a product. */
export interface FavoriteRecord {
  id: string
  productid: string
  /** 1, or 0 once deleted. */
  active: number | string
  data: unknown
}

/** What a request for products brings back to whoever sent it. */
export interface BatchVars {
  /** The element that the products are for; the category page without it. */
  selector?: string
  /** Ask again for what has been loaded. */
  force?: boolean
}

/** Some products of a category, in its order. */
export interface ProductBatch {
  result: 'success' | 'error'
  errormsg?: string
  items: Record<string, ProductRecord>
  start: number
  count: number
  totalAvailable: number
  /** The category, or "featured" or "complements". */
  divisionid: string
  /** The request's own, echoed. */
  vars?: BatchVars
  lastUpdated?: number | string
  /** Present in an answer that holds changes only. */
  updatedSince?: number | string
  /** The client's own note of how old it may be. */
  since?: number
}

declare module '../../core/protocol' {
  interface FromServer {
    'products/getProduct': { item?: ProductRecord; errormsg?: string; id?: string }
    'products/stockUpdate': { id: string; units: number }
    'products/productUpdate': { id: string }
    'products/adminUpdate': { id: string }
    /** The product's new image. */
    'products/imageUpdate': { id: string; image: string }
    'products/getFavoriteProducts': FavoriteRecord[]
    'products/savedFavoriteProducts': FavoriteRecord
    'products/favoriteDeleted': { id: string }
  }
  interface Requests {
    'products/get': {
      datas: {
        branch: string
        mode: string | null
        divisionid: string
        language?: string
        start: number
        /** "name-asc", "name-desc", "price-asc" or "price-desc". */
        sort?: string
        vars?: BatchVars
        updatedSince?: number | string
        dev_opt_no_cache?: true
        clearCache?: true
        forceCacheReload?: true
      }
      reply: ProductBatch
    }
    'products/getSimilarProducts': {
      datas: {
        branch: string
        mode: string | null
        divisionid: string
        language?: string
        exclude: string[]
        sort: 'random'
        start: number
        limit: number
      }
      reply: ProductBatch
    }
    'products/search': {
      datas: { q: string; mode: string | null; language: string; branch: string }
      reply: { results: { id: string; name?: string; defaultname?: string; price: number | string }[] }
    }
    'products/getProduct': {
      datas: { branch: string; mode: string | null; id: string; parent: string | false; dev_opt_no_cache?: true }
      reply: { item: ProductRecord } | { errormsg: 'unknown_product'; id: string }
    }
    'products/getPriceAndStatusOverride': {
      datas: { branch: string; id: string }
      reply: Pick<ProductRecord, 'priceOverride' | 'statusOverride'> & { id: string; branch: string }
    }
    'products/saveFavorite': {
      datas: { alias: string; id: string; data: unknown; user: string; siteid: string }
      reply: undefined
    }
    'products/deleteFavorite': { datas: { id: string; siteid: string; user: string }; reply: undefined }
    'products/getStock': { datas: { branch: string; id: string }; reply: { stock?: Stock } }
    /** Products to offer beside a product, or on the cart page, from what the cart holds. */
    'cart/smartComplements.suggestion': {
      datas: {
        id?: string
        catid?: string
        /** The product's main type or id, or "cart". */
        page: string
        siteid: string
        branch: string
        complements?: unknown
        products?: string[]
        mode: string | null
        duetime?: string | number | null
      }
      reply: { id?: string; catid?: string; suggestion: string[] }
    }
  }
}
