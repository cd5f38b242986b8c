// Stands in for the error-tracking service: catches the page's errors and records those that the client accepts.
;(() => {
  const metadata = {}
  const recorded = []

  function track(error, place = {}) {
    const payload = {
      message: error?.message ?? String(error),
      stack: error?.stack,
      timestamp: new Date().toISOString(),
      url: location.href,
      file: place.filename,
      line: place.lineno,
      network: [],
    }
    if (window._trackJs.onError(payload, error)) recorded.push({ ...payload, metadata: { ...metadata } })
  }

  addEventListener('error', (event) => event.error && track(event.error, event))
  addEventListener('unhandledrejection', ({ reason }) => track(reason))
  window.trackJs = {
    track,
    recorded,
    addMetadata: (key, value) => (metadata[key] = value),
    removeMetadata: (key) => delete metadata[key],
  }
})()
