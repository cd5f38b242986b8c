/*
 * Registers small pieces of markup under `system`: a note on prices, the padlock, the caps-lock
 * warning and a spinner.
 */
import { addTemplates } from '../templates'
import { vimo } from '../vimo'

const legends = {
  pricesMayChange: (): string =>
    '<div class="pricesMayChange"><p>* <span vimo-lang="system.legend.pricesMayChange"></span></p></div>',
}

const sslinfos = {
  // The title is looked up when the function is called and put in as it is, unlike the `vimo-lang`
  // texts, which are only named here.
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

const notices = { legends, sslinfos, poppy, spinner }
/**
 * An interface can't extend `typeof notices` directly, so the type needs a name.
 */
type Notices = typeof notices
addTemplates('system', notices)

declare module '../templates' {
  interface SystemTemplates extends Notices {}
}
