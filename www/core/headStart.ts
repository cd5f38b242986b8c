// Stands in the head of the page: while the system script is on its way, the browser fetches what that will ask for first.
import type { Config } from './config'

declare const cfg: Config
/** What the build knows: the files of the menu and of the start screen, and the data sets. */
declare const files: Record<'menu' | 'start' | 'datasets', string[]>

const { app, cdn, env, mobile, site } = cfg

/** What the last visit has left in the store. */
function stored(name: string): Record<string, string> {
  try {
    return JSON.parse(localStorage.getItem(`vimo-${site.id}/vimo.${site.id}.${name}`) ?? '') ?? {}
  } catch {
    return {}
  }
}

/** A script, a part of the client unless told otherwise, or a file that is read. */
function fetchAhead(address: string, as?: 'script' | 'fetch'): void {
  const link = document.createElement('link')
  Object.assign(link, as ? { rel: 'preload', as } : { rel: 'modulepreload' })
  // What was fetched in another way than it is asked for comes twice.
  if (as !== 'script') link.crossOrigin = 'anonymous'
  link.href = address
  document.head.append(link)
}

function begin(): void {
  const { branch, mode } = stored('cart')
  const [page, category = ''] = location.hash.slice('#!/'.length).split('/')
  const isHome = !page || page === 'home'
  const isMenu = page === 'category' || (isHome && branch && mode)
  const isLive = env !== 'dev'
  const content = `${cdn.userContent}/${site.id}`
  const catalogue = `${cdn.customerData}/${site.id}`
  const { menu } = stored('branchs')

  fetchAhead(`${content}/assets/template-custom.min.js`, 'script')
  if (isLive && isMenu && menu) {
    fetchAhead(`${catalogue}/categories/${menu}.json`, 'fetch')
    if (category.includes('-')) fetchAhead(`${catalogue}/products/${category}/0.json`, 'fetch')
  }
  const assets = cdn.system && isLive ? cdn.system : `${cdn.userContent}/assets`
  for (const set of files.datasets) fetchAhead(`${assets}/datasets/${set}`, 'fetch')

  // The system script needs the line more than the screen, which begins once the texts are there.
  const fetchScreen = ({ target }: Event): void => {
    if (!(target as HTMLScriptElement).src?.endsWith('/locales.js')) return
    document.removeEventListener('load', fetchScreen, true)
    for (const file of isMenu ? files.menu : isHome ? files.start : []) fetchAhead(file)
  }
  document.addEventListener('load', fetchScreen, true)
}

// The phone app has its files with it.
if (!mobile || app.type === 'kiosk') begin()
