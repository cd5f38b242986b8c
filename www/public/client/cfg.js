// The client configuration: the merchant that this build serves.
cfg.site = {
  id: 'demo',
  statsid: '',
  name: 'Demo',
  type: 'chain',
  mode: 'restaurant',
  theme: 'default-default',
}
cfg.app.appName = 'demo'
cfg.supportedLanguages.client = ['fr_CA', 'en_CA']
cfg.issandbox = false
cfg.env = 'prod'
cfg.about.version = { versionName: '3.9.1.23', versionCode: '30901023' }
