// Stands in the head of the page: while the system script is on its way, the browser fetches what that will ask for first.
import { firstSets, host, ownStyles, startsWithMenu } from './ahead'
import type { Config } from './config'
import { addLink, fetchFile, fetchOnce } from './fetched'
import { choose } from './functions/language/preferred'
import { guestSession } from './guestSession'
import type { DatasOf } from './protocol'
import { events, messageNamed, type SentMessage } from './socket/protocol'

declare const cfg: Config
/**
 * What the build knows: the system script, the scripts of the first screens, their texts by language, the styles of all but
 * the menu, and the data sets.
 */
declare const files: {
  system: string
  screens: Record<'menu' | 'start', string[]>
  /** The scripts by which dishes are ordered, fetched behind the dishes. */
  actions: string[]
  styles: string
  texts: Record<string, string>
  datasets: string[]
}

const { actions, system, screens, styles, texts, datasets } = files
const { app, cdn, env, mobile, site } = cfg
const isPackaged = mobile && app.type !== 'kiosk'
const [page, category = ''] = location.hash.slice('#!/'.length).split('/')

/** What the last visit has left in the store. */
function stored(name: string): Record<string, string> {
  try {
    // Nothing stored is no error: the first one of a script costs a slow phone some 70 ms.
    return JSON.parse(storedText(name) ?? 'null') ?? {}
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

/** The first screen that shows; any other page, such as that of the promotions, has no files of its own here. */
function firstScreen(): keyof typeof screens | undefined {
  if (page === 'category') return category === 'promos' ? undefined : 'menu'
  if (page && page !== 'home') return undefined
  return startsWithMenu(stored('cart')) ? 'menu' : 'start'
}

/** The system script finds the texts when it runs: those of the first screen, or all. */
function writeTexts(isFirst: boolean): void {
  const { system = [], user } = cfg.supportedLanguages ?? {}
  const own = storedText('language')
  const language = choose(own ? [own] : (user ?? navigator.languages), system) ?? system[0]!
  const file = (isFirst && !mobile && texts[language]) || 'system/locales.js'
  document.write(`<script defer src="./${file}"></script>`)
}

/** Fetches a plain script or a style sheet, which others ask for later; a failure is theirs to see. */
const fetchAhead = (address: string, as: 'script' | 'style'): Promise<unknown> =>
  addLink(address, { rel: 'preload', as }).catch(() => {})

/**
 * Has the browser fetch and prepare a script without which the page is nothing: one that fails has the page load anew. What
 * isn't urgent leaves the line to the others.
 */
const prepare = (file: string, fetchPriority: 'auto' | 'low' = 'auto'): Promise<unknown> =>
  // Modules are fetched with CORS: without it, they would be fetched a second time.
  fetchOnce(addressOf(file), (address) =>
    addLink(address, { rel: 'modulepreload', crossOrigin: 'anonymous', fetchPriority }),
  ).catch(() => {})
const addressOf = (file: string): string => new URL(file, document.baseURI).href

/** Files that are read before anybody asks for them, by their addresses. */
const filesAhead: Record<string, Promise<unknown>> = {}
host.filesAhead = filesAhead

function readAhead(address: string): void {
  filesAhead[address] = fetch(address)
    .then((answer) => (answer.ok ? answer.json() : undefined))
    .catch(() => {})
}

/** Opens the session in the words in which the system script would do it, by way of the link, which is open by then. */
function startSession(): void {
  delete host.startSession
  const { branch, guest, mode } = stored('cart')
  // A guest's session ends with the page that he has left, or isn't the one in the store.
  if (guest || app.type === 'kiosk' || guestSession(site.id)) return
  const start: DatasOf<'sessions/init'> = { sessionid: storedText('sessionid'), siteID: site.id, platform: 'web' }
  if (branch && mode) Object.assign(start, { lastOnline: null, branch, mode, hash: location.hash.replace(/^#!\//, '') })
  const stamps = { sessionid: start.sessionid || undefined, siteID: site.id, version: cfg.version, mobile }
  const message: SentMessage = { ...messageNamed('sessions/init', { datas: start }), ...stamps }
  host.sendAhead?.(events.request, message)
}

const screen = firstScreen()
writeTexts(!!screen)
if (!isPackaged) {
  const isLive = env !== 'dev'
  const templates = fetchAhead(`${cdn.userContent}/${site.id}/assets/template-custom.min.js`, 'script')
  void fetchAhead(ownStyles(cfg), 'style')
  // A newcomer's link mostly names the branch that has the menu.
  const { menu: known } = stored('branchs')
  const menu = known ?? new URLSearchParams(location.search).get('branch')
  if (isLive && menu && screen === 'menu') {
    const catalogue = `${cdn.customerData}/${site.id}`
    readAhead(`${catalogue}/categories/${encodeURIComponent(menu)}.json`)
    // His link may as well lead to a group, which has no products of its own.
    if (known && category.includes('-')) readAhead(`${catalogue}/products/${category}/0.json`)
  }
  const assets = cdn.system && isLive ? cdn.system : `${cdn.userContent}/assets`
  const isLate = (set: string): boolean => !!screen && !firstSets[screen].includes(set)
  host.lateSets = datasets.filter(isLate)
  for (const set of datasets) if (!isLate(set)) readAhead(`${assets}/datasets/${set}`)
  const client = prepare(system)
  const scripts = screen ? screens[screen].map((file) => prepare(file, 'low')) : []
  if (screen !== 'menu') void fetchAhead(styles, 'style')
  void Promise.all([templates, ...Object.values(filesAhead)]).then(async () => {
    // The first use of the browser's calendars takes a slow phone long. Now it has nothing else to do.
    new Intl.DateTimeFormat('en-US', { timeZone: 'America/New_York' })
    if (screen !== 'menu') return
    // The first dishes need neither these styles nor the scripts by which dishes are ordered.
    await Promise.all([client, ...scripts])
    void fetchAhead(styles, 'style')
    for (const file of actions) fetchFile(addressOf(file)).catch(() => {})
  })
  // No sooner: the server then sends the list of branches, which would slow the system script down.
  host.startSession = startSession
  void client.then(() => host.startSession?.())
}
