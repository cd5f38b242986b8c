/*
 * Builds the two dialogs in which the customer changes his e-mail address or his password. Both
 * are a modal around a generated form, with the save button in the modal's own row of buttons. The
 * e-mail dialog opens with a warning if the record it is rendered with tells of a bounced message.
 * Field names such as changeEmail.newEmail matter beyond the markup: the code that binds the
 * dialogs finds the fields by them, and the locale keys are made from them.
 */
import type { FieldDescription } from '../../../../core/forms/description'
import { icon, textOf } from '../../../../core/markup'
import { addTemplates, template } from '../../../../core/templates'

/** A field that the browser leaves alone. */
const field = (type: string, name: string): FieldDescription => ({
  type,
  name,
  locale: `account.${name}`,
  required: true,
  ...(type === 'password' && { autocomplete: false }),
})

/**
 * The form attribute ties the button to its form, so it must equal the form's id. The class is the
 * handle for code: saveEmail is what gets enabled and disabled.
 */
const save = (form: string, cls: string): string =>
  `<button type="submit" form="${form}" class="btn btn-primary ${cls}">${icon('check')} ${textOf('system.save')}</button>`

const email = 'account.changeEmail'

/** The dialog in which the customer gives another e-mail address. */
const changeEmail = (): string =>
  template.modal({
    id: 'changeEmailModal',
    title: `${icon('key')} ${textOf(`${email}.title`)}`,
    closeBtn: { label: textOf('system.cancel') },
    btns: save('changeEmailForm', 'saveEmail'),
    body: /* html */ `
{{#bounced.status.description}}
<div class="alert alert-danger verificationFailed">
  <h4>${textOf(`${email}.results.error.label`)}.</h4>
  ${textOf(`${email}.results.error.messages.bounced`)} <small><i>{{bounced.status.description}}</i></small>
</div>
{{/bounced.status.description}}
<div class="alert alert-info">${icon('info-circle')} ${textOf(`${email}.info`)}</div>
${template.formBuilder({
  id: 'changeEmailForm',
  fields: [field('email', 'changeEmail.newEmail'), field('password', 'changeEmail.password')],
})}
<div class="alert alert-info verifWillBePerformed">${textOf(`${email}.verifInfo.message`)}</div>
<div class="alert alert-warning verifInProgress" role="status" hidden>${textOf(`${email}.verifInfo.inProgress`)}</div>`,
  })

/** The dialog in which the customer chooses another password. */
const changePass = (): string =>
  template.modal({
    id: 'changePassModal',
    title: `${icon('key')} ${textOf('account.changePass.title')}`,
    closeBtn: { label: textOf('system.cancel') },
    btns: save('changePassForm', 'savePassword'),
    body: template.formBuilder({
      id: 'changePassForm',
      note: textOf('account.changePass.info'),
      fields: ['current', 'newPass', 'confirm'].map((name) => field('password', `changePass.${name}`)),
    }),
  })

/**
 * The keys become the names under template.account, by which the dialogs are rendered.
 */
const credentials = { changeEmail, changePass }
addTemplates('account', credentials)

type Credentials = typeof credentials
declare module '../../../../core/templates' {
  interface AccountTemplates extends Credentials {}
}
