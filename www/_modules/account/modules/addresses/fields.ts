import { fireChange } from '../../../../core/forms/dom'

type Field = JQuery<HTMLInputElement | HTMLSelectElement>

/** A field of an address form by the last step of its name. */
export const fieldOf = (form: JQuery, name: string): Field =>
  form
    .find<HTMLInputElement | HTMLSelectElement>('input, select')
    .filter((_, field) => field.name === `address.${name}`) as Field

/** Writes a field, and tells those that follow it. */
export function setField(form: JQuery, name: string, value: string | null | undefined): void {
  fireChange(fieldOf(form, name).val(value ?? '')[0])
}

export const rowOf = (form: JQuery, name: string): JQuery => fieldOf(form, name).closest('.form-group-row')

/** The form with what stands around it: its notice and its button. */
export const frameOf = (form: JQuery): JQuery => form.closest('#addAddressModal')

/** A new address begins with a search for the place. What the search brings, and the way on, show once there is something. */
export function showSearch(form: JQuery, isSearching: boolean): void {
  frameOf(form)
    .add(form)
    .attr('data-step', isSearching ? 'search' : 'fields')
}
