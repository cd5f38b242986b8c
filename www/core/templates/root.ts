import type { FormDescription } from '../forms/description'
import { modal } from '../layout'
import { vimo } from '../vimo'

/** The small templates that the root object carries itself. */
const marks = {
  battery: {
    statusIcon: (): string => /* html */ `
<span class="battery-status">
  <i class="fa fa-bolt batteryIsCharging" aria-hidden="true"></i>
  <i class="fa fa-exclamation batteryAlert" aria-hidden="true"></i>
  <i class="fa fa-battery-empty fa-rotate-270 batteryLevel" aria-hidden="true"></i>
</span>`,
  },

  emailCheck: {
    didYouMeanModal: (): string =>
      modal({
        id: 'emailCheck-didYouMeanModal',
        close: false,
        footer: false,
        title:
          '<i class="fa fa-envelope" aria-hidden="true"></i> <span vimo-lang="emailCheck.didYouMeanModal.title"></span> {{dym}}?',
        body: /* html */ `
<p>
  <span vimo-lang="emailCheck.didYouMeanModal.youwrote"></span> {{email}}
  <span vimo-lang="emailCheck.didYouMeanModal.didyoumean"></span> {{dym}}?
</p>
<button type="button" class="btn btn-primary btn-lg btn-block useMe" data-email="{{dym}}"><span vimo-lang="emailCheck.didYouMeanModal.use"></span> {{dym}}</button>
<button type="button" class="btn btn-default btn-lg btn-block useMe" data-email="{{email}}"><span vimo-lang="emailCheck.didYouMeanModal.use"></span> {{email}}</button>`,
      }),
  },

  formBuilder: (form: FormDescription): string => vimo.forms.builder(form),

  languageSelect: (): string => /* html */ `
<li class="dropdown language-nav">
  <a class="dropdown-toggle" href="#" role="button" data-bs-toggle="dropdown" aria-expanded="false"><i class="fa fa-comments" aria-hidden="true"></i> <span class="currentLanguage">Français (Canada)</span> <b class="caret"></b></a>
  <ul class="dropdown-menu dropdown-menu-end no-collapse">
    {{#languages}}<li><a class="dropdown-item" href="#" vimo-lng-select="{{.}}"><i class="fa fa-fw" aria-hidden="true"></i> <span vimo-lang="system.languages.{{.}}"></span></a></li>{{/languages}}
  </ul>
</li>`,

  network: {
    wifiStatus: (): string => /* html */ `
<span class="wifi-status">
  <i class="fa fa-wifi wifi-online" aria-hidden="true"></i>
  <span class="fa-stack wifi-offline" style="display: none"><i class="fa fa-wifi fa-stack-1x" aria-hidden="true"></i><i class="fa fa-ban fa-stack-2x text-danger" aria-hidden="true"></i></span>
</span>`,
  },
}

vimo.template = marks

declare module '../vimo' {
  interface Root {
    template: typeof marks
  }
}
