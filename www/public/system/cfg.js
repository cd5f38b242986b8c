// The system configuration: the same for every merchant. Addresses and keys are the deployment's own.
// biome-ignore lint/correctness/noUnusedVariables: read by the scripts that follow
var cfg = {
  logLevel: 3,
  mobile: true,
  serverurl: '',
  issandbox: true,
  urlsandbox: '',
  env: 'dev',
  app: {},
  about: { version: { versionName: '3.9.1.23', versionCode: '30901023' } },
  cdn: { system: '', userContent: '', customerData: '', medias: '' },
  modules: { distanceMatrix: { mode: 'server' } },
  keys: { google: '' },
  supportedLanguages: { system: ['en_CA', 'fr_CA'], user: null },
  user: { geoip: null },
  supportPhone: '',
  settings: {
    productionHost: '',
    defaultServer: '',
    mapsScript: '',
    makerName: 'Halvorix',
    makerSite: '',
    productSite: '',
    consoleBanner: { site: '', signature: '' },
    parentOrigins: [],
    errorTracker: { script: '', token: '', hosts: [] },
  },
}
