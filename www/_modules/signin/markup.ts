import type { FieldDescription } from '../../core/forms/description'
import { icon, textOf } from '../../core/markup'

/** A field whose label is its placeholder, and floats above it once it is filled. */
export const field = (own: FieldDescription): FieldDescription => ({ nolabel: true, required: true, ...own })

export const wideButton = (cls: string, image: string, path: string, attr = ''): string =>
  `<button type="button" class="btn btn-lg btn-block ${cls}"${attr}>${icon(image)} ${textOf(path)}</button>`

/** Opens a box of the page in a small window. */
export const boxButton = (look: string, image: string, path: string, box: string): string =>
  wideButton(`${look} mobileBtnsClick`, image, path, ` data-element="${box}"`)

const signs = { success: 'check', warning: 'warning', danger: 'warning' }
export const alertOf = (kind: keyof typeof signs, path: string, more = ''): string =>
  `<div class="alert alert-${kind}" role="alert">${icon(signs[kind])} ${textOf(path)}${more}</div>`
