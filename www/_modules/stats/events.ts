import { atHand, join } from '../../core/late'
import type { CartItem } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import { toCents } from '../../core/rules/money'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { itemsOf } from '../cart/rules/contents'
import type { OrderRecord } from '../checkout/protocol'
import type { ProductView } from '../products/view'
import { whenCome } from '../products/waiting'
import { startGoogle, startPiwik, startPixel, startTagManager } from './loaders'
import { cartItem, categoryName, lineRecord, listName, originOf, readable } from './products'
import {
  _isEnabled,
  addressOf,
  attempt,
  type CommandQueue,
  dblClick,
  fbp,
  gec,
  google,
  gtm,
  isPrivate,
  page,
  tellPiwik,
} from './services'

const { _status, _t } = vimo.stats
const currency = 'CAD'
const affiliation = 'Quellory Online Ordering'

/** Starts the services that the merchant has, once in the life of a page. */
function _init(): void {
  const { settings, site } = vimo.cfg
  _t.g.id = settings?.statsglobalid
  _t.s.id = site.statsid
  until(
    () => !isPrivate(),
    { every: 500 },
    () => {
      if (!track._isEnabled()) return
      startPiwik()
      startGoogle()
      startTagManager()
      startPixel()
      dblClick.event({ event: 'init' })
    },
  )
}

/** Turns the title of a page, "page - section - site", into the path "section/page". */
export function pathOf(title: string): string {
  const parts = title.split(' - ')
  if (parts.length > 1) parts.pop()
  const path = parts.reverse().map((part) => part.trim())
  return path.join('/').replaceAll("'", '-')
}

type Change = 'add' | 'remove'

/** Tells the two services that follow a cart what has come or gone. */
function tellChange(change: Change, item: CartItem): void {
  const product = lineRecord(item)
  const products = [product]
  const event = `${change === 'add' ? 'addTo' : 'removeFrom'}Cart`
  if (isOn(google().tagManager?.events?.[event]))
    gtm.event({
      event,
      ecommerce: change === 'add' ? { currencyCode: currency, add: { products } } : { remove: { products } },
    })
  gec.event([
    { event: 'addProduct', data: { ...product, category: readable(item).categoryBreadCrumb } },
    { event: ':setAction', data: change },
    // The event carries the record, so that the customer is counted on no new page.
    ...(change === 'add'
      ? [{ event: ':event', data: { trigger: 'click', message: 'add to cart' } }, { event: ':stop' }]
      : []),
  ])
}

const cartLines = (): CartItem[] => itemsOf(vimo.datas.cart.customers)
const inCart = (): string[] => cartLines().map(({ id }) => id)

/** Tells the analytics services what customers do. The caller never waits for them. */
const track = {
  _isEnabled,

  /** A page is shown. */
  page(title: string = document.title): void {
    if (!track._isEnabled()) return
    const path = pathOf(title)
    if (_status.piwik)
      tellPiwik((tracker, name) => {
        tracker.setDocumentTitle(name === 'g' ? `${vimo.cfg.site.id}/${path}` : path)
        tracker.trackPageView()
      })
    else vimo.log('W', 'PIWIK STATS EVENT DROPPED')
    if (!google().id) return
    const { google: status } = _status
    if (!status.analytics) vimo.log('W', 'GOOGLE STATS DELAYED')
    const send = (): void =>
      attempt('Page view', () => (page._gaq as CommandQueue)('send', 'pageview', `OnlineOrdering/${path}`))
    until(() => status.analytics, { every: 500 }, send)
  },

  category(id: string): void {
    fbp.event('ViewContent', { content_ids: id, content_type: 'category' })
  },

  /** Products of a list have come before the customer's eyes, the first at `start`. */
  products(id: string, views: ProductView[], start: number): void {
    const [toManager, toAnalytics] = [gtm, gec].map((service) => service.isEnabled('productsImpressions'))
    if (!views.length || !(toManager || toAnalytics)) return
    const list = listName(id)
    const place = (index: number): number => start + index + 1
    if (toAnalytics)
      gec.event(
        views.map((view, index) => {
          const { name, codepos, price, categoryBreadCrumb } = readable(view)
          const data = {
            name,
            id: codepos,
            price,
            category: categoryBreadCrumb,
            list: 'category',
            position: place(index),
          }
          return { event: 'addImpression', data }
        }),
      )
    if (toManager) {
      const impressions = views.map((view, index) => ({ ...cartItem(view), position: place(index), list }))
      gtm.event({ ecommerce: { currencyCode: currency, impressions } })
    }
  },

  product: {
    cartItem,

    /** A customer looks at a product, on a page of its own or in another place. */
    view(id: string, source: 'modal' | 'page' | 'builder' | 'categoryPage'): void {
      if (!track._isEnabled()) return
      const view = atHand(vimo.modules.products._format)(id)
      if (!view) return
      const { price, divisionid, defaultname = '' } = view
      const { name, codepos, categoryBreadCrumb } = readable(view)
      tellPiwik((tracker) => tracker.setEcommerceView(codepos, defaultname, categoryName(divisionid), price))
      const product = { name, id: codepos, price, category: divisionid, variant: source }
      if (isOn(google().tagManager?.events?.productDetail))
        gtm.event({ ecommerce: { detail: { actionField: { list: originOf(view) }, products: [product] } } })
      fbp.event('ViewContent', { content_ids: codepos, content_type: 'product' })
      gec.event([
        { event: 'addProduct', data: { ...product, category: categoryBreadCrumb } },
        { event: ':setAction', data: 'detail' },
      ])
    },

    /** Lines of the cart, each with the quantity that came or went. */
    cart: {
      add(item?: CartItem): void {
        if (!item) return
        tellChange('add', item)
        vimo.stats.trackJS.metadata.add('addToCart', item.id)
        const { id, price, quantity } = lineRecord(item)
        fbp.event('AddToCart', { currency, contents: [{ id, quantity, item_price: price }] })
      },
      remove(item?: CartItem): void {
        if (item) tellChange('remove', item)
      },
    },

    /** Gives the lines of the cart as the tag manager wants them, once their products have come. */
    getProductsFromCart(cback: (products: ReturnType<typeof lineRecord>[]) => void): void {
      whenCome(inCart(), () => cback(cartLines().map(lineRecord)))
    },
  },

  checkout: {
    page(): void {
      const route = '#!/checkout'
      if (location.hash === route && inCart().length) whenCome(inCart(), tellCheckout, { route })
    },
  },

  /** An order has gone through. */
  order(id: string): void {
    if (!track._isEnabled()) return
    const { userOrders } = vimo.datas
    const { order: followed } = vimo.modules.checkout.results._vars
    const order = followed?.id === id ? followed : typeof userOrders === 'object' && userOrders?.[id]
    if (order) tellPurchase(id, order)
  },

  /** Somebody has opened an account. */
  signup(): void {
    fbp.event('CompleteRegistration')
  },

  account: {
    signin(id?: string): void {
      vimo.stats.trackJS.metadata.add('userSignedIn', id)
    },
    signout(): void {
      vimo.stats.trackJS.metadata.remove('userSignedIn')
    },
  },

  /** Something else that a merchant's script may want to hear of: it puts its own function here. */
  event(_entry: { event: string; [field: string]: unknown }): void {},
}

function tellCheckout(): void {
  const products = cartLines().map(lineRecord)
  if (isOn(google().tagManager?.events?.checkout))
    gtm.event({ event: 'checkout', ecommerce: { checkout: { actionField: { step: 1 }, products } } })
  gec.event({ event: 'checkout', data: { step: 1 } })
  dblClick.event({ event: 'checkout' })
  fbp.event('InitiateCheckout', { value: toCents(vimo.datas.cart.subtotal), currency })
}

function tellPurchase(id: string, { amounts, products: customers }: OrderRecord): void {
  const { taxes = [], fees, discounts, total, subTotal } = amounts
  const revenue = toCents(subTotal)
  const tax = toCents(taxes.reduce((sum, { amount }) => sum + toCents(amount), 0))
  const shipping = toCents(fees?.Delivery)
  tellPiwik((tracker) =>
    tracker.trackEcommerceOrder(id, toCents(total), revenue, tax, shipping, toCents(discounts) || false),
  )
  const products = itemsOf(customers).map((line) => ({ ...lineRecord(line), coupon: line.promo?.name ?? '' }))
  const purchase = { id, affiliation, revenue, tax, shipping }
  const { adwords } = google()
  const isManaged = gtm.isEnabled('purchase')
  if (isManaged) gtm.event({ ecommerce: { purchase: { actionField: purchase, products } } })
  if (isManaged && isOn(adwords?.enabled)) tellConversion(revenue)
  gec.event({ event: 'purchase', data: { ...purchase, coupon: '' }, products })
  if (isOn(adwords?.enabled) && (!isManaged || isOn(adwords?.overrideGTMPurchase))) showConversion(revenue)
  fbp.event('Purchase', { value: revenue, currency })
  dblClick.event({ event: 'purchase', order: id })
}

/** The conversion by way of the tag manager, which tells a command from a record by its type. */
function tellConversion(value: number): void {
  const { id, label } = google().adwords?.purchase ?? {}
  if (!id || !_status.google.tagManager) return
  const command = function (..._words: unknown[]): IArguments {
    // biome-ignore lint/complexity/noArguments: the type that it looks for
    return arguments
  }
  const conversion = { send_to: `${id}/${label}`, value, currency }
  attempt('Conversion', () => page._gtmDataLayer!.push(command('event', 'conversion', conversion)))
}

/** The conversion as a picture that the service counts. */
function showConversion(value: number): void {
  const { id = '', label = '' } = google().adwords?.purchase ?? {}
  const query = `value=${value}&label=${encodeURIComponent(label)}&guid=ON&script=0`
  const picture = Object.assign(new Image(1, 1), { alt: '' })
  picture.style.border = '0'
  picture.src = `${addressOf('adwords')}/pagead/conversion/${encodeURIComponent(id)}/?${query}`
  document.body.append(picture)
}

join(vimo.stats, { _init, dblClick, fbp, gec, gtm, track })

declare module '../../core/vimo' {
  interface StatsModules {
    _init: typeof _init
    dblClick: typeof dblClick
    fbp: typeof fbp
    gec: typeof gec
    gtm: typeof gtm
    track: typeof track
  }
}
