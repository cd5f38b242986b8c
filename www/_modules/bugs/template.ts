import type { FieldDescription, FormDescription } from '../../core/forms/description'
import { icon, textOf } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import { leastLength } from './fcts'

const field = (type: string, name: string, more: Partial<FieldDescription> = {}): FieldDescription => ({
  type,
  name: `bugs.form.${name}`,
  locale: `bugs.form.${name}`,
  nolabel: true,
  required: true,
  ...more,
})

/** A field that the customer's account fills can't be changed here. */
const known = (name: string): Partial<FieldDescription> => ({
  value: `{{${name}}}`,
  attr: `{{#${name}}}readonly{{/${name}}}`,
})

const notice = (kind: string, sign: string, result: string): string => /* html */ `
<div class="alert alert-${kind} bugsResponse" role="alert">
  <button type="button" class="close" data-bs-dismiss="alert" vimo-lang-title="system.close"><span aria-hidden="true">&times;</span></button>
  <h4>${icon(sign)} ${textOf(`bugs.form.response.${result}.title`)}</h4>
  <p vimo-lang="bugs.form.response.${result}.text"></p>
</div>`

const bugs = {
  /** The page on which a customer reports a fault. */
  show: (): string =>
    template.panel({
      cls: 'default bugsPage',
      header: `<h1 class="panel-title">${icon('bug')} ${textOf('bugs.title')}</h1>`,
      body: `<div class="alert alert-info">${icon('info-circle')} ${textOf('bugs.alerts.info')}</div>${template.formBuilder(template.bugs.form())}`,
    }),

  form: (): FormDescription => ({
    id: 'submitAnIssue',
    fieldsets: [
      {
        cls: 'basicInfos',
        fields: [
          [
            field('text', 'name', { ...known('name'), attr: `autocomplete="name" ${known('name').attr}` }),
            field('email', 'email', known('email')),
          ],
          field('select', 'category', {
            beforeOptions: '<option value="" disabled selected vimo-lang="bugs.form.category"></option>',
            values: ['account', 'cart', 'products', 'mobileApp', 'other'].map((value) => ({
              value,
              lang: `bugs.form.modules.${value}`,
            })),
          }),
          field('textarea', 'message', {
            wrapField: `{{field}}<small class="bugsChars">${textOf('bugs.form.minChars')}: <span id="bugsCharsCount">0</span> / <span id="bugsMinChars">${leastLength}</span></small>`,
          }),
        ],
      },
    ],
    button: { label: 'bugs.form.submit', cls: 'btn-lg', attr: 'disabled', block: true },
  }),

  response: {
    error: (): string => notice('danger', 'warning', 'error'),
    success: (): string => notice('success', 'check', 'success'),
  },
}

addTemplates('bugs', bugs)

declare module '../../core/templates' {
  interface TemplateTree {
    bugs: typeof bugs
  }
}
