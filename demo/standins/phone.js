// Stands in for the shell of the phone app, so that the client runs in a browser as it does on a phone.
// `standIn` in the console, or the workbench at /host, does what a phone does by itself.
;(() => {
  const fire = (name) => document.dispatchEvent(new Event(name, { cancelable: true }))

  window.phoneShell = {
    device: { platform: 'Android', manufacturer: 'Demo', version: '14', uuid: 'demo-phone-1', serial: 'DP-0001' },
    preferredLanguage: (found) => found(navigator.language),
    exitApp: () => console.info('The shell closes the app.'),
    connection: { type: 'wifi' },
    wifi: {
      isEnabled: (found) => found(window.phoneShell.connection.type === 'wifi'),
      getCurrentSSID: (found) => found('"Tisonnelle"'),
      startScan: (started) => started('OK'),
      getScanResults: (found) => found([{ SSID: 'Tisonnelle' }, { SSID: 'Voisins' }]),
    },
  }
  // On the Plateau, a few streets from the first branch, until somebody moves the phone.
  let place = { latitude: 45.5289, longitude: -73.5802, accuracy: 12 }
  const watches = new Map()
  const locate = (found, failed) =>
    place ? found({ coords: place, timestamp: Date.now() }) : failed?.({ code: 2, message: 'No position' })
  Object.defineProperty(navigator, 'geolocation', {
    value: {
      getCurrentPosition: (...heard) => setTimeout(locate, 100, ...heard),
      watchPosition(...heard) {
        const watch = watches.size + 1
        watches.set(watch, heard)
        setTimeout(locate, 100, ...heard)
        return watch
      },
      clearWatch: (watch) => watches.delete(watch),
    },
  })

  window.standIn = {
    /** Carries the phone to another place; without coordinates it finds no position. */
    move(latitude, longitude) {
      place = latitude && { latitude, longitude, accuracy: 12 }
      for (const heard of watches.values()) locate(...heard)
    },
    /** Lays the code of a table under the camera. */
    table(number) {
      this.code = `${location.origin}/table/${number}/1`
    },
    pause: () => fire('pause'),
    resume: () => fire('resume'),
    back: () => fire('backbutton'),
    /** "wifi", "4g" or "none". */
    network(type) {
      const before = window.phoneShell.connection.type
      window.phoneShell.connection.type = type
      if (type === 'none') fire('offline')
      else if (before === 'none') fire('online')
    },
  }

  // A real shell needs a moment before its plug-ins answer.
  addEventListener('load', () => setTimeout(fire, 50, 'shellready'))
})()
