/*
 * Puts a product's name and the choices made for it into markup whose texts are looked up by
 * language key. The summary calls the name function for each extra, inclusion and second half, and
 * returns ready list items, or false for a part that is absent.
 */
import { escapeMarkup, textOf } from '../../../../core/markup'
import { productAt } from '../../status'
import type { Customization } from './fcts'

// What is chosen for a product, in words of the customer's language.

/** The name of a product as markup. */
export function nameOf(id: string): string {
  // The default name becomes part of the markup, so it is escaped first. An unknown product gives
  // an empty one.
  const initial = escapeMarkup(productAt(id)?.defaultname ?? '')
  return textOf(`vimo.datas.products.${id}.locales.%LANG%.name`, initial)
}

const listed = (lines: string[]): string => `<ul>${lines.map((line) => `<li>${line}</li>`).join('')}</ul>`

type Words = Pick<Customization, 'extras' | 'halfnhalf' | 'inclusions'>

export function inWords(id: string, { _extras, _inclusions, secondHalf }: Partial<Customization>): Words {
  const sections = 'products.favoriteProducts.modal.sections'
  const extras = _extras || []
  // Groups keep the order in which they first occur among the extras; they are not sorted by
  // number.
  const groups = [...new Set(extras.map(({ group }) => group))].map((group) => {
    const lines = extras
      .filter((extra) => extra.group === group)
      .map(({ id: extra, inclusion }) =>
        inclusion
          ? `${nameOf(extra)} ${textOf('products.favoriteProducts.table.variants.par')} ${nameOf(inclusion as string)}`
          : nameOf(extra),
      )
    return `<b vimo-lang="vimo.datas.products.${id}.extras.groups.${group}.label.%LANG%"></b>${listed(lines)}`
  })
  // A choice that has no product yet is left out of the list.
  const included = (_inclusions || []).flatMap((choice) => (choice.id ? nameOf(choice.id) : []))
  return {
    extras: !!_extras && `<li>${groups.join('')}</li>`,
    halfnhalf: !!secondHalf && `<li>${textOf(`${sections}.halfnhalf`)} (${nameOf(secondHalf)})</li>`,
    inclusions: !!_inclusions && `<li>${textOf(`${sections}.inclusions`)}${listed(included)}</li>`,
  }
}
