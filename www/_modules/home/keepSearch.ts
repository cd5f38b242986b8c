import { $ } from '../../core/dom'
import { vimo } from '../../core/vimo'

/** Copies the search form into the cart: the selection page fills its address form from it. */
export function keepSearch(): void {
  const field = (name: string, form = ''): string | undefined => {
    const value = $(`${form} [name="search.${name}"]`).val()
    return value === undefined ? undefined : String(value)
  }
  const form = `.searchMode_${field('mode')}`
  vimo.datas.cart.homeSearch = {
    _full: String($('#addressAutoComplete').val() ?? ''),
    city: field('city', form),
    state: field('state', form),
    street: field('street', form),
    zipcode: field('zipcode', form),
    country: field('country'),
    stnumber: field('stnumber'),
  }
}
