import { cacheSwitches, hasCatalogue, readCatalogue } from '../../../../core/catalogue'
import { forVisitor } from '../../../../core/customer'
import { join } from '../../../../core/late'
import type { FromServer, ReplyOf } from '../../../../core/protocol'
import type { ProductRecord } from '../../../../core/records'
import { request } from '../../../../core/request'
import { isFilled } from '../../../../core/state'
import { vimo } from '../../../../core/vimo'
import { inSlices, until } from '../../../../core/wait'
import { choiceId } from '../../fcts'
import { doubtProducts, doubtsSoFar, isCurrent, isLost, productAt } from '../../status'
import { addOverride, heldProduct, isAbsent, isComing, keep, keepAbsent, noteAsked, refreshCart } from '../../store'
import { products } from '../../view'
import { stockFor } from '../stock/held'
import { fillPage, miss } from './fill'
import { inForms, withdraw } from './inForms'
import { nutritionalFacts } from './nutrition'

type Reply = FromServer['products/getProduct']
type OverrideReply = ReplyOf<'products/getPriceAndStatusOverride'>

/** Milliseconds for which others wait for a product. */
const patience = 20_000

const single = {
  /**
   * Fetches products that the client doesn't have; with `force`, those too that it has. The callback follows the last
   * answer. A product that is there is announced again at once: something drawn since may wait for it.
   */
  load(ids: string | string[], parent?: string | false, force = false, cback?: () => void): void {
    if (!ids?.length) return
    const { datas } = vimo
    const known = new Set<ProductRecord>()
    const wanted = new Map<string, ProductRecord | undefined>()
    for (const id of typeof ids === 'string' ? [ids] : ids) {
      if (!id || id === 'smart') continue
      const held = productAt(id)
      if (held && !force && isCurrent(id)) known.add(held)
      // A product that was lost on its way before may be lost again: another request goes out for it.
      else if (!isComing(id) || (force && isLost(id))) wanted.set(id, heldProduct(id))
      // What is on its way may be older than the change.
      else if (force) doubtProducts([id])
    }
    // At once: nobody asks for a product twice.
    for (const id of wanted.keys()) noteAsked(id)
    const open = new Set<unknown>([known, ...wanted.keys()])
    const then = forVisitor(cback)
    const settle = (part: unknown): void => void (open.delete(part) && !open.size && then())
    const options = { parent: parent && parent !== 'undefined' ? parent : (false as const), force }
    // A product may have hundreds of extras.
    inSlices([...wanted], ([id, before]) => void fetchOne(id, before, options, () => settle(id)))
    const announce = (item: ProductRecord): void => {
      if (datas.products[item.id] === item) products.single._parseReceived({ datas: { item }, isKnown: true })
    }
    inSlices([...known], announce, () => settle(known))
  },

  /** Brings the page in line with a product that has arrived, is there already (`isKnown`), or can't be had. */
  _parseReceived({ datas, isKnown }: { datas: Reply; isKnown?: boolean }): void {
    const { item, errormsg, id } = datas
    const { m: main, w: container } = products.customizeModal.getMainContainer()
    const receive = (): void => {
      if (item) fillPage(item, { container, isKnown })
      else if (errormsg && id) {
        const isUnknown = errormsg === 'unknown_product'
        keepAbsent(id, isUnknown ? 'unknown' : 'lost')
        if (isUnknown) withdraw(id)
        else miss(id)
        products.update.list(id)
      }
    }
    // The price of a half depends on the product that is on display.
    const isReady = (): boolean => !main || !item || item.id === main || vimo.datas.products[main] !== 'loading'
    until(isReady, { every: 100, limit: patience }, receive, receive)
  },

  do_received(row: HTMLElement | JQuery, isFilled: boolean): void {
    inForms.receiveRow?.(row, isFilled)
  },

  /** Fetches the products that a product's extras, inclusions and halves name. Returns their ids. */
  loadExtras(_container: unknown, id: string, parent?: string | false, cback?: () => void): string[] | false {
    const product = heldProduct(id)
    const flags = product && products._isCustomizable(product)
    if (!flags) return false
    const groups = [
      ...(flags.extras ? (product.extras?.groups ?? []) : []),
      ...(flags.inclusions ? (product.inclusions?.groups ?? []) : []),
      ...(flags.hnh ? [product.halfnhalf] : []),
    ]
    const ids = groups.flatMap((group) => group?.items ?? []).flatMap((choice) => choiceId(choice) || [])
    const isHere = (one: string): boolean => typeof vimo.datas.products[one] === 'object'
    const [present, missing] = [ids.filter(isHere), ids.filter((one) => !isHere(one))]
    if (!ids.length) return false
    products.single.load([...missing, ...present], parent, false, missing.length ? undefined : cback)
    return missing.length ? missing : present
  },

  nutritionalFacts,

  priceAndStatusOverride: {
    /** Fetches the prices and the status that the cart's branch has given a product. */
    get(id: string, cback?: (reply?: OverrideReply) => void): void {
      const { datas } = vimo
      if (!datas.products[id]) {
        vimo.log('W', `Nobody has asked for the product ${id} whose price at the branch is wanted`)
        return void cback?.()
      }
      const goOn = (reply?: OverrideReply): void => {
        clearTimeout(timer)
        cback?.(reply)
        cback = undefined
      }
      const timer = setTimeout(goOn, patience)
      request('products/getPriceAndStatusOverride', { branch: datas.cart.branch ?? '', id }, (reply) => {
        const { id: _id, branch: _branch, ...fields } = reply ?? {}
        addOverride(id, fields)
        const item = heldProduct(id)
        if (item && Object.values(fields).some(isFilled)) {
          products.single._parseReceived({ datas: { item } })
          refreshCart(id)
        }
        goOn(reply)
      })
    },
  },
}

/** Fetches a product. There may have been an older record. */
async function fetchOne(
  id: string,
  before: ProductRecord | undefined,
  { parent, force }: { parent: string | false; force: boolean },
  done: () => void,
): Promise<void> {
  const { datas } = vimo
  const { branch, mode } = datas.cart
  const since = doubtsSoFar()
  let hasCome = false

  const receive = (reply?: Reply): void => {
    clearTimeout(timer)
    // An answer may come twice: what has been added to the record since must stay.
    if (hasCome) return
    hasCome = !!reply
    const { item, errormsg } = reply ?? {}
    // Somebody has gone on without the product meanwhile.
    const isMissed = isAbsent(id)
    try {
      if (item) keep(item, force, since)
      else if (before && errormsg !== 'unknown_product') {
        keep(before, true)
        // Without an answer the record may be out of date.
        if (!reply) doubtProducts([id])
      }
      const held = heldProduct(id)
      products.single._parseReceived({
        datas: held ? { item: held } : { errormsg: errormsg ?? 'no_answer', id },
      })
      if (before?.priceOverride || before?.statusOverride) products.single.priceAndStatusOverride.get(id)
      // A product that the server doesn't have changes the cart too.
      if (item ? isMissed || force : !held && !isLost(id)) refreshCart(id)
    } catch (error) {
      vimo.log('E', error)
    }
    if (item && !isCurrent(id)) products.single.load(id, parent, true)
    done()
  }
  const timer = setTimeout(receive, patience)

  const { dev_opt_no_cache } = cacheSwitches('products')
  const ask = (): void =>
    request(
      'products/getProduct',
      { branch: branch ?? '', mode, id, parent, ...(dev_opt_no_cache && { dev_opt_no_cache }) },
      (reply?: Reply) => {
        if (reply?.item?.stock) reply.item.stock = stockFor(id, reply.item.stock)
        receive(reply)
      },
    )
  if (!hasCatalogue('products')) return ask()
  const item = await readCatalogue<ProductRecord>('products', id)
  if (!item?.id) return ask()
  products.stock.get(id, (stock) => {
    if (stock) item.stock = stock
    receive({ item })
  })
}

join(products, { single })

declare module '../../../../core/vimo' {
  interface ProductsModules {
    single: typeof single
  }
}
