import { cleanMarkup, loadCleaner } from '../../core/clean'
import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { textOf } from '../../core/markup'
import { screen } from '../../core/page/screen'
import { vimo } from '../../core/vimo'

/** By language. */
const terms: Record<string, string> = {}

/** Gets the terms of use in the current language, once. */
export async function loadTerms(): Promise<void> {
  const { language } = vimo.cfg
  const [text] = await Promise.all([terms[language] ?? fetchTerms(), loadCleaner()])
  terms[language] = text
}

/** The language is part of an address: only those offered count. */
async function fetchTerms(): Promise<string> {
  const { language, mobile, site, supportedLanguages } = vimo.cfg
  const spoken = supportedLanguages.system.includes(language) ? language : supportedLanguages.system[0]
  const base = mobile ? `${vimo.serverurl}/${site.id}` : ''
  const response = await fetch(`${base}/assets/pages/public/privacy-policy/${spoken}.html`)
  if (!response.ok) throw new Error(`Terms page: ${response.status}`)
  return response.text()
}

export function termsText(): string {
  const text = terms[vimo.cfg.language]?.replace('{{year}}', String(vimo.Date.get().getFullYear()))
  return cleanMarkup(text ?? '')
}

/** The terms of use, at an anchor if one is named. */
const termsOfUseLoad = screen({
  load: (_parts?: string[]) => loadTerms(),
  markup: () => `<div class="well privacy-policy-${vimo.cfg.language}">${termsText()}</div>`,
  bind: (_page, [, anchor] = []) => scrollToAnchor(anchor),
})

function scrollToAnchor(anchor?: string): void {
  if (!anchor) return
  const name = CSS.escape(anchor)
  vimo.scrollTo($(`#Pane-Content #${name}, #Pane-Content [name="${name}"]`).first(), 300)
}

/** The merchant's refund and delivery policies, or the system's own. */
export const policies = (): string => policy('refund') + policy('delivery')

const refundPolicy = screen({ title: () => textOf('system.legal.refund.title'), markup: policies })

const policy = (name: 'refund' | 'delivery'): string =>
  vimo.layout.panel({
    cls: 'default',
    title: textOf(`system.legal.${name}.title`),
    body: `<div vimo-lang="vimo.datas.options.legal.policies.${name}.%LANG%" vimo-lang-fallback="system.legal.returnanddelivery.defaultText.${name}"></div>`,
  })

join(vimo.modules.system, { termsOfUseLoad, refundPolicy })
