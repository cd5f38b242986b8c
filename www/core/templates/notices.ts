import { icon } from '../markup'
import { addTemplates, template } from '../templates'
import { vimo } from '../vimo'

const downtime = {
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

const legends = {
  pricesMayChange: (): string =>
    '<div class="pricesMayChange"><p>* <span vimo-lang="system.legend.pricesMayChange"></span></p></div>',
}

const sslinfos = {
  body: (): string => /* html */ `
<div class="securityInfosInner">
  <img src="${vimo.cfg.cdn.system || 'assets'}/icons/ssl/padlock.svg" width="80" height="80" alt="seal">
  <div>${vimo.functions.language.getLocale('system.sslinfo.title')}</div>
</div>`,
}

/** The caps-lock warning below a password field. */
const poppy = (): string => /* html */ `
<div class="popover poppy bottom" role="alert">
  <div class="arrow"></div>
  <h3 class="popover-header"><b vimo-lang="warning"></b></h3>
  <div class="popover-body" vimo-lang="capslock"></div>
</div>`

const spinner = {
  rect1: (): string =>
    `<div class="spinner spinner-default" role="status">${[1, 2, 3, 4, 5].map((bar) => `<div class="rect${bar}"></div>`).join('')}</div>`,
}

interface Notices {
  downtime: typeof downtime
  legends: typeof legends
  sslinfos: typeof sslinfos
  poppy: typeof poppy
  spinner: typeof spinner
}
const notices: Notices = { downtime, legends, sslinfos, poppy, spinner }
addTemplates('system', notices)

declare module '../templates' {
  interface SystemTemplates extends Notices {}
}
