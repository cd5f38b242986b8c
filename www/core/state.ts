import { merge } from './merge'
import type { DeviceRecord } from './mobile/shell'
import type { BranchRecord, Cart, CategoryRecord, CustomerRecord, ProductRecord, SiteOptions } from './records'
import { type Flag, isOn, isTurnedOff } from './rules/flags'
import { isGuest } from './rules/guests'
import { drop, ofCustomer, ofGuest, untilReload } from './rules/ownership'
import { _modes, type Mode, vimo } from './vimo'

/** Name of a key of the site's persistent store. */
export const storeKey = (name: string): string => `vimo.${vimo.cfg.site.id}.${name}`

/** Tells whether a record has arrived: most of them are empty until the server sends them. */
export const isFilled = (record: object | null | undefined): boolean => Object.keys(record ?? {}).length > 0

/** The site options have come: nearly everything else of the page waits for them. */
export const hasOptions = (): boolean => isFilled(vimo.datas.options)

/** The route of the page that shows, without its "#!/": "category/featured". */
export const currentRoute = (): string => location.hash.replace(/^#!\//, '')

export const isKiosk = (): boolean => vimo.cfg.app?.type === 'kiosk'
/** A kiosk that serves only customers who have signed in: nobody gets past its first page otherwise. */
export function needsSignin(): boolean {
  const { beforeAll, mandatory } = vimo.cfg.kiosk?.login ?? {}
  return isKiosk() && isOn(beforeAll) && isOn(mandatory)
}
/** A kiosk may let customers order without an account, except for delivery. */
export const isAnonymousKiosk = (): boolean =>
  isOn(vimo.cfg.kiosk?.login?.anonymous?.enabled) && vimo.datas.cart.mode !== 'Delivery'
/** Somebody orders at a kiosk, which keeps no order: he would lose his with the page. */
export const isKioskInUse = (): boolean =>
  isKiosk() && (!vimo.modules.cart.isEmpty() || location.hash.startsWith('#!/checkout'))
/** The phone app proper: a kiosk runs the same build but takes its files from the content network. */
export const isPhoneApp = (): boolean => vimo.cfg.mobile && !isKiosk()

/** The session is a guest's, also when his order has left and his cart is anybody's again. */
export const isGuestHere = (): boolean => isGuest(vimo.datas.cart, vimo.datas.user)

/**
 * Another tab has ended the session that the tabs of a browser share, or has begun the next one. A guest's session is
 * that of his page alone.
 */
export function isOutdated(): boolean {
  const { storage, vars } = vimo
  if (isKiosk() || !vars.sessionID || isGuestHere()) return false
  return (storage.getItem(storeKey('sessionid')) ?? '') !== vars.sessionID
}

export function emptyCart(now: number = Date.now()): Cart {
  return {
    currentClient: 0,
    customers: [{ crow: 0, items: [] }],
    branch: null,
    mode: null,
    duetime: null,
    category: null,
    layoutopts: { products: 'grid' },
    hasMeal: false,
    lastChanged: { time: String(Math.floor(now / 1000)) },
    lastSent: null,
    promos: {},
    products: {},
    source: vimo.cfg.mobile ? 'mobileApp' : 'web',
  }
}

/**
 * The cart as the store keeps it. The next visitor may find it there: of a guest, whose session ends with his page, only the
 * order stays.
 */
export function storable(cart: Partial<Cart>, isGuests = Boolean(cart.guest)): Partial<Cart> {
  const copy = { ...cart, customers: cart.customers?.map((customer) => ({ ...customer })) }
  drop(copy, isGuests ? untilReload | ofCustomer | ofGuest : untilReload)
  return copy
}

/**
 * The cart that the store has kept, with every field that an older version lacked; else a copy of the empty one.
 * `guest` tells that it was a guest's.
 */
export function restoreCart(stored: string | null, empty: Cart): { cart: Cart; guest: boolean } {
  const former = (readRecord(stored) ?? {}) as Partial<Cart>
  const guest = Boolean(former.guest)
  const { customers = empty.customers } = former
  const cart = structuredClone(empty)
  if (Array.isArray(customers) && customers.length) merge(cart, storable(former))
  // Beside a guest's order there is the address of the customer who has another tab.
  if (guest && former.customerAddress) cart.userAddress = former.customerAddress
  if (cart.mode === 'Inhouse') {
    // The items are still those of that branch's menu.
    const previousBranch = cart.branch ?? undefined
    Object.assign(cart, { mode: null, previousBranch, branch: null, duetime: null } satisfies Partial<Cart>)
    delete cart.inhouse_config
    delete cart.scannedAt
  }
  return { cart, guest }
}

export function readRecord(text: string | null): unknown {
  try {
    return text ? JSON.parse(text) : null
  } catch {
    return null
  }
}

const phoneScreens: Record<string, string> = { '320x480': '4', '375x667': '6', '414x736': '6+', '320x568': '5' }

export function deviceInfos(): NonNullable<Cart['deviceInfos']> {
  const { availWidth, availHeight, width, height } = screen
  return {
    screen: {
      resolution: `${availWidth}x${availHeight}`,
      iPhoneVersion: phoneScreens[`${width}x${height}`] ?? (height <= 480 ? '2-3' : 'none'),
      devicePixelRatio: devicePixelRatio,
      isTouch: 'ontouchstart' in window || navigator.maxTouchPoints > 0,
    },
  }
}

/** The modes that the site options enable, in their fixed order; a mode without an option is enabled. */
export function enabledModes(): Mode[] {
  const modes = vimo.datas.options?.modes
  return _modes.filter((mode) => !isTurnedOff(modes?.[mode]?.enabled))
}

/**
 * The modes that the site takes on this device: the code of a table is read by the customer's phone, and nobody has anything
 * delivered to a kiosk.
 */
export const modesHere = (): Mode[] =>
  vimo.vars.modes.filter((mode) => {
    if (mode === 'Inhouse' && !vimo.cfg.mobile) return false
    return !isKiosk() || (mode !== 'Delivery' && isOn(vimo.cfg.kiosk?.modes?.[mode]?.enabled))
  })

declare module './records' {
  interface Cart {
    deviceInfos?: {
      screen: { resolution: string; iPhoneVersion: string; devicePixelRatio: number; isTouch: boolean }
    }
  }
  interface SiteOptions {
    modes?: Partial<Record<Mode, { enabled?: Flag }>>
  }
}

declare module './vimo' {
  interface Root {
    /** The empty cart. */
    defaultcart: Cart
  }
  interface Vars {
    /** True while an animated scroll runs; on the web only. */
    _scrolling?: boolean
    modes: Mode[]
    device: DeviceRecord | false
    timers: Record<string, ReturnType<typeof setTimeout>>
    timeLoaded: number
    sessionStarted: number
    svgSupport: string | false
    title: string
    adBlockEnabled: boolean
    /** The page's URL parameters, placed there by a hosting web page. */
    urlParams?: Record<string, string>
    appStatus?: 'on' | 'paused'
    appStatusTime?: number
  }
  interface Datas {
    _cartLastSavedHash: string | null
    sendingOrderClearTimer: ReturnType<typeof setTimeout> | null
    /** An order submission or payment retry is in flight. */
    sendingOrder?: boolean
    /** Route to open after the next sign-in. */
    pageAfterSignin: string | null
    branchs: Record<string, BranchRecord>
    divisions_index: Record<string, Record<string, string[]>>
    categories: Record<string, Record<string, CategoryRecord> | 'loading'>
    products: Record<string, ProductRecord | 'loading'>
    options: SiteOptions
    cart: Cart
    erroredImages: string[]
    /** null until the session answers; an empty record when nobody is signed in. */
    user: CustomerRecord | null
  }
}
