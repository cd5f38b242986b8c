const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
  '/': '&#x2F;',
  '`': '&#x60;',
  '=': '&#x3D;',
}

/** Writes a plain text so that it can stand in markup. Records from outside may hold a number in its place. */
export const escapeMarkup = (text: string): string => String(text).replace(/[&<>"'/`=]/g, (sign) => entities[sign]!)

/** As `escapeMarkup`, for texts that the client itself writes. Mustache tags and entities pass: callers embed forms in templates that are rendered later. */
export function escapeText(text: unknown): string {
  return String(text).replace(/\{\{.*?\}\}|&#?\w+;|[&<>"]/g, (found) => entities[found] ?? found)
}

/** Attribute text, each attribute with a blank in front. A missing or empty value leaves its attribute out. */
export function attributes(values: Record<string, string | number | boolean | undefined>): string {
  return Object.entries(values)
    .map(([name, value]) =>
      value === true ? ` ${name}` : value || value === 0 ? ` ${name}="${escapeText(value).trim()}"` : '',
    )
    .join('')
}

export const classes = (...names: unknown[]): string => names.filter(Boolean).join(' ')

/** An element that shows the text of a locale path; `initial` stands there until it is rendered. */
export const textOf = (path: string, initial = '', cls = ''): string =>
  `<span${attributes({ class: cls, 'vimo-lang': path })}>${initial}</span>`

/** The name of a product in templates; `name` stands there until its record has come. */
export const productName = (cls = '', name = '{{{name}}}', id = '{{id}}'): string =>
  textOf(`vimo.datas.products.${id}.locales.%LANG%.name`, name, cls)

/** Puts the markup in place of the first marker of the wrapper; without a wrapper it stays as it is. */
export const wrapIn = (wrapper: string | undefined, marker: '{{content}}' | '{{field}}', markup: string): string =>
  wrapper ? wrapper.replace(marker, () => markup) : markup

export const icon = (name: string, further = ''): string =>
  `<i class="${classes('fa', `fa-${name}`, further)}" aria-hidden="true"></i>`

/** The name as ids and classes carry it. */
export const dashed = (name = ''): string => name.replaceAll('.', '-')
