import { decodeHtmlEntity } from '../../core/functions/strings'
import type { CartItem, CategoryRecord, ProductRecord } from '../../core/records'
import type { Amount } from '../../core/rules/money'
import { vimo } from '../../core/vimo'
import { categoryIn } from '../categories/status'
import type { ProductView } from '../products/view'

/** A product as the services hear of it. */
export interface TrackedProduct {
  name: string
  id: string
  /** Its code in the point of sale. */
  codepos: string
  price?: Amount
  /** The name of its category, and with that of the category above it. */
  category: string
  categoryBreadCrumb: string
  quantity?: Amount
}

type Source = CartItem | ProductView | ProductRecord

const categoryOf = (id?: string): CategoryRecord | undefined =>
  categoryIn(vimo.modules.categories._branch(vimo.datas.cart.branch ?? ''), id)
export const categoryName = (id?: string): string => categoryOf(id)?.name ?? ''

/** What the services hear of a line of the cart or of a product. */
export function cartItem(source: Source): TrackedProduct {
  const own: Partial<CartItem & ProductView> = source as CartItem & ProductView
  const record = vimo.datas.products[source.id]
  const product = typeof record === 'object' ? record : undefined
  const division = own.divisionid || product?.divisionid
  const { parent } = categoryOf(division) ?? {}
  const category = categoryName(division)
  return {
    name: own.defaultname || own.name || product?.defaultname || '',
    id: source.id,
    codepos: own.codepos || product?.codepos || '',
    price: own.price,
    category,
    categoryBreadCrumb: parent && parent !== source.id ? `${categoryName(parent)}/${category}` : '',
    ...(Number(own.qty) && { quantity: own.qty }),
  }
}

/** The services show names as they get them. */
export function readable(source: Source): TrackedProduct {
  const product = cartItem(source)
  for (const field of ['name', 'category', 'categoryBreadCrumb'] as const)
    product[field] = decodeHtmlEntity(product[field])
  return product
}

/** A line of an order in the form of the e-commerce records. */
export function lineRecord(line: CartItem): {
  name: string
  id: string
  price?: Amount
  category: string
  quantity?: Amount
} {
  const { name, codepos, category } = readable(line)
  return { name, id: codepos, price: line.price, category, quantity: line.qty }
}

const lists = ['featured', 'complements', 'push']
export const listName = (id: string): string => (lists.includes(id) ? id : decodeHtmlEntity(categoryName(id)))

/** The list from which the customer has come to a product, or over which its dialog lies. */
export function originOf({ divisionid }: ProductView): string {
  const paths = (vimo._pagesHistory ?? []).slice(-2).map(({ data }) => /\/category\/([^/]+)/.exec(data)?.[1])
  const id = paths.findLast(Boolean)
  return (id && listName(id)) || listName(divisionid ?? '')
}
