import { setContext } from '../../core/context'
import { firstScreen } from '../../core/firstScreen'
import type { Cart } from '../../core/records'
import { isChosen } from '../../core/rules/chosen'
import { isDueTime } from '../../core/rules/dueTime'
import { isOn } from '../../core/rules/flags'
import { isFilled, modesHere, storeKey } from '../../core/state'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { getShopMode } from './page'
import { followChoice } from './screens'

/** What the address of a hosting page, or a framing page, may choose for the customer. */
export interface PageParams {
  branch?: string
  lang?: string
  category?: string
  product?: string
  mode?: string
  duetime?: string | number
}
type Choice = Pick<Cart, 'branch' | 'mode' | 'duetime'>

/** Parameters that wait for the branches. */
let waiting = 0
let applied = false
/** The page's own address, or a framing page, still has a say in what the first screen shows. */
export const areParamsPending = (): boolean => waiting > 0 || (Boolean(vimo.vars.urlParams) && !applied)

/** Whether a branch may be chosen, and which modes it offers, stands in its record. */
function withBranches({ branch }: PageParams, then: () => void): void {
  waiting++
  const go = (): void => {
    waiting--
    then()
  }
  if (branch) until(() => isFilled(vimo.datas.branchs), { every: 20, limit: 10_000 }, go, go)
  else go()
}

/** The parameters that still count: after a reload or on the way back, the customer's own choices go before them. */
function unanswered(params: PageParams): PageParams {
  const [page] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  if (!page || page.type === 'navigate') return params
  const { branch, duetime, lang, mode, ...pages } = params
  const { cart } = vimo.datas
  return {
    ...pages,
    ...(!cart.branch && !cart.previousBranch && { branch, duetime, mode }),
    ...(!vimo.storage.getItem(storeKey('language')) && { lang }),
  }
}

/**
 * Applies the parameters of the page's own address, before the first screen. True when they name a category or a product
 * and the address has to go: the whole page is then loading anew, or will be as soon as the branches have arrived.
 */
export function applyParams(given: PageParams | undefined): boolean {
  if (!given) return false
  const params = unanswered(given)
  const route = routeOf(params)
  const target = new URL(`${vimo.serverurl}/${vimo.cfg.site.id}${route ?? ''}`, location.href)
  const isElsewhere = route !== undefined && target.href.split('#')[0] !== location.href.split('#')[0]
  withBranches(params, () => {
    const isSettled = prepare(params, isElsewhere ? undefined : route)
    if (!isElsewhere) {
      applied = true
      forgetLink()
      if (!isSettled) askLater(params)
      return
    }
    // The choices about which the customer still has to be asked go along in the address.
    if (!isSettled)
      for (const name of ['branch', 'mode', 'duetime'] as const)
        if (params[name]) target.searchParams.set(name, String(params[name]))
    vimo.modules.cart.saveNow()
    location.replace(target)
  })
  return isElsewhere
}

/** The choices of a link count once. A reload, or a window that is opened from here, would bring them back over the customer's own. */
function forgetLink(): void {
  const address = new URL(location.href)
  const given = (['branch', 'mode', 'duetime'] as const).filter((name) => address.searchParams.has(name))
  if (!given.length) return
  for (const name of given) address.searchParams.delete(name)
  vimo.modules.cart.saveNow()
  history.replaceState(history.state, '', address)
}

/**
 * Takes what a framing page chooses. A page that shows already goes where the same choice of the customer leads, or to the page
 * that is named beside it.
 */
export function takeParams(params: PageParams, page?: string): void {
  withBranches(params, () => {
    const { branchs, cart, home, system } = vimo.modules
    const route = routeOf(params) ?? page
    if (!system.hashChanged_bound) {
      if (!prepare(params, route)) askLater(params)
      return
    }
    speak(params)
    const { branch, ...choice } = choiceOf(params)
    if (branch)
      return branchs.settleMenu(branch, () => {
        setContext(choice)
        branchs.branchSelect(branch, null, route)
        // The search form of the start screen has a due time too.
        if (choice.duetime) cart.duetime.set(choice.duetime)
      })
    setContext(choice)
    const isNew = isFilled(choice)
    if (isNew) cart.update()
    if (route && route !== location.hash) location.hash = route
    else if (isNew && location.hash.startsWith('#!/home')) void home.show()
    else if (isNew) followChoice()
  })
}

/** A link to a branch whose menu would empty the cart waits for the first page, on which the customer can say no. */
function askLater(params: PageParams): void {
  const { hash } = location
  void firstScreen.then(() => takeParams(params, hash || undefined))
}

/**
 * Makes the choices before there is a page, which will open at the route. False when the customer has to be asked first: all
 * stays as it is.
 */
function prepare(params: PageParams, route: string | undefined): boolean {
  const { branchs, cart } = vimo.modules
  speak(params)
  const choice = choiceOf(params)
  if (choice.branch && !branchs.keepsCart(choice.branch) && !cart.isEmpty()) return false
  if (choice.branch) branchs.takeMenu(choice.branch)
  if (route) history.replaceState(history.state, '', route)
  if (!isFilled(choice)) return true
  setContext(choice)
  cart.save()
  return true
}

function speak({ lang }: PageParams): void {
  if (lang && lang !== vimo.cfg.language && vimo.cfg.supportedLanguages.system.includes(lang))
    vimo.functions.language.change(lang)
}

/** The page of the category or product; the one named last wins. */
function routeOf(params: PageParams): string | undefined {
  let route: string | undefined
  for (const [key, value] of Object.entries(params))
    if ((key === 'category' || key === 'product') && value) route = `#!/${key}/${encodeURIComponent(value)}`
  return route
}

/**
 * What the parameters change in the cart, as far as it can be had. With another branch the customer chooses the mode that they
 * don't name; an order whose time nobody has named is wanted as soon as possible.
 */
function choiceOf(params: PageParams): Partial<Choice> {
  const { branchs, cart } = vimo.datas
  const id = params.branch ?? ''
  const branch = Object.hasOwn(branchs, id) && !branchs[id]!.stealth ? branchs[id] : undefined
  // A shop delivers, whatever a link says.
  if (vimo.cfg.site.mode === 'retail')
    return branch && id !== cart.branch ? { branch: id, mode: getShopMode(id), duetime: 'asap' } : {}
  const mode = modesHere().find((one) => one === params.mode)
  const isOffered = !branch || (mode && isOn(branch.configs?.modes?.[mode]?.enabled))
  const isOther = branch && id !== cart.branch
  const isTimeless = mode && isOffered && (isOther || !isChosen(cart.duetime))
  const wanted: Partial<Choice> = {
    ...(isOther && { branch: id, mode: null, duetime: null }),
    ...(isTimeless && { duetime: 'asap' }),
    ...(params.mode && (mode || branch) && { mode: isOffered ? mode : null }),
    ...(isDueTime(params.duetime) && { duetime: String(params.duetime) }),
  }
  const isNew = ([field, value]: [string, unknown]): boolean => cart[field as keyof Choice] !== value
  return Object.fromEntries(Object.entries(wanted).filter(isNew))
}
