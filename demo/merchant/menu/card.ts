import type { Extras, ExtrasGroup, ProductStatus } from '../../../www/_modules/products/protocol'
import type { ByLanguage, ProductRecord } from '../../../www/core/records'
import type { Flag } from '../../../www/core/rules/flags'
import type { Mode } from '../../../www/core/vimo'
import { branchId } from '../branches'
import { id } from '../id'
import { infosOf, type Picture } from '../pictures'

/** English and French. */
export type Both = readonly [string, string]
export const texts = ([en_CA, fr_CA]: Both): ByLanguage => ({ en_CA, fr_CA })

export const productId = (key: string): string => id('product', key)
export const categoryId = (key: string): string => id('category', key)
/** The branch whose menu all others use. */
const menuBranch: string = branchId('plateau')

const modes: Mode[] = ['Delivery', 'Carryout', 'Inhouse', 'Catering']
const always = (enabled: Flag): ProductStatus => ({ enabled, days: Array<Flag>(7).fill(enabled) })

interface Card {
  key: string
  name: Both
  text?: Both
  ingredients?: Both
  /** Point-of-sale code. */
  code: string
  category: string
  price: number
  picture?: Picture
  /** Where it is sold; everywhere without it. */
  modes?: Mode[]
  /** Weekdays from Sunday on which it is sold; all without it. */
  days?: number[]
  /** "dairy", "wheat" and the like. */
  allergens?: string[]
  /** Chilis out of three. */
  hot?: number
  /** Calories, fat, sodium in mg, carbohydrates and protein of a portion. */
  nutrition?: [number, number, number, number, number]
  record?: Partial<ProductRecord>
}

/** A product as the server keeps it, from the few things that tell it from the others. */
export function product(card: Card): ProductRecord {
  const { name, text, ingredients, picture } = card
  const price = card.price.toFixed(2)
  const status = always('1')
  if (card.days) status.days = status.days!.map((_, day) => (card.days!.includes(day) ? '1' : '0'))
  const [calories, fat, sodium, carbohydrates, protein] = card.nutrition ?? []
  const language = (index: 0 | 1): { name: string; description?: string; ingredients?: string } => ({
    name: name[index],
    ...(text && { description: text[index] }),
    ...(ingredients && { ingredients: ingredients[index] }),
  })
  return {
    id: productId(card.key),
    clientid: menuBranch,
    divisionid: categoryId(card.category),
    codepos: card.code,
    defaultname: name[1],
    locales: { en_CA: language(0), fr_CA: language(1) },
    price: { ...Object.fromEntries(modes.map((mode) => [mode, price])), special: [] },
    webprice: {},
    enabled: {
      ...status,
      ...Object.fromEntries(modes.map((mode) => [mode, always(!card.modes || card.modes.includes(mode) ? '1' : '0')])),
    },
    taxable: { enabled: '1' },
    ...(picture && { imageid: picture.id, imageInfos: infosOf(picture), images: [] }),
    ...card.record,
    infos: {
      allergies: { peanutFree: '0', contains: Object.fromEntries((card.allergens ?? []).map((one) => [one, true])) },
      ...(card.hot && { pungency: { custom: { level: { value: card.hot, scale: 3 } } } }),
      ...(calories && {
        nutritionfacts: {
          Calories: { value: calories },
          TotalFat: { value: fat! },
          Sodium: { value: sodium! },
          TotalCarb: { value: carbohydrates! },
          Proteins: { value: protein! },
        },
      }),
      ...card.record?.infos,
    },
  }
}

/** Groups of extras, by the keys of their products. */
export function extras(
  maxExtras: number,
  ...groups: (Omit<ExtrasGroup, 'items' | 'label'> & { label: Both; items: string[] })[]
): Extras {
  return {
    enabled: '1',
    maxExtras,
    groups: groups.map((group) => ({
      consolidatedGroup: 'none',
      ...group,
      label: texts(group.label),
      items: group.items.map((key) => ({ id: productId(key) })),
    })),
  }
}

/** Choices that belong to a product and cost nothing, by the keys of their products. */
export function inclusions(
  ...groups: { label: Both; items: string[]; customize?: boolean }[]
): ProductRecord['inclusions'] {
  return {
    enabled: '1',
    groups: groups.map(({ label, items, customize }) => ({
      label: texts(label),
      items: items.map((key) => ({ id: productId(key) })),
      customize: { enabled: customize ? '1' : '0' },
    })),
  }
}
