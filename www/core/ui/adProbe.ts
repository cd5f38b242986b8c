import { vimo } from '../vimo'

/** An element that ad blockers hide tells whether one is at work: reports of faults say so. */
const probe = document.createElement('div')
probe.id = 'detectAdsBlocker'
probe.className = 'ads ad adsbox doubleclick ad-placement carbon-ads'
probe.style.cssText = 'position: absolute; left: -999px; top: -999px; width: 1px; height: 1px'
document.body.append(probe)
setTimeout(() => {
  vimo.vars.adBlockEnabled = probe.offsetHeight === 0
  probe.remove()
}, 500)
