// Stands in for the host application of an ordering kiosk.
;(() => {
  cfg.app.type = 'kiosk'
  cfg.app.kiosk_ui = 'front'
  cfg.uuid = 'demo-kiosk-1'
  // The client finds its kiosk settings here, with switches written partly as booleans and partly
  // as the string '1'.
  cfg.kiosk = {
    mode: 'default',
    modes: { Carryout: { enabled: '1' }, Inhouse: { enabled: '1' } },
    login: {
      beforeAll: false,
      mandatory: false,
      anonymous: { enabled: true, askInfos: { enabled: '1', firstname: { enabled: '1' } } },
      signup: { disabled: '1' },
    },
    inactivityTimer: 2,
    modules: {
      checkout: { clearSessionOnCompleted: true, printTicket: { enabled: true } },
      seatings: { enabled: '1', method: 'input', invoiceText: 'Table', messageClient: '' },
    },
    system: { battery: { indicator: { show: true, animate: true } } },
  }

  /** What the client asked of the host, newest last. */
  const calls = []
  // Makes a host function that only keeps a record: `call('print')('a')` appends ['print', 'a'] to
  // `calls`. It returns undefined, so a caller gets no answer from the host.
  const call =
    (name) =>
    (...values) => {
      calls.push([name, ...values])
      console.info(`kiosk: ${name}`, ...values)
    }
  window._kiosk = {
    kioskType: 'counter',
    kioskID: 'demo-kiosk-1',
    msgApi: { routeEvent: call('message') },
    keyboard: {
      bind(place) {
        // A hidden input takes no typing, so it is left out. The fields that remain are recorded
        // by name, or by id where the name is empty.
        const fields = [...place.find('form').find('input, textarea')].filter(({ type }) => type !== 'hidden')
        call('keyboard')(fields.map(({ id, name }) => name || id))
      },
    },
    storage: { set: call('keep') },
    payment: {
      cfg: { enabled: false },
      messages: { prepareCard: call('prepare the card terminal'), followInstructions: call('follow the terminal') },
    },
    balance: { cfg: { enabled: false } },
    printer: { print: call('print') },
  }
  window.system = { setSystemVolume: call('volume') }
  window.vimo = { apps: { kiosk: { status: { send: call('status report') } } } }
  // devices.js adds its own functions to this object, so it has to exist before that script runs.
  window.standIn = { calls }
})()
