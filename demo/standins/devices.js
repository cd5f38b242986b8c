// Stands in for the devices of a phone or a kiosk: what their plug-ins tell is told here by `standIn`.
;(() => {
  const hears = { tag: [], push: [], token: [] }
  const tell = (kind, what) => {
    for (const hear of hears[kind]) hear(what)
  }

  const battery = Object.assign(new EventTarget(), {
    charging: true,
    level: 0.8,
    chargingTime: 3600,
    dischargingTime: Number.POSITIVE_INFINITY,
  })
  navigator.getBattery = async () => battery

  let nfcOn = false
  let taps = 0
  if (window.phoneShell)
    Object.assign(window.phoneShell, {
      nfc: {
        isEnabled: (found) => found(nfcOn),
        showSettings() {
          console.info('The phone opens its NFC settings, and somebody turns NFC on.')
          setTimeout(() => (nfcOn = true), 1000)
        },
        unshare: (done) => done(),
        onNdefTag: (found) => hears.tag.push(found),
        onTag: () => {},
        toHex: (id) => id.map((byte) => byte.toString(16).padStart(2, '0')).join(''),
      },
      scanner: {
        scan(found, _failed, { formats, prompt }) {
          const text = window.standIn.code ?? window.prompt(prompt) ?? ''
          found({ text, format: text && (formats ?? 'EAN_13'), cancelled: !text })
        },
      },
      push: {
        getToken: (found) => setTimeout(found, 100, 'demo-token'),
        onTokenRefresh: (found) => hears.token.push(found),
        subscribe: (topic) => console.info(`phone: subscribed to ${topic}`),
        onMessage: (found) => hears.push.push(found),
      },
      statusBar: { hide() {} },
    })

  Object.assign(window.standIn, {
    /** The text that the scanner reads next, in place of asking for one. */
    code: undefined,
    /** Holds an NFC tag to the phone. */
    tag: (...id) => tell('tag', { id: id.length ? id : [4, 162, 19, 226] }),
    /** Taps a push message; a tap counts for some seconds after the app has opened or come back. */
    push(action = 'modules.cart.main.show', datas = undefined) {
      document.dispatchEvent(new Event('resume'))
      tell('push', { wasTapped: true, id: `tap-${++taps}`, onClick: JSON.stringify({ action, datas }) })
    },
    /** Sets the charge, from 0 to 1, and whether the device is plugged in. */
    battery(level, charging = false) {
      Object.assign(battery, { level, charging })
      battery.dispatchEvent(new Event('chargingchange'))
      battery.dispatchEvent(new Event('levelchange'))
    },
  })
})()
