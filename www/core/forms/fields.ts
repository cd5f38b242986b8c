/*
 * Builds the HTML of single controls from field descriptions. A description enters through field,
 * which finds the builder for its type in controls and hands the result to _fieldHasIcon for the
 * status places, icon and addons. Tables call field again for each cell, so controls can nest. The
 * inputs record is shared: it defines the plain input types and also supplies their icons and
 * autofill hints. Countries, states and the position of the currency sign are read from vimo at
 * build time, so that data must be there before a form is built.
 */
import { pathExists } from '../functions/arrays'
import { attributes, classes, dashed, escapeText, icon, textOf, wrapIn } from '../markup'
import { isKiosk } from '../state'
import { vimo } from '../vimo'
import type {
  Addon,
  AvailabilityRow,
  ChoiceButton,
  FieldDescription,
  GeneratedRows,
  OptionDescription,
  OptionGroup,
  TableColumn,
  TableRow,
  Tag,
} from './description'

interface InputKind {
  type: string
  mask?: string
  icon?: string
  /** The keyboard that a phone shows, where neither the type nor the mask says it. */
  inputmode?: string
  /** What the browser may fill in. */
  autofill?: string
}
/**
 * Each key becomes a field type of its own, since controls maps all of them to the input builder.
 * A mask in the description replaces the one here, but an icon here wins over the description's.
 */
const inputs: Record<string, InputKind> = {
  creditcard: { type: 'text', mask: 'creditcard', icon: 'credit-card', autofill: 'cc-number' },
  cvv: { type: 'text', mask: 'cvv', icon: 'lock', autofill: 'cc-csc' },
  email: { type: 'email', mask: 'email', icon: 'envelope-o', autofill: 'email' },
  hidden: { type: 'hidden' },
  mobile: { type: 'tel', mask: 'phone', icon: 'mobile', autofill: 'tel' },
  money: { type: 'text', mask: 'money', icon: 'dollar', inputmode: 'decimal' },
  number: { type: 'number' },
  password: { type: 'password', icon: 'key' },
  phone: { type: 'tel', mask: 'phone', icon: 'phone', autofill: 'tel' },
  rfid: { type: 'text', mask: 'rfid', icon: 'rss' },
  text: { type: 'text' },
  url: { type: 'text', mask: 'url', icon: 'globe', inputmode: 'url' },
}

/** What the browser may fill into fields of no special type, by the last step of their names. */
const autofill: Record<string, string> = {
  firstname: 'given-name',
  lastname: 'family-name',
  business: 'organization',
  address: 'address-line1',
  city: 'address-level2',
  state: 'address-level1',
  country: 'country',
  zipcode: 'postal-code',
}

/**
 * The order decides: a kiosk refuses everything, then passwords and card expiry are told apart,
 * then the type's own hint counts, and the field's name comes last.
 */
function autofillOf({ type, name = '', mask, strengthInfo }: FieldDescription): string | undefined {
  // The next customer must not be offered what this one has typed.
  if (isKiosk()) return 'off'
  // The mere presence of strengthInfo marks a new password, even without a class. Otherwise the
  // name decides: "signup.password" gives new-password and "login.password" gives
  // current-password.
  if (type === 'password') return strengthInfo || /new|confirm|signup/i.test(name) ? 'new-password' : 'current-password'
  if (mask === 'ccexp') return 'cc-exp'
  // "customer.address.ZipCode" is cut to "zipcode" and gives "postal-code". A name without a dot
  // is used whole, because lastIndexOf then gives -1 and the cut starts at 0.
  return inputs[type]?.autofill ?? autofill[name.slice(name.lastIndexOf('.') + 1).toLowerCase()]
}

/**
 * A field that the browser must not fill in starts read-only, which keeps password managers away, and opens as soon
 * as somebody turns to it.
 */
const refuseAutofill: string = [
  ' readonly autocomplete="off"',
  ...['focus', 'click', 'touchstart', 'mouseover'].map((event) => `on${event}="this.readOnly=false"`),
].join(' ')

const labelPath = ({ locale }: FieldDescription): string | undefined => locale && `${locale}.label`

/**
 * Attributes shared by inputs, dates, selects, button groups and text areas. The description's
 * attr is copied unchanged with a blank before it, and vimo-fuid is taken anew for each control.
 */
function common(field: FieldDescription): string {
  return (
    (field.attr ? ` ${field.attr}` : '') +
    attributes({
      'vimo-lang': labelPath(field),
      required: field.required,
      minlength: field.minLength,
      maxlength: field.maxLength,
      'vimo-fuid': vimo.microtime(),
    })
  )
}

/** Nothing is written for an empty text or the number 0. */
const initialValue = ({ value }: FieldDescription): string =>
  attributes({ value: value || undefined, 'data-value': value || undefined })

/** A control without a label and a placeholder is named by its title. */
const titleOf = (field: FieldDescription): string =>
  attributes({ 'vimo-lang-title': field.nolabel ? labelPath(field) : undefined })

function input(field: FieldDescription): string {
  const { id, type, name, cls, strengthInfo } = field
  // The lookup finds an entry because controls sends only the keys of inputs to this function.
  const kind = inputs[type]!
  const hidden = type === 'hidden'
  // Only an explicit false refuses autofill; a missing setting leaves the choice to autofillOf.
  // Hidden inputs get no hint, as the browser has nothing to offer for them.
  const help =
    (type === 'email' ? ' autocorrect="off" autocapitalize="off" spellcheck="false"' : '') +
    (field.autocomplete === false
      ? refuseAutofill
      : attributes({ autocomplete: hidden ? undefined : autofillOf(field) }))
  return `<input${attributes({ id, type: kind.type, name, class: hidden ? undefined : classes('form-control', cls) })}${common(field)}${initialValue(field)}${attributes({ mask: field.mask ?? kind.mask, inputmode: kind.inputmode })}${help}>${
    type === 'password' && strengthInfo?.cls ? `<div class="passwordStrengthIndicator ${strengthInfo.cls}"></div>` : ''
  }`
}

/**
 * The input is read-only, so its value comes from the picker and not from typing. datePickers
 * finds it by the text type and by the datepicker or datetimepicker class of the wrapper, so these
 * must change together. The wrapper carries the id, made from the name.
 */
function dateInput(field: FieldDescription): string {
  const { type, name, cls, noDateIcon, greaterThan, lowerThan, onChange } = field
  // An HTML parser lower-cases attribute names, so on the page these become data-greaterthan,
  // data-lowerthan and data-onchange.
  const limits = attributes({ 'data-greaterThan': greaterThan, 'data-lowerThan': lowerThan, 'data-onChange': onChange })
  return `<div${attributes({
    id: dashed(name),
    class: classes(
      !noDateIcon && 'input-group',
      'date',
      type === 'date' ? 'datepicker' : 'datetimepicker',
      dashed(name),
    ),
  })}><input type="text"${attributes({ class: classes('form-control', cls) })} readonly${common(field)}${initialValue(field)}${limits}${attributes({ name })}>${
    noDateIcon ? '' : `<span class="input-group-addon">${icon('calendar')}</span>`
  }</div>`
}

/**
 * Both ends are included when the steps meet them: minval 15, maxval 60 and interval 15 give 15,
 * 30, 45 and 60. With 0, 50 and 20 the list stops at 40. The number stands in the text before the
 * unit, as in "15 ".
 */
function timespan({ minval = 0, maxval = 0, interval = 1, unit = 'minutes' }: FieldDescription): OptionDescription[] {
  const options: OptionDescription[] = []
  // An interval of 0 or less gives no options; without this test the loop would not end.
  for (let value = minval; interval > 0 && value <= maxval; value += interval)
    options.push({ value, lang: `genericTerms.time.${unit}`, langprepend: `${value} ` })
  return options
}

/**
 * Missing country data gives an empty list. The names are sorted here, so the order of the stored
 * record doesn't matter.
 */
const countries = (): OptionDescription[] =>
  Object.values(vimo.datas.countries ?? {})
    .map(({ iso, name }) => ({ value: iso, label: name }))
    .sort((one, other) => (one.label < other.label ? -1 : Number(one.label > other.label)))

/**
 * One group per country, labelled with its code when the country's name is not known. States
 * without locales get no locale path and keep their plain label. The marker %LANG% is written into
 * the path as it stands.
 */
const states = (): OptionGroup[] =>
  Object.entries(vimo.datas.states ?? {}).map(([country, list]) => ({
    label: vimo.datas.countries?.[country]?.name ?? country,
    cls: `select-state-${country}`,
    values: Object.values(list ?? {}).map(({ iso, state, locales }) => ({
      value: iso,
      label: state,
      lang: locales && `vimo.datas.states.${country}.${iso}.locales.%LANG%`,
    })),
  }))

/**
 * Serves both "select" and "timespan", which differ only in where their options come from.
 */
function select(field: FieldDescription): string {
  const { id, type, name, cls, values, hideOnChange, beforeOptions = '', afterOptions = '' } = field
  // Only the exact texts "vimo.datas.countries" and "vimo.datas.states" name a source. Any other
  // string is taken as finished option markup and passes through options unchanged.
  const source = typeof values === 'string' ? /^vimo\.datas\.(countries|states)$/.exec(values)?.[1] : undefined
  const list =
    type === 'timespan'
      ? timespan(field)
      : source === 'countries'
        ? countries()
        : source === 'states'
          ? { groups: states() }
          : values
  // The chosen value is written twice: data-value holds the initial value on the select, and
  // options marks the matching option as selected.
  return `<select${attributes({ id, 'data-hideOnChange': hideOnChange, name, class: classes('form-control', cls) })}${common(field)}${attributes(
    {
      'data-value': field.value || undefined,
      'data-onSelect-type': source,
      autocomplete: autofillOf(field),
    },
  )}${titleOf(field)}>${beforeOptions}${options(field, list)}${afterOptions}</select>`
}

function options(field: FieldDescription, list: FieldDescription['values']): string {
  // Values are compared as text, so the number 5 matches "5". A field without a value selects the
  // option whose value is empty, if there is one.
  const option = (one: OptionDescription): string =>
    `<option value="${escapeText(one.value)}"${attributes({ selected: String(one.value) === String(field.value ?? '') })}${
      one.lang ? attributes({ 'vimo-lang': one.lang, 'data-showWhenTrue': one.showWhenTrue }) + around(one) : ''
    }>${escapeText(one.label ?? '')}</option>`
  const all = (list: OptionDescription[] = []): string => list.map(option).join('')
  // The string must be tested first, as finished markup needs no further work. After it come a
  // plain list and then groups.
  if (typeof list === 'string') return list
  if (Array.isArray(list)) return all(list as OptionDescription[])
  if (list?.groups)
    return list.groups
      .map(
        ({ cls, label, lang, values }) =>
          `<optgroup${attributes({ class: cls, label, 'vimo-lang-label': lang })}>${all(values)}</optgroup>`,
      )
      .join('')
  // Reached when the description has no values, or an object without groups. The select is still
  // built, with only what beforeOptions and afterOptions bring.
  vimo.log('W', `No values for field type ${field.type}, name:${field.name}`)
  return ''
}

/** Texts before and after that of the option; their blanks separate them from it. */
const around = ({ langprepend, langappend }: OptionDescription): string =>
  (langprepend ? ` vimo-lang-prepend="${escapeText(langprepend)}"` : '') +
  (langappend ? ` vimo-lang-append="${escapeText(langappend)}"` : '')

/**
 * The buttons themselves carry no name: the hidden input after them holds the field's name and
 * value. The group's data-toggle-name and the input's class are the same key, which ties the two
 * together. The button type keeps a click from submitting the form.
 */
function buttons(field: FieldDescription): string {
  const { id, type, name, cls, values } = field
  const key = dashed(name)
  const button = (one: ChoiceButton): string =>
    `<button type="button"${attributes({
      value: one.value,
      class: classes('btn', one.cls),
      'data-toggle': 'button',
      'data-showWhenTrue': one.showWhenTrue,
      'data-hideWhenTrue': one.hideWhenTrue,
    })}><i class="fa fa-lg" aria-hidden="true"></i> ${one.label ? textOf(one.label) : ''}</button>`
  return `<div${attributes({ class: classes('btn-group', key, type, cls), 'data-toggle-name': key, 'data-toggle': 'buttons-radio', role: 'group' })}${titleOf(field)}>${((values as ChoiceButton[]) ?? []).map(button).join('')}<input type="hidden"${attributes({ id, class: key, name })}${common(field)}${initialValue(field)}></div>`
}

/**
 * No input is written, so a normal form submission carries nothing of the tags. The choice shows
 * only in the classes of the item and its button, and data-tag-name tells which tag it is.
 */
function tags({ name, values, onClick }: FieldDescription): string {
  const tag = (one: Tag): string =>
    `<li${attributes({ class: one.selected && 'selected', 'data-tag-name': one.name })}><button type="button" class="btn ${
      one.selected ? 'btn-primary' : 'btn-default'
    }"${attributes({ 'vimo-lang': one.locale })}>${escapeText(one.label ?? '')}</button></li>`
  return `<ul${attributes({ class: classes('list-unstyled field_Tags', `field_Tags_${dashed(name)}`, 'clearfix'), 'data-onClick': onClick })}>${((values as Tag[]) ?? []).map(tag).join('')}</ul>`
}

/**
 * Asks for no type, so that the availability grid can draw its boxes without a whole field
 * description.
 */
interface CheckboxDescription {
  name?: string
  value?: string | number
  readonly?: boolean
  /** The box is one of a list: its name ends in "[]". */
  row?: boolean
  attr?: string
}

/**
 * The visible box is an icon, and the value sits in a hidden input. Unlike a browser's own
 * checkbox, an unticked box is therefore submitted too, with "0". A readonly box differs only by
 * the "disabled" class on its icon.
 */
function checkbox({ name, value, readonly, row, attr }: CheckboxDescription): string {
  // Only 1 and "1" tick the box. Any other text, such as "yes", shows it empty, though the input
  // still holds that text.
  const ticked = String(value) === '1'
  const held = value || '0'
  return `<i class="${classes('checkbox fa fa-fw', ticked ? 'fa-check-square-o' : 'fa-square-o', readonly && 'disabled')}"></i><input type="hidden"${attributes({ name: row ? `${name}[]` : name, value: held, 'data-value': held })}${attr ? ` ${attr}` : ''}>`
}

/**
 * A missing or empty value starts as black, in both the value and the data-value.
 */
const color = ({ name, value }: { name?: string; value?: string | number }): string =>
  `<input type="text" class="form-control colorPicker"${attributes({ name, value: value || '#000', 'data-value': value || '#000' })}>`

const row = (cells: string): string => `<tr>${cells}</tr>`

/** A table of fields: a header of column titles, and a control in every cell. */
const table = {
  // The header and the rows are independent: without cols the table has no head, and nothing
  // compares the number of titles with the cells of a row.
  base: ({ cls, cols, rows }: FieldDescription): string =>
    `<table class="${classes(cls, 'table table-stripped')}">${table.cols.init(cols as TableColumn[] | undefined)}<tbody>${table.rows.init(rows as TableRow[] | GeneratedRows | undefined)}</tbody></table>`,
  cols: {
    init: (cols?: TableColumn[]): string =>
      cols
        ? `<thead>${row(cols.map(({ cls, locale }) => `<th${attributes({ class: cls })}>${locale ? textOf(`${locale}.label`) : ''}</th>`).join(''))}</thead>`
        : '',
  },
  rows: {
    init(rows?: TableRow[] | GeneratedRows): string {
      // Rows written out in the description are used directly; only an object of type "iterate" is
      // expanded from a list.
      if (Array.isArray(rows)) return table.rows.iterate(rows)
      if (rows?.type !== 'iterate') return ''
      const list = fromGlobal(rows.from)
      // The list may be an array or a record, whose values are then the items. Anything else, also
      // a path that leads nowhere, gives a table without rows.
      const items = typeof list === 'object' && list ? Object.values(list) : []
      // Each item gets its own copy of the cells, so the markers in the description stay in place
      // for the next item and the next build.
      return table.rows.iterate(items.map((item) => ({ cols: fillMarkers(rows.cols, item) })))
    },
    // A cell holds the bare control, without the label and group that a form row adds, and may be
    // of any field type, another table included.
    iterate: (rows: TableRow[]): string =>
      rows.map(({ cols }) => row(cols.map((cell) => `<td>${field(cell)}</td>`).join(''))).join(''),
  },
}

/**
 * "shop.lists.plans" reads shop from the global object and follows "lists.plans" from there; a
 * single step gives the global itself. Names declared with const or let at the top of a script are
 * not found, since they are not properties of globalThis.
 */
function fromGlobal(path: string): unknown {
  const [root = '', ...steps] = path.split('.')
  const start = (globalThis as Record<string, unknown>)[root]
  return steps.length ? pathExists(start, steps.join('.')) : start
}

/** A deep copy in which every marker "%i.key%" holds the item's value. */
function fillMarkers<Value>(value: Value, item: unknown): Value {
  // With an item whose id is 7, "plan_%i.id%" becomes "plan_7". A missing key or a null item
  // leaves an empty text. A key can't contain a dot, so a marker such as "%i.a.b%" stays as it is.
  if (typeof value === 'string')
    return value.replace(/%i\.([\w-]+)%/g, (_, key: string) =>
      escapeText((item as Record<string, unknown> | null)?.[key] ?? ''),
    ) as Value
  // Arrays must be handled before objects, or they would come back as plain records with numbered
  // keys. Only values are filled in; the keys of a record stay unchanged.
  if (Array.isArray(value)) return value.map((one) => fillMarkers(one, item)) as Value
  if (typeof value === 'object' && value)
    return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, fillMarkers(one, item)])) as Value
  return value
}

/** Opening days: a general switch and seven day boxes per row. */
function availability({ cols, rows }: FieldDescription): string {
  const cell = (cls: string, content: string): string => `<td class="${cls}">${content}</td>`
  // Seven boxes are drawn whatever the length of values, and missing days count as "0". As
  // unticked boxes are submitted too, the position in the submitted list tells the day. The
  // general switch appears for any non-empty text, so "0" draws an unticked switch and an empty
  // text leaves the cell blank.
  const line = ({ label, name, values, gName, general }: AvailabilityRow): string =>
    row(
      `<td>${label ? textOf(label) : ''}</td>${cell('generalRowSetting', general ? checkbox({ name: gName, value: general }) : '')}${Array.from(
        { length: 7 },
        (_, day) => cell('availabilityValue', checkbox({ name, value: values[day], row: true })),
      ).join('')}`,
    )
  const head = cols
    ? `<thead>${row(`<th></th><th>${icon('power-off')}${textOf('forms.available', '', 'sr-only')}</th>${(cols as string[]).map((day) => `<th class="text-center">${day}</th>`).join('')}`)}</thead>`
    : ''
  return `<table class="availability_table table table-stripped">${head}<tbody>${((rows as AvailabilityRow[]) ?? []).map(line).join('')}</tbody></table>`
}

/**
 * Maps a field type to the function that draws it. A new plain input belongs in inputs, and only a
 * control with markup of its own needs an entry here. An entry below the spread would replace an
 * input type of the same name.
 */
const controls: Record<string, (field: FieldDescription) => string> = {
  ...Object.fromEntries(Object.keys(inputs).map((type) => [type, input])),
  label: (field) => `<label>${field.locale ? textOf(`${field.locale}.label`) : ''}</label>`,
  message: ({ cls, content = '' }) => `<div${attributes({ class: cls })}>${content}</div>`,
  hr: () => '<hr>',
  hror: ({ locale = 'signin.ou' }) => `<div class="hrOr">${textOf(locale, 'Ou')}</div>`,
  checkbox,
  color,
  date: dateInput,
  datetime: dateInput,
  select,
  timespan: select,
  yesno: buttons,
  selectbtns: buttons,
  table: (field) => table.base(field),
  tagsBtns: tags,
  // The value goes between the tags as escaped text and not into an attribute, so this control
  // carries no data-value.
  textarea: (field) =>
    `<textarea class="form-control"${attributes({ name: field.name })}${common(field)}>${escapeText(field.value || '')}</textarea>`,
  availability,
}

/** The markup of one control, in its icon wrapper. A type that nobody knows gives nothing. */
function field(description: FieldDescription): string {
  const { type, wrapField } = description
  // Only own keys count, so a type such as "constructor" doesn't reach a function that every
  // object inherits.
  const control = Object.hasOwn(controls, type) ? controls[type]!(description) : ''
  // Nothing is wrapped around an empty control. wrapField goes outside the icon and addons, so its
  // markup encloses the whole group.
  return control && wrapIn(wrapField, '{{field}}', _fieldHasIcon(description, control))
}

/** Puts the places of the status icon and message around a control, then its icon and addons. */
function _fieldHasIcon(description: FieldDescription, control: string): string {
  const { type, addons } = description
  // The grid consists of many boxes, so it takes no single status icon, message or addon. A label
  // below loses only the status places.
  if (type === 'availability') return control
  const wrapped =
    type === 'label'
      ? control
      : `<div class="input-icon right"><i class="fa tooltips" aria-hidden="true"></i>${control}<div class="input-status-message" aria-live="polite"></div></div>`
  const name = inputs[type]?.icon ?? description.icon
  if (!name && !addons) return wrapped
  const sign = name ? `<span class="input-group-addon">${icon(name, 'fa-fw fa-lg')}</span>` : ''
  // Where the locale tells no sign position, the comparison is with NaN and fails, so the currency
  // icon goes last, after the right addons.
  const last = type === 'money' && !signFirst()
  return `<div class="input-group"${attributes({ 'data-input-type': type })}>${last ? '' : sign}${addon(addons?.left)}${wrapped}${addon(addons?.right)}${last ? sign : ''}</div>`
}

/**
 * Accepts one addon or a list and draws nothing when there is none. Type "btn" gives the class
 * input-group-btn, and html is copied unchanged.
 */
const addon = (list: Addon | Addon[] = []): string =>
  [list]
    .flat()
    .map(({ type = 'addon', cls, html = '' }) => `<div class="${classes(`input-group-${type}`, cls)}">${html}</div>`)
    .join('')

/** The currency sign stands before the amount in the current language. */
const signFirst = (): boolean => Number(vimo.datas.locales?.[vimo.cfg.language]?.masks.money.signpos) < 0

/** The controls of a form, one per type of field. */
export const builder_types: {
  /**
   * The form builder calls this for each field that it lays out.
   */
  field: typeof field
  checkbox: typeof checkbox
  color: typeof color
  table: typeof table
  _fieldHasIcon: typeof _fieldHasIcon
} = { field, checkbox, color, table, _fieldHasIcon }
