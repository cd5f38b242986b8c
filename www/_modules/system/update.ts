import { $ } from '../../core/dom'
import { vimo } from '../../core/vimo'
import { updateAddress, updateOffer, versionCode } from './fcts'

/** Offers the phone app's newer version; false when there is none. One that isn't mandatory can be put off. */
export function offerUpdate(): boolean {
  const offer = findUpdate()
  if (!offer) return false
  const banner = $('#newVersionAvailable').show()
  const isMandatory = offer.kind === 'mandatory'
  banner.find('.mandatoryUpdate').toggle(isMandatory)
  banner.find('.optionnalUpdate').toggle(!isMandatory)
  banner
    .find('.upgradeBtn')
    .toggle(Boolean(offer.url))
    .off('click.update')
    .on('click.update', () => void window.open(offer.url, '_system'))
  banner
    .find('.dismissBtn')
    .toggle(!isMandatory)
    .off('click.update')
    .on('click.update', () => {
      vimo._loadAssets(() => {
        vimo.vars.pendingUpdate = false
      })
      banner.hide()
    })
  return true
}

function findUpdate(): { kind: 'mandatory' | 'optional'; url: string } | undefined {
  const { about, patch, version } = vimo.cfg
  const published = vimo.datas.options.mobileApps?.platforms?.[platform()]
  const code = (text?: string): number | undefined => versionCode(text, patch)
  const installed = Number(about.version.versionCode) || code(version)
  const latest = code(published?.status?.version)
  const { mandatory: named = [] } = published?.status ?? {}
  const mandatory = typeof named === 'string' ? [named] : Object.values(named)
  vimo.log(
    `Installed: ${version} (${installed}), published: ${published?.status?.version} (${latest}), mandatory: ${mandatory}`,
  )
  const kind = updateOffer(installed, latest, mandatory.map(code))
  return kind && { kind, url: updateAddress(published?.url) }
}

/** The shell knows the system; without its word the browser's own has to do. */
function platform(): string {
  const { device } = vimo.vars
  const name = (device ? device.platform : '') || navigator.userAgent
  return /iphone|ipad|ipod|ios/i.test(name) ? 'ios' : /android|linux/i.test(name) ? 'android' : name.toLowerCase()
}
