/*
 * Builds and registers the markup of the dialog in which the customer edits his details. Small
 * helpers describe the fields, the form builder turns them into one form, and the alerts stand
 * above it. The placeholders are filled later from the view in edit.ts, which also finds the
 * fields and alerts by the names and classes given here. The save button belongs to the form
 * through its id, so it submits without standing inside it.
 */
import type { FieldDescription } from '../../../../core/forms/description'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

/**
 * One short name gives three paths: "phone" becomes the field account.phone, the label
 * account.phone and the value thisAccount.phone. The extra settings are spread last and win, which
 * is how phone_work gets the label account.workPhone.
 */
const text = (name: string, type: string, more: Partial<FieldDescription> = {}): FieldDescription => ({
  type,
  name: `account.${name}`,
  locale: `account.${name}`,
  value: `{{thisAccount.${name}}}`,
  ...more,
})

/** A number, written as it is in the customer's country. */
const number = (name: string, type: string, more: Partial<FieldDescription> = {}): FieldDescription =>
  text(name, type, { attr: 'data-country="{{thisAccount.country}}"', ...more })

/**
 * The last argument goes straight into the tag, leading blank included. Left out, the alert starts
 * hidden and edit.ts reveals it by its class; an empty text shows it from the start.
 */
const message = (kind: string, cls: string, sign: string, path: string, shown = ' hidden'): string =>
  `<div class="alert alert-${kind} ${cls}" role="alert"${shown}>${icon(sign)} ${textOf(path)}</div>`

/** The dialog of the customer's names, telephone numbers and the like. */
const accountopt = (): string =>
  template.modal({
    id: 'accountoptModal',
    title: `${icon('home')} ${textOf('account.title')}`,
    closeBtn: { label: textOf('system.cancel') },
    btns: `<button type="submit" form="accountoptForm" class="btn btn-primary saveAccount">${icon('check')} ${textOf('account.address.save')}</button>`,
    body:
      `{{#options.pleaseConfirm}}${message('warning', 'pleaseConfirm', 'warning', 'account.editAccount.pleaseConfirm', '')}{{/options.pleaseConfirm}}` +
      message('danger', 'phoneReq', 'warning', 'account.errors.phoneReq') +
      message('success', 'updatedUserAccount', 'check', 'account.toastr.editAccount.success') +
      template.formBuilder({
        id: 'accountoptForm',
        fields: [
          [text('firstname', 'text', { required: true }), text('lastname', 'text', { required: true })],
          [number('phone', 'phone'), number('mobile', 'mobile')],
          number('phone_work', 'phone', { locale: 'account.workPhone' }),
          text('birthdate', 'message', {
            locale: 'account.birthday.label',
            content:
              '<input type="date" class="form-control" name="account.birthdate" value="{{thisAccount.birthdate}}" min="1900-01-01" max="{{today}}" autocomplete="bday">',
          }),
          text('phonetype', 'selectbtns', {
            values: [
              { value: 'home', label: 'account.phone' },
              { value: 'mobile', label: 'account.mobile' },
              { value: 'workPhone', label: 'account.workPhone' },
            ],
          }),
          text('country', 'select', {
            values: '{{#countries}}<option value="{{iso}}">{{nom}}</option>{{/countries}}',
          }),
          text('sendconfmail', 'selectbtns', {
            values: [
              { value: '1', label: 'system.yes' },
              { value: '0', label: 'system.no' },
            ],
          }),
        ],
      }),
  })

// Importing the module is enough to register the template: edit.ts does so before it renders under
// this key.
addTemplates('account', { accountopt })

declare module '../../../../core/templates' {
  interface AccountTemplates {
    accountopt: typeof accountopt
  }
}
