import { readFileSync } from 'node:fs'
import { join } from 'node:path'

/**
 * The settings in which the client runs: a web site; the same before it opened, which asks the server for its menu
 * instead of taking it from the content network; the phone app; an ordering kiosk.
 */
export type Setting = 'web' | 'staging' | 'phone' | 'kiosk'
export const settings: Setting[] = ['web', 'staging', 'phone', 'kiosk']

/** Stand-ins for the shells around the client. */
export const standIn = (name: string): string => readFileSync(join(import.meta.dirname, 'standins', name), 'utf8')

/** Which URL parameters a hosting web page hands on, and how they get into the page without ending its script. */
const parameters = ['branch', 'lang', 'category', 'product', 'mode', 'duetime']
function urlParams(query: URLSearchParams): string {
  const given = Object.fromEntries([...query].filter(([key]) => parameters.includes(key)))
  return Object.keys(given).length
    ? `
    window.vimo = { vars: { urlParams: ${JSON.stringify(given).replaceAll('<', '\\u003c')} } }`
    : ''
}

/** What the hosting page or the shell of a setting adds to the client's page, after the configuration scripts. */
export function hostScripts(setting: Setting, query: URLSearchParams = new URLSearchParams()): string {
  const common = `
    cfg.serverurl = cfg.cdn.system = location.origin
    cfg.cdn.userContent = location.origin + '/content'
    cfg.cdn.customerData = location.origin + '/catalogue'
    cfg.cdn.medias = location.origin + '/medias'
    cfg.site.name = 'Tisonnelle'
    cfg.supportPhone = '1 514 555-0100'
    cfg.settings.mapsScript = '/maps.js'
    cfg.settings.stripeScript = '/cardWindow.js'
    cfg.settings.paypalScript = '/wallet.js'
    cfg.keys = { ...cfg.keys, stripe: { dev: 'pk_test_demo', live: 'pk_live_demo' } }
    cfg.settings.socialLogin = { script: '/social.js', applications: { facebook: 'demo' } }
    cfg.settings.parentOrigins = [location.origin]
    cfg.settings.errorTracker = { script: '/tracker.js', token: '0'.repeat(32), hosts: [location.hostname] }`
  const web = `
    cfg.mobile = false
    cfg.version = cfg.about.version.versionName${urlParams(query)}`
  const own: Record<Setting, () => string> = {
    web: () => web,
    staging: () => `${web}
    cfg.env = 'dev'`,
    phone: () => `\n${standIn('phone.js')}${standIn('devices.js')}`,
    kiosk: () => `\n${standIn('kiosk.js')}${standIn('devices.js')}`,
  }
  return `<script>${common}${own[setting]()}
    </script>`
}
