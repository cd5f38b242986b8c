/** The settings in which the client runs: a web site, the phone app, an ordering kiosk. */
export type Setting = 'web' | 'phone' | 'kiosk'
export const settings: Setting[] = ['web', 'phone', 'kiosk']

/** What the hosting page or the shell of a setting adds to the client's page, after the configuration scripts. */
export function hostScripts(setting: Setting): string {
  const common = `
    cfg.serverurl = cfg.cdn.system = location.origin
    cfg.cdn.userContent = location.origin + '/content'
    cfg.cdn.customerData = location.origin + '/catalogue'
    cfg.cdn.medias = location.origin + '/medias'`
  const own: Record<Setting, string> = {
    web: `
    cfg.mobile = false
    cfg.version = cfg.about.version.versionName`,
    phone: '',
    kiosk: `
    cfg.app.type = 'kiosk'
    cfg.uuid = 'demo-kiosk-1'
    cfg.kiosk = { mode: 'default', modes: { Carryout: { enabled: '1' }, Inhouse: { enabled: '1' } }, inactivityTimer: 2 }
    window._kiosk = {}`,
  }
  return `<script>${common}${own[setting]}
    </script>`
}
