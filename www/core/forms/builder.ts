/*
 * Turns a form description into one string of HTML, without touching the page. The work goes
 * downwards: the entry function settles ids and the outer blocks, content picks fieldsets, tabs or
 * rows and calls itself through them for nested holders, and each field at the bottom gets its
 * control from builder_types.field and its label and grid blocks here. Inherited fieldset settings
 * travel down as the parent argument, and the form's id as a plain string. The only shared state
 * is the record of stored descriptions, which is read by name.
 */
import { pathExists } from '../functions/arrays'
import { attributes, classes, icon, textOf, wrapIn } from '../markup'
import { vimo } from '../vimo'
import type {
  ButtonDescription,
  FieldDescription,
  FieldRow,
  FieldsetDescription,
  FormDescription,
  Row,
  TabContainer,
} from './description'
import { builder_types } from './fields'

/** Form descriptions that can be built by name. */
export const descriptions: Record<string, FormDescription> = {}

/** The markup of the form that the description, or the stored description of that name, tells. */
export function builder(description: FormDescription | string): string {
  // A stored description is copied first, while an object passed in is used as it is. "form.login"
  // looks up "login". An unknown name becomes an empty description, whose body is then the text
  // "UNKNOWN".
  const form: FormDescription =
    typeof description === 'string'
      ? structuredClone(pathExists<FormDescription>(descriptions, description.replace(/^form\./, '')) || {})
      : description
  const made = `Form_${Date.now()}`
  const id = form.id || made
  // wrapId names only the blocks. With wrapId "login" and no id, they are loginFields and
  // loginResult, while the form element keeps the id made from the time.
  const prefix = form.id || form.wrapId || made
  const { cls, wizard, prepend = '', note, footer = '', button, append = '' } = form
  // A wizard takes the place of the form's own fieldsets, tabs and fields, which are then not
  // looked at.
  const body = wizard ? _doTabs(wizard, id) + wizardActions : content(form, id)
  const fields = `<div class="${prefix}Fields clearfix">${prepend}${note ? `<p>${note}</p>` : ''}${body}${footer}${button ? submitButton(button) : ''}</div>${append}`
  const steps = wizard ? `<div class="${classes('form-wizard clearfix', wizard.cls)}">${fields}</div>` : fields
  return wrapIn(
    form.wrap,
    '{{content}}',
    form.fieldsOnly
      ? steps
      : `<form id="${id}" class="${classes('form-horizontal clearfix', cls)}" role="form" method="post" action="nobots.html"><div class="${prefix}Result clearfix"></div>${steps}</form>`,
  )
}

/** What a form, a fieldset or a tab holds: fieldsets, else tabs, else rows of fields. */
function content(
  holder: TabContainer & { fieldsets?: FieldsetDescription[]; fields?: Row[] },
  form: string,
  parent?: FieldsetDescription,
): string {
  // An empty list of fieldsets still counts, so it hides tabs and fields and gives an empty
  // string. Tabs don't receive the parent, which ends the inheritance of inline settings there.
  if (holder.fieldsets) return _doFieldSets(holder.fieldsets, form, parent)
  return holder.tabs ? _doTabs(holder, form) : _doFields(holder.fields, parent)
}

/**
 * Built once, when the module loads. The first word of each entry is the step of the locale path
 * and the second the class: "back" gives forms.wizard.back and button-previous.
 */
const wizardActions = `<div class="form-actions clearfix">${[
  ['back', 'previous', 'Back'],
  ['continue', 'next', 'Continue'],
  ['submit', 'submit', 'Submit'],
]
  .map(
    ([key, step, text]) =>
      `<a role="button" tabindex="0" class="btn btn-default button-${step}">${textOf(`forms.wizard.${key}`, text)}</a> `,
  )
  .join('')}</div>`

/**
 * No type is written, so the browser takes the button as a submit button unless attr brings a type
 * of its own.
 */
function submitButton({ label, cls, attr, onclick, block, wrap, icon: sign }: ButtonDescription): string {
  const button = `<button class="${classes('btn btn-block btn-primary submitBtn', cls)}"${attr ? ` ${attr}` : ''}${attributes({ onclick })}>${
    sign?.cls ? `${icon(sign.cls, 'fa-lg')} ` : ''
  }${label ? textOf(label) : ''}</button>`
  const wrapped = wrap?.cls ? `<div class="${wrap.cls}">${button}</div>` : button
  return `<div class="clearfix formButtonsWrapper">${
    block
      ? wrapped
      : `<div class="form-group clearfix"><div class="col-sm-3 col-md-4"></div><div class="col-sm-9 col-md-8">${wrapped}</div></div>`
  }</div>`
}

function _doFieldSets(list: FieldsetDescription[], form: string, parent?: FieldsetDescription): string {
  return list
    .map((one) => {
      // An explicit false or empty text wins over the parent, because only null and undefined
      // inherit. The copy is also the parent of what it holds, so settings reach any depth of
      // fieldsets.
      const fieldset: FieldsetDescription = {
        ...one,
        inline_fields: one.inline_fields ?? parent?.inline_fields,
        inline_fields_grp_cls: one.inline_fields_grp_cls ?? parent?.inline_fields_grp_cls,
      }
      const { cls, attr, legend, type } = fieldset
      const markup = `<fieldset${attributes({ class: cls })}${attr ? ` ${attr}` : ''}><div class="col-xs-12"><div class="row">${
        legend ? `<legend>${textOf(legend)}</legend>` : ''
      }${content(fieldset, form, fieldset)}</div></div></fieldset>`
      if (!type) return markup
      return type === 'portlet'
        ? vimo.layout.portlet({ icon: 'fa fa-{{icon}}', title: 'GROUP #1', tools: '', body: markup })
        : ''
    })
    .join('')
}

function _doFields(list?: Row[], parent?: FieldsetDescription): string {
  // Only a missing list gives this text; an empty one gives an empty string.
  if (!list) return 'UNKNOWN'
  return list
    .map((row, index) => {
      // A single field becomes a list of one, and a row of several stays a flat list.
      const fields = [row].flat() as FieldDescription[]
      const markup = `<div class="${classes('clearfix form-group-row', parent?.inline_fields_grp_cls || 'col-xs-12')}" data-group="${index}">${fields
        .map((field, column) => wrapIn(field.wrap, '{{content}}', fieldGroup(field, column, parent)))
        .join('')}</div>`
      // The wrapper is a property of the row array itself. Flattening loses it, so it is read from
      // the row and not from the fields.
      return Array.isArray(row) ? wrapIn((row as FieldRow).wrap, '{{content}}', markup) : markup
    })
    .join('')
}

function fieldGroup(field: FieldDescription, column: number, parent?: FieldsetDescription): string {
  const { type, col, cls, grpCls, nolabel, locale, label = '', labelattr, advanced } = field
  const control = builder_types.field(field)
  // A hidden field needs no label, group or column, but it still counts as a column for the fields
  // after it in the row.
  if (type === 'hidden') return control
  const inline = parent?.inline_fields
  // The group repeats the control's class under a prefix: cls "alert-danger" adds "grp-danger".
  const group = classes(
    'form-group',
    `form-group-type-${type}`,
    'clearfix',
    grpCls?.replace('alert-', ''),
    cls && `grp-${cls.replace('alert-', '')}`,
  )
  const named = nolabel
    ? control
    : `<label class="${classes('control-label', !inline && 'col-xs-12 col-lg-4')}"${attributes({ 'vimo-lang': locale && `${locale}.label` })}${
        labelattr ? ` ${labelattr}` : ''
      }>${label}</label><div${attributes({ class: !inline && 'col-xs-12 col-lg-8' })}>${control}</div>`
  const markup = `<div class="${group}" data-optiontype="${advanced ? 'advanced' : 'basic'}">${named}</div>`
  // The number is the field's place in its row, from 0: the second field with col "col-md-6" gets
  // "col-md-6 rowcol-1".
  return col ? `<div class="${col} rowcol-${column}">${markup}</div>` : markup
}

/**
 * The content of every tab is built here, before the layout is asked for the tab list. Nested tabs
 * carry the same form id in their list class.
 */
function _doTabs({ tabs = [], tabsCfg, isWizard }: TabContainer, form: string): string {
  const set = vimo.layout.tabs({
    isWizard,
    tabsCfg: { type: tabsCfg?.type, cls: classes(`tabs_${form}_list`, tabsCfg?.cls) },
    tabs: tabs.map((tab) => ({
      id: tab.id,
      a: tab.a,
      locale: tab.locale ?? '',
      content: { data: content(tab, form) },
    })),
  })
  return `<div class="col-xs-12">${set}</div>`
}
