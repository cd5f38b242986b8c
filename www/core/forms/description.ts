/** What a form described as data may hold. Keys that hold markup are copied into the form unchanged. */

/** A record of texts and markup for the submit button. */
export interface ButtonDescription {
  /** Locale path of the button's text. */
  label?: string
  icon?: { cls?: string }
  cls?: string
  attr?: string
  /** Script text of the click attribute. */
  onclick?: string
  /** No label column beside the button. */
  block?: boolean
  /** A block of this class around the button. */
  wrap?: { cls?: string }
}

interface TabDescription {
  id: string
  /** Locale path of the tab's title. */
  locale?: string
  a?: { cls?: string }
  fieldsets?: FieldsetDescription[]
  tabs?: TabDescription[]
  tabsCfg?: TabsConfig
  isWizard?: boolean
  fields?: Row[]
}
interface TabsConfig {
  /** The style of the tab list; "tabs" when not given. */
  type?: string
  cls?: string
}
/** What can hold tabs: a form, a fieldset, a tab or a wizard. */
export interface TabContainer {
  tabs?: TabDescription[]
  tabsCfg?: TabsConfig
  /** The tabs are numbered steps. */
  isWizard?: boolean
}

export interface FieldsetDescription extends TabContainer {
  cls?: string
  attr?: string
  /** Locale path of the legend. */
  legend?: string
  fieldsets?: FieldsetDescription[]
  fields?: Row[]
  /** "portlet" puts the fieldset into a panel; any other text leaves it out. */
  type?: string
  /** Labels and controls keep their natural width. Nested fieldsets inherit it. */
  inline_fields?: boolean
  /** Classes of each row in place of the full width. Nested fieldsets inherit it. */
  inline_fields_grp_cls?: string
}

export interface FormDescription extends TabContainer {
  id?: string
  /** Prefix of the blocks when there is no id. */
  wrapId?: string
  cls?: string
  /** Only the fields block: no form element, no result block. */
  fieldsOnly?: boolean
  prepend?: string
  note?: string
  wizard?: TabContainer & { cls?: string }
  fieldsets?: FieldsetDescription[]
  fields?: Row[]
  footer?: string
  button?: ButtonDescription
  append?: string
  /** Markup whose "{{content}}" becomes the form. */
  wrap?: string
}

/** One row: a field, or several side by side. */
export type Row = FieldDescription | FieldRow
export type FieldRow = FieldDescription[] & { wrap?: string }

type FieldType =
  | 'label'
  | 'message'
  | 'hr'
  | 'hror'
  | 'checkbox'
  | 'color'
  | 'date'
  | 'datetime'
  | 'creditcard'
  | 'cvv'
  | 'email'
  | 'hidden'
  | 'mobile'
  | 'money'
  | 'number'
  | 'password'
  | 'phone'
  | 'text'
  | 'rfid'
  | 'url'
  | 'select'
  | 'timespan'
  | 'yesno'
  | 'selectbtns'
  | 'table'
  | 'tagsBtns'
  | 'textarea'
  | 'availability'

export interface Addon {
  /** "btn" for buttons; "addon" when not given. */
  type?: string
  cls?: string
  html?: string
}

export interface OptionDescription {
  value: string | number
  label?: string
  /** Locale path of the option's text. */
  lang?: string
  langprepend?: string
  langappend?: string
  /** Selector of the elements that the option shows when it is chosen. */
  showWhenTrue?: string
}
export interface OptionGroup {
  label?: string
  lang?: string
  cls?: string
  values?: OptionDescription[]
}

export interface ChoiceButton {
  value: string | number
  /** Locale path of the button's text. */
  label?: string
  cls?: string
  showWhenTrue?: string
  hideWhenTrue?: string
}

export interface Tag {
  name: string
  label?: string
  locale?: string
  selected?: boolean
}

export interface AvailabilityRow {
  label?: string
  /** Name of the seven day boxes. */
  name: string
  /** One value per day. */
  values: (string | number)[]
  /** Name and value of the row's general switch. */
  gName?: string
  general?: string
}

export interface TableColumn {
  locale?: string
  cls?: string
}
export interface TableRow {
  cols: FieldDescription[]
}
/** Rows made from a list: markers "%i.key%" in the texts of `cols` become the values of each item. */
export interface GeneratedRows {
  type: 'iterate'
  /** Dotted path, from the global scope, to the list. */
  from: string
  cols: FieldDescription[]
}

export interface FieldDescription {
  type: FieldType | (string & {})
  /** Dotted path into the record that the form edits. */
  name?: string
  id?: string
  value?: string | number
  /** Locale path, without its ".label", of the label's text and the placeholder. */
  locale?: string
  label?: string
  labelattr?: string
  /** No label and no control column. */
  nolabel?: boolean
  attr?: string
  required?: boolean
  minLength?: number | string
  maxLength?: number | string
  mask?: string
  cls?: string
  grpCls?: string
  /** Classes of a column block around the field. */
  col?: string
  advanced?: boolean
  icon?: string
  addons?: { left?: Addon | Addon[]; right?: Addon | Addon[] }
  /** False keeps the browser from filling the field in. */
  autocomplete?: boolean
  /** Markup whose "{{field}}" becomes the control. */
  wrapField?: string
  /** Markup whose "{{content}}" becomes the whole field. */
  wrap?: string

  /** Markup of a "message". */
  content?: string
  strengthInfo?: { cls?: string }
  noDateIcon?: boolean
  greaterThan?: string
  lowerThan?: string
  /** Path, under the root object, of what is called with a date input after each change. */
  onChange?: string
  /** Options, buttons, tags or markup, by the type of the field. */
  values?: string | OptionDescription[] | ChoiceButton[] | Tag[] | { groups: OptionGroup[] }
  beforeOptions?: string
  afterOptions?: string
  /** Selector of the elements that any change of the select hides. */
  hideOnChange?: string
  minval?: number
  maxval?: number
  interval?: number
  unit?: string
  /** Path, under the root object, of what is called with a clicked tag button. */
  onClick?: string
  /** Columns of a table; day names of an availability grid. */
  cols?: TableColumn[] | string[]
  rows?: TableRow[] | GeneratedRows | AvailabilityRow[]
  readonly?: boolean
  row?: boolean
}
