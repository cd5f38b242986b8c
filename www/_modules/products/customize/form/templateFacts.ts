/*
 * Builds two pieces of mustache markup: a table of nutrients and a table of allergens. The fixed
 * lists are turned into rows while the string is built, each row wrapped in a section, so the data
 * given at rendering decides which rows remain. Labels are left as empty elements with a text key,
 * while the allergen pictures are looked up in `vimo` during the building, so its texts and
 * configuration must be there before `allergies` is called.
 */
import { attributes, icon } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'
import { vimo } from '../../../../core/vimo'

// What is in a product: the label of its nutrients and the list of its allergens.

const texts = 'products.customize.infos.nutritional'
const labelOf = (name: string): string => `<b vimo-lang="${texts}.data.${name}"></b>`
const wide = (content: string, cls = ''): string =>
  `<tr${attributes({ class: cls })}><td colspan="2">${content}</td></tr>`

interface Nutrient {
  /** Key of its record. */
  key: string
  /** Key of its text. */
  text: string
  /** Unit of its amount; without one, only the percentage shows. */
  unit?: string
  /** The percentage of a day's need stands at the right, else the amount does, or nothing. */
  right?: 'percentage' | 'amount'
  /** A part of the fact above, such as the sugars among the carbohydrates. */
  isPart?: boolean
  before?: string
}
/**
 * The rows come out in this order, and nothing else ties a part to its whole: an entry with
 * `isPart` has to follow the fact it belongs to.
 */
const nutrients: Nutrient[] = [
  { key: 'TotalFat', text: 'totalFat', unit: 'g', right: 'percentage' },
  { key: 'SatFat', text: 'saturatedFats', unit: 'g', right: 'percentage', isPart: true },
  { key: 'TransFat', text: 'transFat', unit: 'g', right: 'percentage', isPart: true, before: '+ ' },
  { key: 'Cholesterol', text: 'cholesterol', unit: 'mg', right: 'percentage' },
  { key: 'Sodium', text: 'sodium', unit: 'mg', right: 'percentage' },
  { key: 'TotalCarb', text: 'totalCarbs', unit: 'g', right: 'percentage' },
  { key: 'Fibers', text: 'fibres', unit: 'g', right: 'percentage', isPart: true },
  { key: 'Sugars', text: 'sugar', unit: 'g', isPart: true },
  { key: 'Proteins', text: 'proteins', unit: 'g' },
]
/**
 * Without a unit the left cell holds the label alone, so the figure has to come from `right`.
 */
const vitamins: Nutrient[] = [
  { key: 'VitaminA', text: 'vitaminA', right: 'percentage' },
  { key: 'VitaminC', text: 'vitaminC', right: 'percentage' },
  { key: 'Calcium', text: 'calcium', right: 'percentage' },
  { key: 'Iron', text: 'fer', right: 'percentage' },
  { key: 'VitaminB', text: 'vitaminB', right: 'amount' },
  { key: 'VitaminB6', text: 'vitaminB6', right: 'amount' },
  { key: 'VitaminB12', text: 'vitaminB12', right: 'amount' },
  { key: 'VitaminD', text: 'vitaminD', right: 'amount' },
  { key: 'VitaminE', text: 'vitaminE', right: 'amount' },
  { key: 'Zinc', text: 'zinc', right: 'amount' },
]

/**
 * For example, SatFat with a value of 3 and a dailyValue of 15 becomes a row of class
 * partOfNutrient, with the label and "3 g" at the left and "15 %" at the right.
 */
function nutrientRow({ key, text, unit, right, isPart, before = '' }: Nutrient): string {
  const amount = unit ? ` {{${key}.value}} ${unit}` : ''
  const left = `${before}${labelOf(text)}${amount}`
  const cls = isPart ? 'partOfNutrient' : ''
  const value = right === 'amount' ? `{{${key}.value}} g` : `{{${key}.dailyValue}} %`
  // Without `right`, as for Sugars and Proteins, the left cell spans both columns and `value` goes
  // unused.
  const row = right
    ? `<tr${attributes({ class: cls })}><td>${left}</td><td class="text-right">${value}</td></tr>`
    : wide(left, cls)
  // The section drops the whole row where the record has no value, even if it has a dailyValue.
  return `{{#${key}.value}}${row}{{/${key}.value}}`
}

/**
 * Each name serves twice, as the flag looked up in `contains` and as the end of the text key, so
 * the data and the texts must spell it alike.
 */
const allergens = ['dairy', 'eggs', 'mustard', 'nuts', 'peanuts', 'seaFoods', 'sesame', 'soja', 'sulfites', 'wheat']

function allergenRow(path: string): string {
  const file = vimo.functions.language.getLocale(`${path}.src`, undefined, { doNotFallback: true })
  const folder = vimo.cfg.mobile ? 'system' : 'assets'
  // An empty file name leaves the first cell empty but in place, which keeps the text in the
  // second column.
  return `<tr><td>${file && `<img src="${folder}/${file}" alt="" width="36" height="36">`}</td><td vimo-lang="${path}"></td></tr>`
}

const facts = {
  nutritionalValues: {
    // The section steps into `infos` because `canada` looks for nutritionfacts, meal and quantity
    // from its own context.
    base: (): string => /* html */ `
<div class="row"><div class="col-sm-6 nutritionColumn">{{#infos}}${template.products.customizeModal.nutritionalValues.canada()}{{/infos}}</div></div>`,

    /** Stands inside the information of a product, or in what a customer's items come to. */
    canada: (): string => /* html */ `
<div class="nutritionalFacts"><table><tbody>
  ${wide(
    `<h4 aria-level="2" vimo-lang="${texts}.title"></h4>
    {{#meal}}{{#mealCount}}<small><span vimo-lang="${texts}.servings"></span>: {{mealCount}}</small>{{/mealCount}}<br>{{/meal}}
    {{#quantity}}<small><span vimo-lang="${texts}.servingSize"></span>: {{quantity}} g</small>{{/quantity}}`,
    'title hideInCart',
  )}
  ${wide(`<small vimo-lang="${texts}.perServing"></small>`, 'hideInCart')}
  {{#nutritionfacts}}
  <tr class="liner"><td><small>${labelOf('calories')} {{Calories.value}}</small></td><td class="text-right"><small>${labelOf('fatCalories')} {{FatCalories.value}}</small></td></tr>
  <tr><td colspan="2" class="text-right"><small><b vimo-lang="${texts}.data.dailyVal"></b> *</small></td></tr>
  ${nutrients.map(nutrientRow).join('')}
  ${wide('', 'liner noheight')}
  ${vitamins.map(nutrientRow).join('')}
  {{/nutritionfacts}}
  ${wide(`<small vimo-lang="${texts}.dailyValueCanada"></small>`)}
</tbody></table></div>`,
  },

  // The heading stands outside the section, so it shows even for a product without
  // `infos.allergies`. The peanut-free row depends on a flag beside `contains`, not inside it.
  allergies: (): string => /* html */ `
<div class="row"><div class="col-xs-12">
  <h4 aria-level="2">${icon('warning')} <span vimo-lang="products.allergies"></span></h4>
  {{#infos.allergies}}<table class="table table-striped allergens"><tbody>
    {{#peanutFree}}${allergenRow('products.allergies.icons.peanuts.certified')}{{/peanutFree}}
    {{#contains}}${allergens.map((name) => `{{#${name}}}${allergenRow(`products.allergies.icons.${name}`)}{{/${name}}}`).join('')}{{/contains}}
  </tbody></table>{{/infos.allergies}}
</div></div>`,
}
addTemplates('products', { customizeModal: facts })

type Facts = typeof facts
declare module '../../../../core/templates' {
  interface CustomizeModalTemplates extends Facts {}
}
