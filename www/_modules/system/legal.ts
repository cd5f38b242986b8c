import { cleanMarkup, loadCleaner } from '../../core/clean'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { vimo } from '../../core/vimo'

/** Shows the terms of use in the current language, at an anchor if one is named. */
async function termsOfUseLoad([, anchor]: string[] = []): Promise<void> {
  const { language, mobile, site } = vimo.cfg
  const shown = `privacy-policy-${language}`
  if ($(`.${shown}`).length) return scrollToAnchor(anchor)
  vimo.modules.system.outContent('')
  vimo.spin('#Pane-Content .colwrapper')
  vimo.scrollTo('#toTopOfTheWorld', 300)
  const page = location.hash
  const base = mobile ? `${vimo.serverurl}/${site.id}` : ''
  const [response] = await Promise.all([
    fetch(`${base}/assets/pages/public/privacy-policy/${language}.html`),
    loadCleaner(),
  ])
  if (!response.ok) throw new Error(`Terms page: ${response.status}`)
  const text = (await response.text()).replace('{{year}}', String(vimo.Date.get().getFullYear()))
  // The customer may have gone on, or changed the language, while the page was on its way.
  if (location.hash !== page || vimo.cfg.language !== language) return
  vimo.modules.system.outContent(`<div class="well ${shown}">${cleanMarkup(text)}</div>`)
  scrollToAnchor(anchor)
}

function scrollToAnchor(anchor?: string): void {
  if (!anchor) return
  const name = CSS.escape(anchor)
  vimo.scrollTo($(`#Pane-Content #${name}, #Pane-Content [name="${name}"]`).first(), 300)
}

/** The merchant's refund and delivery policies, or the system's own. */
function refundPolicy(): void {
  const { system } = vimo.modules
  system.title.set('<span vimo-lang="system.legal.refund.title"></span>')
  const policy = (name: 'refund' | 'delivery'): string =>
    vimo.layout.panel({
      cls: 'default',
      title: `<span vimo-lang="system.legal.${name}.title"></span>`,
      body: `<div vimo-lang="vimo.datas.options.legal.policies.${name}.%LANG%" vimo-lang-fallback="system.legal.returnanddelivery.defaultText.${name}"></div>`,
    })
  system.outContent(policy('refund') + policy('delivery'))
}

join(vimo.modules.system, { termsOfUseLoad, refundPolicy })
