import { forVisitor } from '../../../../core/customer'
import { textOf } from '../../../../core/markup'
import type { CartItem, ProductRecord } from '../../../../core/records'
import { toCents, toNumber } from '../../../../core/rules/money'
import { type Mode, vimo } from '../../../../core/vimo'
import type { CartPart } from '../../../cart/protocol'
import { parcelOf } from '../../../cart/rules/measures'
import { unitsOf } from '../../../cart/rules/stock'
import { isLost, productAt } from '../../status'
import { products } from '../../view'
import { whenCome } from '../../waiting'
import { formOf } from '../container'
import { checkAvailableQty } from '../customize'
import type { BuilderForm, PartOptions, ProductForm } from '../rules/choices'

// Makes cart items of products and of what was chosen for them.

export type Built = (item: CartItem) => void

export interface ItemRequest {
  /** The product, which an item names too. */
  id?: string
  item?: { id: string }
  qty?: string | number
  /** What was chosen in the product's form goes in. */
  customized?: boolean
  /** The form to read; without this, the one that the customer sees. */
  form?: JQuery
  /** A favourite: its id. */
  favorite?: { fav: string; orig: string }
  builder?: BuilderForm
  cback: Built
}

/** Goes on once every product is there, or known to be none. */
export function whenHere(ids: string[], then: () => void): void {
  whenCome(ids, then, {
    giveUp() {
      vimo.log('E', ['Nothing goes into the cart: its products have not come', ids])
      vimo.toastr('warning', textOf('products.customize.lost.product'))
    },
  })
}

const quantityField = '[name="product.qty"]'

/** The line of a product as it is before anything is chosen for it. */
export function itemOf(
  id: string,
  { qty, customized }: Pick<ItemRequest, 'qty' | 'customized'>,
  form: JQuery,
): CartItem {
  const { cart } = vimo.modules
  cart.checkCurrentCustomerValue()
  const { currentClient: crow, customers } = vimo.datas.cart
  const { items } = customers[crow]!
  const product: ProductRecord = productAt(id) ?? { id }
  const same = items.findIndex((line) => line?.id === id)
  // A grouped category may have a summary beside the form.
  const place = form.closest('.categoryWrapper').add(form)
  const left = place
    .find<HTMLElement>('#itemSummary .summary-item[data-checked="false"]')
    .toArray()
    .flatMap(({ dataset }) => dataset.id ?? [])
  const price = priceOf(id)
  const isFree = (mode: Mode): number => Number.parseInt(product.webprice?.[`free_${mode}`] ?? '0', 10) || 0
  const parcel = vimo.cfg.site.mode === 'retail' && parcelOf(product)
  return structuredClone<CartItem>({
    builder: false,
    crow,
    customized: customized ? 1 : 0,
    customizable: products._isCustomizable(product),
    divisionid: product.divisionid,
    extras: false,
    free: {
      Catering: isFree('Catering'),
      Carryout: isFree('Carryout'),
      Delivery: isFree('Delivery'),
      Inhouse: isFree('Inhouse'),
    },
    halfnhalf: false,
    id,
    inclusions: false,
    isAvailable: product.isAvailable,
    itemSummary: left.length > 0 && { excluded: left },
    modifiedOn: vimo.functions.time.zuluTime(),
    name: nameOf(id),
    price,
    qty: unitsOf(Number(qty) || (form.find(quantityField).val() ?? place.find(quantityField).val() ?? product.minQty)),
    size: product.infos?.size || false,
    taxable: product.taxable ?? { enabled: '1' },
    total: 0,
    unitprice: price,
    webprice: product.webprice ?? false,
    ...(parcel && { shipping: parcel }),
    basePrice: price,
    irow: same < 0 ? items.length : same,
  })
}

const nameOf = (id: string): string =>
  vimo.functions.language.getLocale(`vimo.datas.products.${id}.locales.%LANG%.name`)

const priceOf = (id: string): number => toNumber(products.getProductPrice(id))

export const build = {
  /** Makes a cart item of a product for the current customer, with what the request says was chosen. */
  item(request: ItemRequest): void {
    const id = request.id ?? request.item?.id ?? ''
    if (!vimo.isUUID(id)) vimo.log('D', ['A product without a proper id is added', request])
    const cback = forVisitor(request.cback)
    whenHere([id], () => {
      const { sources } = products.addToCart.build
      const { builder, customized, favorite } = request
      // Other forms on the page, and one that the customer has left, are about other products.
      const form = request.form ?? formOf(id)
      const item = itemOf(id, request, form)
      if (customized && form.length && !form.is('.productBuilder'))
        sources.modal(vimo.forms.read(form) as { product?: ProductForm }, item, cback)
      else if (favorite) sources.favorite({ favorite, item, cback })
      else if (builder) sources.builder({ item: Object.assign(item, { builder }), cback })
      else cback(item)
    })
  },

  /** Makes the part of an item that a product stands for; nothing while the product isn't there. */
  part(id: string | { id: string }, qty?: string | number, options?: PartOptions): CartPart | undefined {
    const key = typeof id === 'object' ? id.id : id
    const product = productAt(key)
    if (!product) return void products.single.load(key)
    if (isLost(key)) return undefined
    const { codepos, defaultname, webprice } = product
    const units = unitsOf(qty)
    const unitprice = priceOf(key)
    return {
      code: codepos,
      defaultname,
      extras: false,
      id: key,
      inclusions: false,
      half: options?.half || product.half || false,
      name: nameOf(key),
      price: toCents(unitprice * units),
      qty: units,
      ...(options && { side: options.side || false }),
      selected: 'true',
      unitprice,
      webprice,
    }
  },

  checkAvailableQty,
}
