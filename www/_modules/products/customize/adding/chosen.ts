/*
 * Turns what was chosen in a form, a favourite or a builder into the extras, inclusions, half and
 * steps of a cart item that `itemOf` has started. `build.item` picks one of the `sources`; a form
 * then passes through `customized._init`, which fills the same item step by step and ends in
 * `_completed`. Each step may have to wait for products, so results travel through callbacks
 * instead of return values. Only `preview` answers at once.
 */
import { $ } from '../../../../core/dom'
import { join } from '../../../../core/late'
import { openPart } from '../../../../core/parts'
import type { CartItem } from '../../../../core/records'
import { toCents, toNumber } from '../../../../core/rules/money'
import { vimo } from '../../../../core/vimo'
import { unitsOf } from '../../../cart/rules/stock'
import { isLost, productAt } from '../../status'
import { products } from '../../view'
import type { FavoriteRequest } from '../favorites/adding'
import {
  type BuilderForm,
  builtFrom,
  type Choices,
  choicesIn,
  complete,
  extrasOf,
  inclusionsOf,
  type MakePart,
  type ProductForm,
} from '../rules/choices'
import { favoriteToBuilder } from '../rules/favorites'
import { type Built, itemOf, whenHere } from './building'

// Puts what was chosen for a product into its cart item.

/** Builds something of parts, again when products that it needs have come. */
function withParts<Result>(build: (make: MakePart) => Result, then: (result: Result) => void): void {
  // When ham is there and olives aren't, the first pass only notes the olives and its result is
  // dropped; once they have come, both are built anew. So `build` may run several times and must
  // not change the item: that belongs into `then`, which runs after a pass that lacks nothing.
  const missing = new Set<string>()
  const result = build((id, qty, options) => {
    const part = products.addToCart.build.part(id, qty, options)
    if (!part && (!productAt(id) || isLost(id))) missing.add(id)
    return part
  })
  if (missing.size) whenHere([...missing], () => withParts(build, then))
  else then(result)
}

const chosen = {
  /** The item that a form stands for now, as far as its products are there: for showing, not for the cart. */
  preview(id: string, form: JQuery): CartItem {
    // Goes without `withParts`, so nothing is waited for: `part` starts loading an absent product
    // and gives nothing for it this time.
    const { part } = products.addToCart.build
    // This runs at each choice: rows that aren't chosen needn't be read.
    const { product = {} } = vimo.forms.read(form, { without: 'tr[data-checked="false"]' }) as { product?: ProductForm }
    const { extras, inclusions, halfnhalf } = choicesIn(product)
    // The half carries just its id here; its extras are added only on the way to the cart.
    return complete({
      ...itemOf(id, { qty: product.qty }, form),
      extras: extrasOf(extras, part),
      inclusions: inclusionsOf(inclusions, part),
      halfnhalf: halfnhalf && { customized: true, id: halfnhalf.id },
    })
  },

  customized: {
    /** Puts the choices into the item. */
    _init(item: CartItem, choices: Choices, cback: Built): void {
      const { customized } = products.addToCart.build
      const { extras, inclusions, halfnhalf } = choices
      // Hides the imported `complete` within this method; that one is applied in `_completed`.
      const complete = (): void => customized._completed(item, cback)
      customized.extras(item, extras, () =>
        customized.inclusions(item, inclusions, () =>
          halfnhalf ? customized.halfnhalf(item, halfnhalf, complete) : complete(),
        ),
      )
    },
    extras<Target extends Pick<CartItem, 'extras'>>(
      target: Target,
      groups: Choices['extras'],
      cback: (extras: Target['extras']) => void,
    ): void {
      withParts(
        (make) => extrasOf(groups, make),
        (extras) => cback((target.extras = extras)),
      )
    },
    inclusions(
      target: Pick<CartItem, 'inclusions'>,
      groups: Choices['inclusions'],
      cback: (inclusions: CartItem['inclusions']) => void,
    ): void {
      withParts(
        (make) => inclusionsOf(groups, make),
        (inclusions) => cback((target.inclusions = inclusions)),
      )
    },
    halfnhalf(
      target: Pick<CartItem, 'halfnhalf'>,
      { id, extras: groups }: Exclude<Choices['halfnhalf'], false | undefined>,
      cback: (half: CartItem['halfnhalf']) => void,
    ): void {
      // The half is written in one go with its extras, so the item never holds a half whose extras
      // are still awaited.
      withParts(
        (make) => extrasOf(groups, make),
        (extras) => cback((target.halfnhalf = { customized: true, id, extras })),
      )
    },
    _completed(item: CartItem, cback: Built): void {
      const dialog = $('#customizeProductModal')
      // The dialog stays open while it suggests other products.
      if (dialog.length && !dialog.find('.productUpsellers .upseller').length) dialog.modal('hide')
      cback(complete(item))
    },
  },

  sources: {
    /** What was chosen in a form. */
    modal({ product = {} }: { product?: ProductForm }, item: CartItem, cback: Built): void {
      // Has to precede `_init`, which may hand the item on before it returns. Without a quantity
      // in the form, the one from `itemOf` stays.
      if (product.qty) item.qty = unitsOf(product.qty)
      products.addToCart.build.customized._init(item, choicesIn(product), cback)
    },

    /** What the customer has saved. */
    favorite(request: FavoriteRequest): void {
      void openPart(
        () => import('../favorites/adding'),
        ({ addFavorite }) => addFavorite(request),
      )
    },

    /** What was chosen step by step. */
    builder({ item, cback }: { item: CartItem; cback: Built }): void {
      const { qty } = item
      const builder = item.builder || {}
      // Nothing was chosen in steps, so the item goes on with the price of the product alone.
      if (!builder.steps?.length) return cback(item)
      const rules = productAt(item.id)?.builder
      withParts(
        (make) => builtFrom(builder as BuilderForm, rules, qty, make),
        ({ steps, price }) => {
          item.builder = { ...builder, steps }
          // Adds the price of the steps to the one that the item came with. This happens after the
          // last pass, so a repeated build doesn't add it twice.
          item.price = toCents(toNumber(item.price) + price)
          cback(item)
        },
      )
    },
  },
}

const members = { build: chosen, format: { favoriteToBuilder } }
export const addToCart = join(products.addToCart, members)
export type Chosen = typeof members
