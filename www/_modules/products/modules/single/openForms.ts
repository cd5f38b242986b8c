/*
 * Patches forms that are already open when their product changes: one way renews the prices and
 * the total, the other only has blockAdd judge again whether the product can be ordered.
 */
import { $ } from '../../../../core/dom'
import { vimo } from '../../../../core/vimo'
import type { ProductView } from '../../view'
import { products } from '../../view'
import { follow, inForms } from './inForms'

/** Brings forms in line with what the merchant has changed of their product. */
export function renewForms(forms: JQuery, { price, specialPrice }: ProductView): void {
  const { blockAdd, updateTotal } = products.customizeModal
  for (const form of forms.toArray()) {
    // A form that redraws itself answers true and needs nothing more; without a redraw handler, or
    // when it answers false, the prices are patched in place.
    if (inForms.redraw?.($(form))) continue
    const place = $(form).find('.customizeItemPrice, .productPagePrice')
    const regular = place.find('.regularPrice').attr('vimo-lang-price', price)
    // The old special price goes first, so that repeated renewals don't pile up spans; false means
    // that there is none now.
    place.find('.specialPrice').remove()
    if (specialPrice !== false)
      $('<span class="specialPrice"></span>').attr('vimo-lang-price', specialPrice).insertBefore(regular).after(' ')
    place.closest('.customizeItemPrice, .productPage').toggleClass('hasSpecialPrice', specialPrice !== false)
    if (place.length) vimo.functions.language.parseLocales(place)
    blockAdd.init({ e: $(form) })
    updateTotal($(form))
  }
}

/** The forms in which the customer is about to order the product. */
export function judgeForms(id: string): void {
  const forms = $('#customizeProductModal, .customizeModalWrapper').filter((_, { dataset }) => dataset.id === id)
  for (const form of forms.toArray()) products.customizeModal.blockAdd.init({ e: $(form) })
  follow(id)
}
