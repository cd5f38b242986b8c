import { cleanMarkup } from '../../core/clean'
import { pathExists } from '../../core/functions/arrays'
import { join } from '../../core/late'
import { attributes, escapeMarkup } from '../../core/markup'
import { withNames } from '../../core/names'
import type { CategoryRecord, CustomerRecord, ImageInfos, ProductRecord } from '../../core/records'
import { type Flag, isOn } from '../../core/rules/flags'
import { toCents } from '../../core/rules/money'
import { isGuestHere } from '../../core/state'
import { template } from '../../core/templates'
import { vimo } from '../../core/vimo'
import type { Complements } from './customize/rules/complements'
import type { Extras, Inclusions, ProductInfos } from './protocol'
import { canOrderNow } from './status'
import './products'

/** A banner of a product; the customization dialog fills in those of its promotions. */
interface BannerView {
  id: string
  imageid: string
  noScale?: 1
}

/** What every template of a product shows: finished values for the cart's branch and mode, in the customer's language. */
export interface ProductView {
  banners: { product: BannerView | false; promos: BannerView[] }
  /** It is put together step by step. */
  builder: boolean
  /** Group inside a grouped category, counted from 0. */
  catGrp: number
  clientid?: string
  codepos?: string
  customizable: boolean
  /** The add button opens the product in place of adding it. */
  forceCustomize: boolean
  defaultname?: string
  /** May hold markup, which is clean. */
  description: string
  divisionid?: string
  favorite: boolean
  half: string | false
  extras: Extras | false
  featured: Flag | false
  /** Markup: a holder for each picture. */
  gallery: string
  halfnhalf: ProductRecord['halfnhalf'] | false
  minQty: number
  id: string
  /** Address of the main picture. */
  image: string | false
  imageid?: string
  imageInfos: ImageInfos | null
  bannerImage: string | null
  bannerImageInfos: ImageInfos | null
  /** The stock count; null or false when there is none. */
  inStock: number | null | false
  /** Stock notes tell the count too. */
  showQtyUnits: boolean
  user: CustomerRecord | null
  inclusions: (Inclusions & { showAsButtons?: unknown }) | false
  infos: (ProductInfos & { meal?: boolean | ProductRecord['isMeal'] }) | false
  ingredients: string | false
  isAvailable: boolean
  isGuest: boolean
  /** The locale path of the texts: templates append ".name" or ".description". */
  localepath: string
  mustCustomize: boolean
  /** May hold markup, which is clean. */
  name: string | false
  /** The theme has the name above the picture. */
  nameAbove: boolean
  preloadExtras: boolean
  preSelected: Flag | false
  /** The regular price. */
  price: number
  price_locale: string
  specialPrice_locale: string | null
  /** The special price that runs now. */
  specialPrice: number | false
  showPrice: boolean
  /** It is sold by several at least: what they cost together is the least that one pays. */
  isBundle: boolean
  unitPrice: number
  leastPrice: number
  leastSpecialPrice: number | false
  size: string | false
  sizeFeminine: boolean
  type: ProductRecord['type']
  /** The ids of what goes with it, or "smart" when the server suggests it. */
  upsellers: Complements
  parentCategory?: { id: string }
  outOfStock: boolean
  /** What is left of it is still being asked. */
  isUncounted: boolean
  /** Minutes per unit. */
  preptime?: number
  /** Markup: icons for hot dishes and allergens. */
  notif?: string
}

/** Products that show before it is known what is left of them. */
export const uncounted = new Set<string>()

/** The view of a product, given by its record or by the id of one that has arrived; false when there is none. */
export function _format(product: ProductRecord | string | null | undefined): ProductView | false {
  const record = typeof product === 'string' ? vimo.datas.products[product] : product
  if (!record || record === 'loading') return false
  withNames(record).webprice ??= {}
  const { cfg, datas, functions } = vimo
  const { design, menu, stocks } = datas.options
  const { id } = record
  const texts = record.locales![cfg.language]
  const flags = products._isCustomizable(record)
  const price = Number(products.getProductPrice(id, { noSpecial: true })) || 0
  const special = products.getProductPrice(id, { specialOnly: true })
  const specialPrice = special === false ? false : Number(special)
  const minQty = Number(record.minQty) || 1
  const size = record.infos?.size || false
  const promoImage = record.promo?.image
  const view: ProductView = {
    banners: {
      product: promoImage
        ? { id, imageid: promoImage, noScale: 1 }
        : !!record.bannerImage && { id, imageid: record.bannerImage },
      promos: [],
    },
    builder: !!flags && flags.builder,
    catGrp: (Number(record.catGrp) || 1) - 1,
    clientid: record.clientid,
    codepos: record.codepos,
    customizable: !!flags,
    forceCustomize: isOn(menu?.infosModal?.forced?.enabled),
    defaultname: record.defaultname,
    description: cleanMarkup(texts?.description ?? ''),
    divisionid: record.divisionid,
    favorite: !!datas.user?.favoriteProductsArray?.includes(id),
    half: record.half || false,
    extras: !!flags && flags.extras && record.extras!,
    featured: record.featured?.enabled ?? false,
    gallery: galleryOf(record),
    halfnhalf: !!flags && flags.hnh && record.halfnhalf!,
    minQty,
    id,
    image: !!record.imageid && products.getImageUrl(record.imageid),
    imageid: record.imageid,
    imageInfos: record.imageInfos ?? null,
    bannerImage: record.bannerImage ?? null,
    bannerImageInfos: record.bannerImageInfos ?? null,
    inStock: record.stock?.units === undefined ? false : record.stock.units,
    showQtyUnits: isOn(stocks?.showQty?.enabled),
    user: datas.user,
    inclusions: !!flags && flags.inclusions && withButtons(record.inclusions!),
    infos: infosOf(record),
    ingredients: cleanMarkup(texts?.ingredients ?? '') || false,
    isAvailable: canOrderNow(id),
    isGuest: isGuestHere(),
    localepath: `vimo.datas.products.${id}.locales.%LANG%`,
    mustCustomize: !!flags && flags.mustCustomize,
    name: cleanMarkup(texts?.name ?? '') || false,
    nameAbove:
      (template._themes[design?.template ?? ''] ?? template._themes[cfg.site.theme])?.extras.products?.images
        ?.beforeTitle === true,
    preloadExtras: price === 0 && !!flags && flags.extras,
    preSelected: record.preSelected ?? false,
    price,
    price_locale: functions.financial.parseSymbol(price),
    specialPrice_locale: specialPrice === false ? null : functions.financial.parseSymbol(specialPrice),
    specialPrice,
    showPrice: price > 0 || !flags,
    isBundle: minQty > 1,
    unitPrice: specialPrice === false ? price : specialPrice,
    leastPrice: toCents(price * minQty),
    leastSpecialPrice: specialPrice !== false && toCents(specialPrice * minQty),
    size,
    sizeFeminine: !!size && isOn(record.infos?.sizeFeminine),
    type: record.type,
    upsellers: products.customizeModal.mapProduct.upsellers.get(record),
    outOfStock: false,
    isUncounted: uncounted.has(id),
  }
  const parent = categoryAt(record.clientid, record.divisionid)?.parent
  if (parent && parent !== record.divisionid) view.parentCategory = { id: parent }
  products._formatStock?.(record, view)
  const time = record.preparation?.time
  const preptime = Number(typeof time === 'object' && time ? time.unit : time)
  if (preptime > 0) view.preptime = preptime
  if (record.infos) view.notif = noticesOf(record.infos)
  return view
}

/** The record of a category that has arrived, by its menu branch. */
export const categoryAt = (menu = '', id = ''): CategoryRecord | undefined =>
  pathExists<CategoryRecord>(vimo.datas.categories, `${menu}.${id}`) || undefined

function withButtons(inclusions: Inclusions & { showAsButtons?: unknown }): typeof inclusions {
  const option = vimo.datas.options.design?.inclusions?.showAsButtons
  inclusions.showAsButtons = isOn(option?.enabled) ? option : ''
  return inclusions
}

function infosOf({ infos, isMeal }: ProductRecord): ProductView['infos'] {
  if (!infos) return false
  const { allergies } = infos
  // A flag that is off is a text too, and would show: nobody may read "no peanuts" where there are some.
  if (allergies) {
    allergies.peanutFree = isOn(allergies.peanutFree)
    // Whatever else a writer says of an allergen, such as "traces", names it.
    for (const [name, contained] of Object.entries(allergies.contains ?? {}))
      allergies.contains![name] = !/^(0|false)?$/.test(String(contained ?? ''))
  }
  return Object.assign(infos, { meal: isMeal ?? false })
}

/** A holder for each picture of the gallery, the main picture last unless it is among them. */
function galleryOf({ id, images, imageid }: ProductRecord): string {
  if (!images) return ''
  // Made for every product of a list, so without a template of its own.
  const holder = (image: string, index: number): string => /* html */ `
<div class="ProductImage" data-image-loaded="false">
  <div class="ProductImageSpinnerhelper"></div><div class="ProductImageSpinner">${template.system.spinner.rect1()}</div>
  <div class="ProductImageElement" light-gallery="${id}" data-img-id="${escapeMarkup(image)}" data-img-defaultSize="" data-img-mime="" data-index="${index}"></div>
</div>`
  const holders = images.map((image, index) => (images.indexOf(image) < index ? '' : `${holder(image, index)}<br>`))
  return holders.join('') + (imageid && !images.includes(imageid) ? holder(imageid, images.length) : '')
}

/** An icon of the legend, with its words as title. Allergens without an icon show nothing. */
function noticeIcon(key: string, alt: string): string {
  const file = vimo.functions.language.getLocale(`${key}.src`, undefined, { doNotFallback: true })
  return file ? `<img${attributes({ src: `assets/${file}`, 'vimo-lang-title': key, alt })}>` : ''
}

function noticesOf({ allergies, pungency }: ProductInfos): string {
  const level = pungency?.custom?.level
  const hot =
    Number(level?.value) > 0
      ? `${noticeIcon('products.spicy', 'spicy')} x ${Number(level!.value)}/${Number(level!.scale)}`
      : ''
  const contained = Object.entries(allergies?.contains ?? {}).filter(([, isContained]) => isContained === true)
  const allergens = contained.map(([allergen]) => noticeIcon(`products.allergies.icons.${allergen}`, allergen))
  return `<div class="notifsArea">${allergies ? hot + allergens.join('') : ''}</div>`
}

/** Whether the product can't be ordered for lack of stock, and is to leave the lists for it. */
export function _formatStock({ id, stock }: ProductRecord, view: ProductView): void {
  const { branchs, cart } = vimo.datas
  view.outOfStock = false
  if (!stock || !products.stock?.enabled()) return
  const tells = stock.action === 'notify' || stock.action === 'notice'
  if (tells && typeof stock.units === 'number' && stock.units < 1) view.outOfStock = true
  if (products.addToCart.build.checkAvailableQty(id)) return
  view.outOfStock = true
  if (branchs[cart.branch ?? '']?.configs?.pos?.stockunits?.action === 'disable') view.isAvailable = false
}

export const products = join(vimo.modules.products, { _format, _formatStock })

declare module '../../core/vimo' {
  interface ProductsModules {
    _format: typeof _format
    _formatStock: typeof _formatStock
  }
}
declare module '../../core/records' {
  interface CustomerRecord {
    /** The products of which the customer has favourites. */
    favoriteProductsArray?: string[]
  }
  interface MenuOptions {
    /** The form of a product has tabs. `forced`: the add button opens the product. */
    infosModal?: { enabled?: Flag; forced?: { enabled?: Flag } }
  }
  interface DesignOptions {
    /** The theme whose order of name and picture counts. */
    template?: string
    inclusions?: { showAsButtons?: { enabled?: Flag } }
  }
}
