import { changed } from '../../core/changed'
import { setContext } from '../../core/context'
import { forVisitor, onCustomerLeaves } from '../../core/customer'
import { $ } from '../../core/dom'
import { fetchAfterwards } from '../../core/firstScreen'
import { isLate, type Late, later } from '../../core/late'
import { mask } from '../../core/mask'
import type { FrameMessage } from '../../core/parentFrame'
import { fetchPart } from '../../core/parts'
import type { EventMessage } from '../../core/protocol'
import type { Cart, CartCustomer } from '../../core/records'
import { request } from '../../core/request'
import { routed } from '../../core/routed'
import { isDueTime } from '../../core/rules/dueTime'
import { isOn } from '../../core/rules/flags'
import { drop, ofCustomer, ofNobody, untilEmptied } from '../../core/rules/ownership'
import { dropQuotes } from '../../core/rules/quotes'
import { afterOrders } from '../../core/socket/control'
import { modesHere } from '../../core/state'
import { vimo } from '../../core/vimo'
import type { BranchAddress } from '../branchs/protocol'
import { followChoice } from '../system/screens'
import { compositionOf, isEmpty, noNutrition } from './fcts'
import { selectAddress } from './modules/selectAddress/selectAddress'
import { side } from './modules/side/side'
import type { EmptyOptions } from './modules/update/emptied'
import type { _exec } from './modules/update/nextStep'
import type { RefreshOptions } from './modules/update/refresh'
import type { UpdateMembers } from './modules/update/update'
import { itemsOf, modeOf } from './rules/contents'
import { report } from './statistics'
import { store } from './storing'

/** The cart is written this long after the last of a burst of changes. */
const savePause = 2000

/** Changes that come within so many milliseconds count as one. */
const burst = 100
let stopRepricing = (): void => {}

/** What changes, refreshes and shows the cart. It comes with the menu. */
const engine = (): Promise<unknown> => import('./order')
fetchAfterwards(engine)

interface NextStep {
  /** Lets the buttons that lead on do so. With a count above 0 they lead back to the cart. */
  bind(toCartOnly: number): void
  /** Leads the customer on towards the checkout. */
  _exec: typeof _exec
}
const nextStep: NextStep = later(
  {
    bind(toCartOnly: number): void {
      $('.nextStepBtn')
        .removeClass('disabled leadsToReasons')
        .prop('disabled', false)
        .off('click')
        .on('click', ({ currentTarget: elem }) => {
          const { branch, guest_clicked } = vimo.datas.cart
          // A second tap may come when the address has changed and the page hasn't yet.
          const isSelection = location.hash === '#!/cart/selectAddress' && !elem.closest('#fullCart')
          if (!isSelection || !branch || !guest_clicked) return cart.nextStep._exec(toCartOnly > 0, { elem })
          cart.selectAddress.setGuestInfos()
          cart.selectAddress.pageCheck()
        })
    },
  },
  {},
  engine,
)

const own = {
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
      cart.selectAddress.selectBranchResult(message)
    },
    /** The server has stored the cart. */
    save({ id }) {
      vimo.stats.trackJS.metadata.add('savedCartID', id)
    },
  }),

  /** Messages of the page that frames the client. What it names is checked like anything from outside. */
  routeMsg({ action, datas }: FrameMessage): void {
    // It may say again what it has just heard from here.
    if (String(datas) === vimo.datas.cart[action as 'mode' | 'duetime']) return
    switch (action) {
      case 'address':
        if (typeof datas === 'object' && datas !== null) searchAddress(datas)
        break
      case 'mode':
        if (modesHere().some((mode) => mode === datas)) chooseMode(String(datas))
        else vimo.log('W', ['The parent frame names a mode that is not offered', datas])
        break
      case 'duetime':
        if (isDueTime(datas)) {
          cart.duetime.set(datas)
          cart.update()
          followChoice()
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
      cart.setLastChanged()
      sendComposition()
      store()
    }, savePause)
  },

  /** Writes the cart to the store at once: for the moment before a whole new page is loaded. */
  saveNow(more?: Partial<Cart>): void {
    store(true, more)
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
    cart.save()
    if (datas.cart.mode === 'Catering') cart.catering.checkBtns()
  },

  mode: {
    /** Changes the ordering mode. The caller refreshes the cart. */
    set(value: string | null | undefined): void {
      const { cart: record } = vimo.datas
      const mode = textOrNull(value)
      if (mode === record.mode) return
      choose('mode', mode)
      tellParent('mode', { mode: value })
      cart.save()
    },
  },
  duetime: {
    /** Stores the due time: "asap" or minutes since midnight. The caller saves and refreshes. */
    set(value: string | number | null | undefined): void {
      choose('duetime', textOrNull(value))
      tellParent('duetime', { duetime: value })
    },
  },
  duedate: {
    /** Stores the due date. The caller saves and refreshes. */
    set(value: string | null | undefined): void {
      choose('duedate', textOrNull(value))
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
  empty(options: EmptyOptions = {}): void {
    const { datas, modules } = vimo
    if (!options.isOrdered) for (const item of itemsOf(datas.cart.customers ?? [])) report('remove', item)
    for (const promo of Object.values(modules.promos._datas.promos[vimo.cfg.site.id] ?? {}))
      delete promo.freeWithNeedSelection
    drop(datas.cart, untilEmptied)
    Object.assign(datas.cart, {
      customers: [{ crow: 0, items: [] }],
      currentClient: 0,
      code_promo: {},
      _codes: {},
      promos: {},
      products: {},
      hasMeal: false,
      needidcard: false,
      // The next page is chosen by the subtotal, before the refresh has run.
      subtotal: 0,
    } satisfies Partial<Cart>)
    cart.save()
    $('.promoInCart').remove()
    tellParent('empty')
    cart.update({}, () => cart.updateParts.emptied(options))
  },

  /**
   * What every change of the cart ends in: it is worked out anew and shown, as `modules/update/refresh.ts` tells from top to
   * bottom. Before there is an ordering mode, there is nothing to work out.
   */
  update(options: RefreshOptions = {}, cback?: () => void): void {
    const isOrdering = !!modeOf(vimo.datas.cart)
    document.documentElement.setAttribute('vimo-cart-empty', String(!isOrdering || cart.isEmpty()))
    // A page that closes while the cart still waits for something loses nothing.
    cart.save()
    if (!isOrdering) return changed()
    stopRepricing()
    const [then, last] = [forVisitor(cback), forVisitor(options.cback)]
    const refresh = (): void => void cart.updateParts.refresh({ ...options, cback: last }, then)
    if (!isLate(cart.updateParts)) return refresh()
    fetchPart(engine).then(refresh, (error: Error) => {
      vimo.log('E', `The cart can't be refreshed: ${error.message}`)
      then()
      last()
    })
  },

  /**
   * Something else has changed that the amounts depend on, whoever has heard of it: what was ordered is worked out anew, once
   * for all changes of the moment. An order that is on its way keeps the amounts that it was sent with.
   */
  reprice(): void {
    changed()
    stopRepricing()
    if (cart.isEmpty()) return
    const timer = setTimeout(() => {
      stopRepricing = afterOrders(() => cart.update({ isQuiet: true }))
    }, burst)
    stopRepricing = () => clearTimeout(timer)
  },

  nextStep,
  selectAddress,
  side,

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

const textOrNull = (value: string | number | null | undefined): string | null =>
  value === null || value === undefined ? null : String(value)

function choose(field: 'mode' | 'duetime' | 'duedate', value: string | null): void {
  const record = vimo.datas.cart
  const isNew = record[field] !== value
  setContext({ [field]: value })
  // The page says how and when the order goes wherever it names the branch.
  if (isNew) cart.side.selectedBranch()
  // A guest has an address for a delivery only.
  if (isNew && field === 'mode') cart.side.selectedAddress()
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
  cart.mode.set(mode)
  cart.update()
  followChoice()
}

onCustomerLeaves(() => {
  const { cart: record } = vimo.datas
  // A guest who stays has told here who he is and where he lives, whatever the server has forgotten.
  if (record.guest) return
  // The dishes stay, the people go. What the merchant has quoted was for them.
  if (record.catering) dropQuotes(record.customers)
  drop(record, ofCustomer)
  Object.assign(record, ofNobody)
  cart.save()
  // Beside the page stand his name, his address and his fees.
  cart.side.display({ force: true })
})

/** Tells the server what is in the cart, for its suggestions of what goes with it. */
function sendComposition(): void {
  const { cart: record, options } = vimo.datas
  if (!record.branch || !isOn(options.menu?.smartComplements?.enabled)) return
  cart.setCartComposition._init()
  request(
    'cart/smartComplements.composition',
    { siteid: vimo.cfg.site.id, branch: record.branch, products: record.composition ?? [] },
    ({ composition }) => {
      vimo.datas.cart.complements = composition
      store(true)
    },
    'once',
  )
}

// The menu has links to the cart before the page of the cart is there, which brings the engine along.
export const cart: typeof vimo.modules.cart = later(
  own,
  { bind: engine, catering: () => import('./modules/catering/catering') },
  () => import('./modules/main/main'),
)
vimo.modules.cart = cart

declare module '../../core/vimo' {
  /** The cart's sub-modules. */
  interface CartModules extends UpdateMembers {}
  interface Modules {
    cart: typeof own & Late<CartModules>
  }
}
