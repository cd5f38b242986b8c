import { startsWithMenu } from '../../core/ahead'
import { $ } from '../../core/dom'
import { afterContent, afterPictures } from '../../core/firstScreen'
import { fetchLate } from '../../core/late'
import { merge } from '../../core/merge'
import { usePart } from '../../core/parts'
import type { SiteOptions } from '../../core/records'
import { isOn } from '../../core/rules/flags'
import { loadScript } from '../../core/scripts'
import { currentRoute, enabledModes, hasOptions, isFilled, isPhoneApp, storeKey } from '../../core/state'
import { render, template } from '../../core/templates'
import { toggle } from '../../core/ui/visible'
import { _modes, vimo } from '../../core/vimo'
import { nextTask } from '../../core/wait'
import { builtIn } from '../../themes/default'
import { catchingUp } from './outage'
import { followChoice, followMenu } from './screens'

const report = (status: string, datas?: unknown): void =>
  vimo.system.phantom.call({ action: 'status', step: 'system.setOptions', status, ...(datas ? { datas } : {}) })

const builtInTheme = builtIn.name

/** Addresses of the scripts that adapt the templates to the merchant. */
export const systemCfg = {
  getThemeUrl(options: SiteOptions): string | false {
    const theme = options.design?.theme
    if (!theme || theme === builtInTheme || !/^[a-z\d-]+$/i.test(theme)) return false
    const { cdn, env } = vimo.cfg
    const isPackaged = isPhoneApp() || env === 'dev' || !cdn.system
    return `${isPackaged ? '.' : cdn.system}/themes/theme-${theme}.min.js`
  },

  getTemplateUrl: (): string => (isPhoneApp() ? './client/res/template-custom.min.js' : contentTemplates()),
}

/** The merchant's templates on the content network: newer than those that a phone app has in its package. */
const contentTemplates = (): string => `${vimo.cfg.cdn.userContent}/${vimo.cfg.site.id}/assets/template-custom.min.js`

/** The start doesn't wait longer than this for a script that the client can do without. */
const patience = 10_000

/** The options whose theme or templates are on their way. */
let arriving: SiteOptions | undefined
/** How often the script of each theme was asked for: after two tries the built-in theme takes its place. */
const themeTries = new Map<string, number>()

/**
 * Applies the site options once. The theme and the merchant's templates come first, because a template is compiled at
 * its first use.
 */
export function setOptions(options: SiteOptions): void {
  report('INIT')
  vimo.modules.products.idxDB?.init()
  try {
    if (hasOptions()) {
      report('BREAK')
      report('BREAK_DATAS', vimo.datas.options)
      return
    }
    if (!isFilled(options) || arriving) return
    fetchStartPage(options)
    const loading = loadTheme(options) ?? loadTemplates()
    if (!loading) return apply(options)
    arriving = options
    void loading.then(() => {
      const latest = arriving!
      arriving = undefined
      setOptions(latest)
    })
  } catch (error) {
    vimo.log('E', error)
    report('ERROR')
    report('ERROR_DATAS', error)
  }
}

/**
 * Follows options that come once more, as they do with every connection: what they say of orders counts from now on. The
 * look of the page stays as it was drawn, and the customer's balance as it was heard last.
 */
export function followOptions(options: SiteOptions): void {
  const { datas } = vimo
  if (!isFilled(options)) return
  // Those that came first may have been in the page, which the browser can have kept for days. Their theme is loading.
  if (arriving) arriving = { ...options, design: arriving.design }
  if (!hasOptions()) return setOptions(options)
  const { design, downtimes, prepay } = datas.options
  // The downtimes are told by themselves, just after.
  datas.options = { downtimes, ...options, design }
  if (options.prepay) datas.options.prepay = { ...options.prepay, userBalance: prepay?.userBalance }
  takeOptions(datas.options)
}

/** Brings the lists and tiles by which a customer chooses how to order in line. What he has typed beside them stays. */
function offerModes(): void {
  for (const mode of _modes) {
    const isOffered = vimo.vars.modes.includes(mode)
    const others = `select[name$=".mode"] [value="${mode}"]:not(:checked), .modeTiles [value="${mode}"][aria-pressed="false"]`
    $(others).prop('disabled', !isOffered)
    toggle($(`.modeSelectPage [data-mode="${mode}"]`), isOffered)
  }
}

/** What stands beside all pages as the options say: pages of favourites and of featured products, and prepaid money. */
const besidePages = ({ menu, prepay }: SiteOptions): string =>
  [menu?.favoriteProducts, menu?.featuredProductsPage, prepay].map((offer) => offer?.enabled).join()
let drawnBeside: string | undefined

/** Brings what follows from the options in line with them. */
function takeOptions(options: SiteOptions): void {
  const { loyalty } = options
  const { cfg, datas, modules, vars } = vimo
  const former = drawnBeside
  drawnBeside = besidePages(options)
  if (former !== undefined && former !== drawnBeside) usePart(catchingUp, ({ drawBeside }) => drawBeside())
  vars.modes = enabledModes()
  offerModes()
  const { mode } = datas.cart
  // Nobody orders any more in a way that the merchant has turned off. A table or a catering is agreed already.
  const isOff = (mode === 'Delivery' || mode === 'Carryout') && !vars.modes.includes(mode)
  if (isOff && cfg.site.mode !== 'retail') {
    modules.cart.mode.set(null)
    followChoice()
  }
  modules.loyalty._datas = {
    cards: {
      custom: isOn(loyalty?.cards?.custom?.enabled),
      quellory: isOn(loyalty?.cards?.quellory?.enabled),
    },
    must: isOn(loyalty?.mandatory),
  }
  modules.cart.reprice()
  followMenu()
}

/**
 * Writes one option that the server has changed. Before there are any, the record that is still to come carries the
 * new value.
 */
export function updateOption(path: string, value: unknown): void {
  const options = arriving ?? vimo.datas.options
  if (!isFilled(options)) return
  vimo.functions.pathToObject(options, path, value)
  if (arriving) return
  takeOptions(options)
  vimo.layout.setLogo('#site-wrapper')
}

function loadTheme(options: SiteOptions): Promise<unknown> | undefined {
  const chosen = options.design?.theme
  const theme = chosen || vimo.cfg.site.theme
  const tries = themeTries.get(theme) ?? 0
  if (theme === builtInTheme || template._themes[theme] || tries === 2) return undefined
  // A theme that only the configuration names is on its way since the start.
  const address = chosen ? systemCfg.getThemeUrl(options) : `./themes/theme-${theme}.min.js`
  if (!address) return undefined
  report('LOADING_THEME')
  themeTries.set(theme, tries + 1)
  return loadScript(address, patience / 2)
}

function loadTemplates(): Promise<unknown> | undefined {
  if (template._customLoaded) return undefined
  report('LOADING_TEMPLATE')
  return loadScript(systemCfg.getTemplateUrl(), patience)
    .then(() => !template._customLoaded && isPhoneApp() && loadScript(contentTemplates(), patience))
    .then(() => {
      template._customLoaded = true
    })
}

/** Sites that take no guests begin with the search for a branch: it comes beside the merchant's templates. */
function fetchStartPage({ menu }: SiteOptions): void {
  const isAtStart = ['', 'home'].includes(currentRoute()) && !startsWithMenu(vimo.datas.cart)
  if (isAtStart && !isOn(menu?.guestCheckout?.enabled)) fetchLate(vimo.modules.home._start).catch(() => {})
}

const themeKey = (): string => storeKey('theme')

/**
 * Fetches the merchant's templates for who comes back before the options are there. With a theme of the site's own they
 * have to wait for it.
 */
export function fetchTemplates(): void {
  if (vimo.storage?.getItem(themeKey()) === builtInTheme) void loadTemplates()
}

/** Notes the theme for the next visit. One that is new to a page with the merchant's templates would undo them. */
function keepTheme({ design }: SiteOptions): void {
  const theme = design?.theme || vimo.cfg.site.theme
  const former = vimo.storage.getItem(themeKey())
  if (former === theme) return
  vimo.storage.setItem(themeKey(), theme)
  if (former === builtInTheme) location.reload()
}

/** What a theme says nothing of is as in the built-in one. */
function completeThemes(): void {
  const whole = builtIn.settings
  for (const theme of Object.values(template._themes)) {
    const given = theme.settings?.elements ?? {}
    const missing = Object.keys(whole.elements).filter((name) => !Object.hasOwn(given, name))
    if (missing.length) vimo.log('E', `The theme "${theme.name}" lacks settings of ${missing.join(', ')}`)
    theme.extras ??= {}
    theme.settings = merge(structuredClone(whole), theme.settings)
    // Without a column for it, the cart opens over the page in all windows.
    if (theme.extras.noSidebar) theme.settings.elements.floatCart = { always: true }
  }
}

function apply(options: SiteOptions): void {
  keepTheme(options)
  vimo.datas.options = options
  takeOptions(options)
  const { cfg, layout, modules } = vimo
  // A group in which nothing is set may come as an empty text.
  const design = (options.design ||= {})
  if (design.theme) cfg.site.theme = design.theme
  if (!template._themes[cfg.site.theme]) cfg.site.theme = builtInTheme
  completeThemes()
  design.products ||= {}
  design.products.layoutMode ||= 'auto'
  markDocument(options)
  if ($('#DynamicContent').text().trim()) layout.hideLoadingOverlay()
  else renderBasePage(options)
  // The session may have named the customer before there was a header to greet him in.
  if (isFilled(vimo.datas.user)) modules.signin.showInHeader()
  afterContent(() => layout.setLogo('#site-wrapper'))
  void nextTask().then(modules.system.loadCompleted)
  report('DONE')
  modules.system.checkForUpdate()
}

function markDocument({ design, menu }: SiteOptions): void {
  const { theme, type, mode } = vimo.cfg.site
  $('html, body').addClass(`theme_${theme}`)
  $('html').attr({ 'data-sitetype': type, 'data-sitemode': mode })
  $('body').attr({
    'data-productsLayoutMode': design!.products!.layoutMode!,
    'data-moonboys-mode': isOn(menu?.customize?.extras?.moonboys?.alwaysEnabled) ? 'always' : 'default',
    'data-sitetype': type,
  })
}

function renderBasePage({ design, prepay }: SiteOptions): void {
  const { cfg, datas, layout, modules } = vimo
  const prepaid = isOn(prepay?.enabled) && prepay
  const view = {
    modules: { prepaid },
    isRetail: cfg.site.mode === 'retail',
    user: datas.user,
    version: cfg.version,
    mobile: cfg.mobile,
    imgs_mobile: cfg.mobile && !location.href.includes('/brand.html'),
  }
  layout.outContent(
    '#DynamicContent',
    render('base', () => template.system.base.builder(), view),
  )
  vimo.spin('#Pane-Content .defaultSpinArea')
  afterContent(() => layout.setContentHeight())
  if (prepaid) modules.account.prepaid.bindBalance()
  const { background } = design ?? {}
  if (background) afterPictures(() => modules.system.loadBGImage({ bg: background, elem: $('body .mainbgContainer') }))
}
