import { changed } from '../../core/changed'
import { $, type Target } from '../../core/dom'
import { fetchAfterwards } from '../../core/firstScreen'
import { later } from '../../core/late'
import { mask } from '../../core/mask'
import type { FrameMessage } from '../../core/parentFrame'
import type { EventMessage, MessageOf } from '../../core/protocol'
import type { Cart, CartCustomer } from '../../core/records'
import { request } from '../../core/request'
import { routed } from '../../core/routed'
import { isDueTime } from '../../core/rules/dueTime'
import { isOn } from '../../core/rules/flags'
import { isKiosk, storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'
import type { BranchAddress } from '../branchs/protocol'
import type { ResultView } from '../home/protocol'
import { compositionOf, isEmpty, noNutrition, storedText } from './fcts'
import './template'

/** The cart is written this long after the last of a burst of changes. */
const savePause = 2000

const cart = {
  _vars: {
    /** The pending write. */
    saveTimeout: undefined as ReturnType<typeof setTimeout> | undefined,
    /** The price calculation logs its steps. */
    debug: false,
    nutrition: { defaults: noNutrition as CartCustomer['nutrition'] },
  },

  /** Sends a request for a merchant's script. The client's own requests are typed: `request('cart/…')`. */
  emit(message: Pick<EventMessage, 'action' | 'datas' | 'cback'>): void {
    vimo._emit({ module: 'cart', ...message, cbackNoRetry: true })
  },

  routeEvent: routed<'cart'>({
    branchSearchResult(_datas, message) {
      vimo.modules.cart.selectAddress?.selectBranchResult(message)
    },
    /** The server has stored the cart. */
    save({ id }) {
      vimo.stats.trackJS.metadata.add('savedCartID', id)
    },
  }),

  /** Messages of the page that frames the client. What it names is checked like anything from outside. */
  routeMsg({ action, datas }: FrameMessage): void {
    switch (action) {
      case 'address':
        if (typeof datas === 'object' && datas !== null) searchAddress(datas)
        break
      case 'mode':
        if (vimo.vars.modes?.some((mode) => mode === datas)) chooseMode(String(datas))
        else vimo.log('W', ['The parent frame names a mode that is not offered', datas])
        break
      case 'duetime':
        if (isDueTime(datas)) {
          vimo.modules.cart.duetime.set(datas)
          vimo.modules.cart.update()
        } else vimo.log('W', ['The parent frame names an impossible due time', datas])
        break
      default:
        console.warn(`unrouted msg from parent: cart.${action}`, mask(datas))
    }
  },

  /** Asks for the cart to be written to the store, a moment after the last change. */
  save(): void {
    clearTimeout(cart._vars.saveTimeout)
    cart._vars.saveTimeout = setTimeout(() => {
      cart._vars.saveTimeout = undefined
      dropCatering()
      vimo.modules.cart.setLastChanged()
      sendComposition()
      store()
    }, savePause)
  },

  /** Writes the cart to the store at once: for the moment before a whole new page is loaded. */
  saveNow(): void {
    dropCatering()
    store()
  },

  /** Stamps the cart when its customers have changed since the last stamp. */
  setLastChanged(force = false): void {
    const { datas } = vimo
    const customers = JSON.stringify(datas.cart.customers)
    if (!force) {
      datas._cartLastSavedHash ||= customers
      if (datas._cartLastSavedHash === customers) return
    }
    datas._cartLastSavedHash = customers
    datas.cart.lastChanged = { time: String(Date.now()) }
    vimo.modules.cart.save()
    if (datas.cart.mode === 'Catering') vimo.modules.cart.catering.checkBtns()
  },

  mode: {
    /** Changes the ordering mode. The caller refreshes the cart. */
    set(value: string | null | undefined): void {
      const mode = textOrNull(value)
      if (mode !== 'Catering') delete vimo.datas.cart.catering
      if (mode === vimo.datas.cart.mode) return
      setContext('mode', mode)
      tellParent('mode', { mode: value })
      vimo.modules.cart.save()
    },
  },
  duetime: {
    /** Stores the due time: "asap" or minutes since midnight. The caller saves and refreshes. */
    set(value: string | number | null | undefined): void {
      setContext('duetime', textOrNull(value))
      tellParent('duetime', { duetime: value })
    },
  },
  duedate: {
    /** Stores the due date. The caller saves and refreshes. */
    set(value: string | null | undefined): void {
      setContext('duedate', textOrNull(value))
      tellParent('duedate', { duedate: value })
    },
  },

  /** True unless somebody has chosen something. */
  isEmpty(): boolean {
    return isEmpty(vimo.datas.cart)
  },

  /** Makes sure that there is a customer, and that the current one exists. */
  checkCurrentCustomerValue(): void {
    const record = vimo.datas.cart
    if (!record.customers?.length) record.customers = [{ crow: 0, items: [] }]
    if (!record.customers[record.currentClient]?.items) record.currentClient = 0
  },

  /** Removes what was ordered and keeps where, how and when. */
  empty(options: { noRedirect?: boolean; noSideRender?: boolean; cback?: () => void } = {}): void {
    const { datas, modules } = vimo
    for (const promo of Object.values(modules.promos._datas.promos[vimo.cfg.site.id] ?? {}))
      delete promo.freeWithNeedSelection
    for (const field of contentFields) delete datas.cart[field]
    Object.assign(datas.cart, {
      customers: [{ crow: 0, items: [] }],
      currentClient: 0,
      code_promo: {},
      promos: {},
      products: {},
      hasMeal: false,
      needidcard: false,
    } satisfies Partial<Cart>)
    modules.cart.save()
    $('.promoInCart').remove()
    tellParent('empty')
    modules.cart.update({}, () => {
      vimo.scrollTo('#toTopOfTheWorld', 300)
      if (!options.noRedirect && /^#!\/(checkout|complements)$/.test(location.hash)) {
        vimo.log('L', 'cart.empty, goto home')
        location.hash = '#!/home'
      }
      modules.cart.setLastChanged()
      datas.cart.customers[0]!.name = datas.user?.firstname
      if (!options.noSideRender) modules.cart.side?.display({ force: true })
      vimo.log('L', 'Cart has been cleared.')
      options.cback?.()
    })
  },

  /** The refresh in which every change of the cart ends. */
  update(options: { cback?: () => void } = {}, cback?: () => void): void {
    const { datas, modules } = vimo
    changed()
    const mode = datas.cart.mode === 'null' ? null : datas.cart.mode
    document.documentElement.setAttribute('vimo-cart-empty', String(!mode || modules.cart.isEmpty()))
    if (!mode) return
    modules.cart.checkCurrentCustomerValue()
    document.body.dataset.cartMode = mode
    modules.cart.setLastChanged()
    modules.cart.save()
    cback?.()
    options.cback?.()
  },

  setCartComposition: {
    /** Counts the products of the cart, for the server's suggestions. */
    _init(): void {
      const record = vimo.datas.cart
      record.composition = compositionOf(record.customers)
      record.productsList = record.composition.map(({ id }) => id)
    },
  },

  /** The hours of the chosen branch. */
  openHours(): void {
    vimo.modules.branchs.businessHoursModal()
  },
}

/** What belongs to one order, beside its customers and promotions. */
const contentFields = [
  'oldID',
  'orderName',
  'fav',
  'shipping',
  'catering',
  'seatingNumber',
  'stripePayment',
  'paypalPayment',
] as const

const textOrNull = (value: string | number | null | undefined): string | null =>
  value === null || value === undefined ? null : String(value)

function setContext(field: 'mode' | 'duetime' | 'duedate', value: string | null): void {
  const record = vimo.datas.cart
  record[field] = value
  changed()
  if (record.searchOptions && field in record.searchOptions) record.searchOptions[field] = value
}

function tellParent(action: string, datas?: object): void {
  vimo.msgApi.send(datas ? { module: 'cart', action, datas } : { module: 'cart', action })
}

function searchAddress(address: BranchAddress): void {
  const { cart: record } = vimo.datas
  record.searchOptions = {
    address,
    duetime: record.duetime,
    mode: record.mode,
    lat: address.lat ?? false,
    lng: address.lng ?? false,
    time: vimo.Date.get(),
  }
}

/** A mode that is on show as a tile is chosen by its tile, whose own handler does the rest. */
function chooseMode(mode: string): void {
  const tile = $(`.modeSelectPage [data-mode="${mode}"]`).first()
  if (tile.length) return void tile.trigger('click')
  vimo.modules.cart.mode.set(mode)
  vimo.modules.cart.update()
}

/** A quotation belongs to the catering mode only. */
function dropCatering(): void {
  if (vimo.datas.cart.mode !== 'Catering') delete vimo.datas.cart.catering
}

function store(): void {
  const key = storeKey('cart')
  // The next customer of a kiosk is a stranger: nothing is kept, and what an older version kept goes.
  if (isKiosk()) return vimo.storage.removeItem(key)
  vimo.storage.setItem(key, storedText(vimo.datas.cart))
}

// A page that closes or loads anew doesn't wait for the pause.
addEventListener('pagehide', () => {
  if (cart._vars.saveTimeout) vimo.modules.cart.saveNow()
})

// The head of the full cart page stays in view, as wide as the content.
addEventListener('resize', () => {
  if (location.hash !== '#!/cart') return
  $('.fullCartHeader').css({ width: ($('#Pane-Content').outerWidth() ?? 0) + 30, marginLeft: -15 })
})

/** Tells the server what is in the cart, for its suggestions of what goes with it. */
function sendComposition(): void {
  const { cart: record, options } = vimo.datas
  if (!record.branch || !isOn(options.menu?.smartComplements?.enabled)) return
  vimo.modules.cart.setCartComposition._init()
  request(
    'cart/smartComplements.composition',
    { siteid: vimo.cfg.site.id, branch: record.branch, products: record.composition ?? [] },
    ({ composition }) => {
      vimo.datas.cart.complements = composition
      store()
    },
    'once',
  )
}

// There are no amounts before there is something in the cart.
const calculate = (): Promise<unknown> => import('./modules/calculate/calculate')
fetchAfterwards(calculate)

/** What changes, refreshes and shows the cart. It comes with the menu. */
const engine = (): Promise<unknown> => import('./modules/update/update')
fetchAfterwards(engine)

vimo.modules.cart = later(cart, {
  calculate,
  catering: () => import('./modules/catering/catering'),
  formatForDisplay: engine,
  _setMaxQty: engine,
})

declare module '../../core/vimo' {
  /** The cart's sub-modules. */
  interface CartModules {
    /** The small cart beside the menu. */
    side?: {
      display(options?: { force?: boolean; spin?: boolean }): void
      selectedBranch(container?: Target): void
      selectedAddress?(container?: Target): void
      /** Draws the block of a customer, or renames it. */
      addCustomerToSide?(customer: number): void
      floating: { close(): void; show?(): void; notEmpty?(): void }
    }
    /** The page on which address, branch, mode and due time are chosen. */
    selectAddress?: {
      list(): void
      selectBranchResult(message: MessageOf<'cart'>): void
      /** Parts a long list of branches into pages, and shows those of the page on the map. */
      paginate?(view: ResultView): void
    }
    /** Asks where the device is while the page is covered. */
    getPosition?(found?: (position: unknown) => void): void
    /** The buttons that lead on. With a count above 0 they lead back to the cart. */
    nextStep?: { bind(toCartOnly: number): void }
    bind?: { viewCart(container?: JQuery): void; calculateDelivery(): void }
    /** The full cart page. */
    main?: { show(): void; bindParts: { promoCodeBtn(options: { e: JQuery }): void } }
  }
  interface Modules {
    cart: typeof cart & CartModules
  }
}
