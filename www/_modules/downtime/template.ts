/*
 * Holds the markup of a downtime: the dialog, the sign-in of staff and the notice. Each function
 * returns text that dialog.ts renders. The words themselves are named by language keys.
 */
import { icon } from '../../core/markup'
import { addTemplates, template } from '../../core/templates'
import { vimo } from '../../core/vimo'

const downtime = {
  // The type of the downtime completes a language key: "maintenance" gives
  // downtime.planned.maintenance, so each type needs a text of its own. The message goes in as
  // markup, with three braces, and must therefore have gone through cleanMarkup, as view in
  // dialog.ts sees to. Other code finds the dialog by its id and the lock by its class
  // overrideMaintenanceModal.
  modal: (): string =>
    vimo.layout.modal({
      id: 'downtimeModal',
      attr: ' data-id=""',
      close: false,
      title: `${icon('warning')} <span vimo-lang="downtime.planned.title"></span>`,
      body: /* html */ `
<h4 vimo-lang="downtime.planned.{{type}}"></h4>
<table class="table">
  <tr><th scope="row"><span vimo-lang="downtime.planned.datefrom"></span>:</th><td>{{start}}</td></tr>
  <tr><th scope="row"><span vimo-lang="downtime.planned.dateto"></span>:</th><td>{{end}}</td></tr>
</table>
{{#message}}<blockquote>{{{message}}}</blockquote>{{/message}}`,
      btns: /* html */ `<a href="#" role="button" class="text-muted overrideMaintenanceModal">${icon('lock')}<span class="sr-only" vimo-lang="signin.boxes.existcust.submitbtn.label"></span></a>`,
    }),

  override: {
    /** The sign-in with which staff get past a maintenance. */
    form: (): string =>
      template.formBuilder({
        id: 'maintenanceOverrideSigninForm',
        note: '<span vimo-lang="signin.boxes.existcust.subtitle"></span>',
        fields: [
          { type: 'email', name: 'signin.email', locale: 'signin.boxes.existcust.fields.email', required: true },
          {
            type: 'password',
            name: 'signin.password',
            id: 'tt_signin',
            locale: 'signin.boxes.existcust.fields.password',
            required: true,
          },
        ],
        button: { label: 'signin.boxes.existcust.submitbtn.label', icon: { cls: 'sign-in' } },
      }),
  },

  /** The notice for staff who work through a maintenance. */
  sysmessage: (): string => /* html */ `
<div class="staticMsg downtime message-danger" role="alert">${icon('warning')} <span vimo-lang="downtime.planned.override"></span></div>`,
}

// Happens on import, which is why dialog.ts imports this file without taking a name from it; it
// has to come before the first template is drawn.
addTemplates('system', { downtime })

declare module '../../core/templates' {
  interface SystemTemplates {
    downtime: typeof downtime
  }
}
