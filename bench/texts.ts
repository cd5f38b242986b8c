/*
 * Measures what texts cost the page: filling in 200 rows that name their texts in attributes, and
 * changing the language of the client. The first is compared with writing the same strings
 * straight into the elements; the second is the longest task in a trace.
 */
import type { Root } from '../www/core/vimo'
import { longestTask, type Measure, ratioInPage } from './measure'

declare const vimo: Root

/** Runs in the page: 200 product rows, each with a name, a price and a tooltip. */
function productRows(): [() => void, () => void] {
  const list = document.createElement('ul')
  const finished: string[][] = []
  for (let number = 0; number < 200; number++) {
    const id = `bench-${number}`
    const name = `Product ${number}`
    // Both languages get the same name, so the text to expect doesn't depend on the one in use.
    Object.assign(vimo.datas.products, { [id]: { id, locales: { en_CA: { name }, fr_CA: { name } } } })
    const row = document.createElement('li')
    row.innerHTML = `<span vimo-lang="vimo.datas.products.${id}.locales.%LANG%.name"></span>
      <b vimo-lang-price="${number / 4}"></b>
      <i vimo-lang-tooltip="products.stock.inStock" data-toggle="tooltip"></i>`
    list.append(row)
    // What the yardstick writes, made ready before the timing: row 5 has a price of 5 / 4, so
    // `$1.25`.
    finished.push([name, `$${(number / 4).toFixed(2)}`, 'In stock'])
  }
  document.body.append(list)
  const setDirectly = (): void => {
    for (const [number, [name = '', price = '', tooltip = '']] of finished.entries()) {
      // Follows the order of the markup above: name, price, tooltip.
      const [first, second, third] = list.children[number]!.children
      first!.textContent = name
      second!.textContent = price
      third!.setAttribute('data-original-title', tooltip)
    }
  }
  return [() => vimo.functions.language.parseLocales(list), setDirectly]
}

const measures: Measure[] = [
  {
    name: 'The texts of 200 product rows, against the same texts set directly',
    most: 4,
    run: async ({ open }) => ratioInPage(await open(), productRows),
  },
  {
    name: 'The longest task of a change of the language, on a slow phone',
    unit: 'ms',
    most: 100,
    async run({ open }) {
      const page = await open()
      return longestTask(page, () => page.evaluate(() => vimo.functions.language.change('fr_CA')))
    },
  },
]
export default measures
