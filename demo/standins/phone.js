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
  window.standIn = {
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
