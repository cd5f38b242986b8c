// Stands in the head of the page: while the system script is on its way, the browser fetches what that will ask for first.
import type { Config } from './config'
import { choose } from './functions/language/preferred'

declare const cfg: Config
/** What the build knows: the scripts of the first screens, their texts by language, and the data sets. */
declare const files: {
  screens: Record<'menu' | 'start', string[]>
  texts: Record<string, string>
  datasets: string[]
}

const { screens, texts, datasets } = files
const { app, cdn, env, mobile, site } = cfg
const isPackaged = mobile && app.type !== 'kiosk'
const [page, category = ''] = location.hash.slice('#!/'.length).split('/')

/** What the last visit has left in the store. */
function stored(name: string): Record<string, string> {
  try {
    return JSON.parse(storedText(name) ?? '') ?? {}
  } catch {
    return {}
  }
}
function storedText(name: string): string | null {
  try {
    return localStorage.getItem(`vimo-${site.id}/vimo.${site.id}.${name}`)
  } catch {
    return null
  }
}

/** The first screen that shows; any other page is none of those that have files of their own here. */
function firstScreen(): keyof typeof screens | undefined {
  if (page === 'category') return 'menu'
  if (page && page !== 'home') return undefined
  const { branch, mode } = stored('cart')
  return branch && mode ? 'menu' : 'start'
}

/** The system script finds the texts when it runs: those of the first screen, or all. */
function writeTexts(isFirst: boolean): void {
  const { system = [], user } = cfg.supportedLanguages ?? {}
  const own = storedText('language')
  const language = choose(own ? [own] : (user ?? navigator.languages), system) ?? system[0]!
  const file = (isFirst && !mobile && texts[language]) || 'system/locales.js'
  document.write(`<script defer src="./${file}"></script>`)
}

/** Fetches a script, a part of the client unless told otherwise, or a file that is read. */
function fetchAhead(address: string, as?: 'script' | 'fetch'): Promise<unknown> {
  const link = document.createElement('link')
  Object.assign(link, as ? { rel: 'preload', as } : { rel: 'modulepreload' })
  // What was fetched in another way than it is asked for comes twice.
  if (as !== 'script') link.crossOrigin = 'anonymous'
  link.href = address
  document.head.append(link)
  return new Promise((resolve) => {
    link.onload = link.onerror = resolve
  })
}

const screen = firstScreen()
writeTexts(!!screen)
if (!isPackaged) {
  const isLive = env !== 'dev'
  const data = [fetchAhead(`${cdn.userContent}/${site.id}/assets/template-custom.min.js`, 'script')]
  const { menu } = stored('branchs')
  if (isLive && menu && screen === 'menu') {
    const catalogue = `${cdn.customerData}/${site.id}`
    data.push(fetchAhead(`${catalogue}/categories/${menu}.json`, 'fetch'))
    if (category.includes('-')) data.push(fetchAhead(`${catalogue}/products/${category}/0.json`, 'fetch'))
  }
  const assets = cdn.system && isLive ? cdn.system : `${cdn.userContent}/assets`
  for (const set of datasets) data.push(fetchAhead(`${assets}/datasets/${set}`, 'fetch'))
  void Promise.all(data).then(() => {
    // The first use of the browser's calendars takes a slow phone long. Now it has nothing else to do.
    new Intl.DateTimeFormat('en-US', { timeZone: 'America/New_York' })
    // The system script needs the line more than the screen: by now most of it is here.
    if (screen) for (const file of screens[screen]) void fetchAhead(file)
  })
}
