import { cleanMarkup, loadCleaner } from '../../core/clean'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { vimo } from '../../core/vimo'

/** The terms of use by language. */
const terms: Record<string, string> = {}

/** The terms of use in the current language, at an anchor if one is named. */
const termsOfUseLoad = screen({
  async load(_parts?: string[]) {
    const { language, mobile, site } = vimo.cfg
    const base = mobile ? `${vimo.serverurl}/${site.id}` : ''
    const [response] = await Promise.all([
      fetch(`${base}/assets/pages/public/privacy-policy/${language}.html`),
      loadCleaner(),
    ])
    if (!response.ok) throw new Error(`Terms page: ${response.status}`)
    terms[language] = await response.text()
  },
  markup() {
    const { language } = vimo.cfg
    const text = terms[language]?.replace('{{year}}', String(vimo.Date.get().getFullYear()))
    return `<div class="well privacy-policy-${language}">${cleanMarkup(text ?? '')}</div>`
  },
  bind: (_page, [, anchor] = []) => scrollToAnchor(anchor),
})

function scrollToAnchor(anchor?: string): void {
  if (!anchor) return
  const name = CSS.escape(anchor)
  vimo.scrollTo($(`#Pane-Content #${name}, #Pane-Content [name="${name}"]`).first(), 300)
}

/** The merchant's refund and delivery policies, or the system's own. */
const refundPolicy = screen({
  title: () => textOf('system.legal.refund.title'),
  markup: () => policy('refund') + policy('delivery'),
})

const policy = (name: 'refund' | 'delivery'): string =>
  vimo.layout.panel({
    cls: 'default',
    title: textOf(`system.legal.${name}.title`),
    body: `<div vimo-lang="vimo.datas.options.legal.policies.${name}.%LANG%" vimo-lang-fallback="system.legal.returnanddelivery.defaultText.${name}"></div>`,
  })

join(vimo.modules.system, { termsOfUseLoad, refundPolicy })
