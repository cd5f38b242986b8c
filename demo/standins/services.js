// Stands in for the scripts of the analytics services: passes on what each of them is told.
;(() => {
  const { pathname, searchParams } = new URL(document.currentScript.src)
  const tell = (service, words) => navigator.sendBeacon(`/services/${service}`, JSON.stringify(words))
  /** What has waited for the script comes first. */
  const take = (service, waiting) => {
    for (const words of waiting) tell(service, Array.from(words))
    return (...words) => tell(service, words)
  }
  const services = {
    'piwik.js'() {
      const tracker = (site) => new Proxy({}, { get: (_, call) => take(`piwik`, []).bind(null, `site ${site}`, call) })
      window.Piwik = { getTracker: (_address, site) => tracker(site) }
      window.piwikAsyncInit()
    },
    'google.js'() {
      const name = window.GoogleAnalyticsObject
      window[name] = take('google', window[name].q)
    },
    'tagManager.js'() {
      const layer = window[searchParams.get('l')]
      const hear = (entry) => tell('tagManager', /Arguments/.test(entry) ? Array.from(entry) : entry)
      layer.forEach(hear)
      layer.push = (entry) => {
        hear(entry)
        return Array.prototype.push.call(layer, entry)
      }
    },
    'pixel.js'() {
      window.fbq.callMethod = take('pixel', window.fbq.queue)
    },
  }
  services[pathname.split('/').at(-1)]()
})()
