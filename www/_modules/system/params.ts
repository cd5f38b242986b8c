import { changed } from '../../core/changed'
import type { Cart } from '../../core/records'
import { isDueTime } from '../../core/rules/dueTime'
import { isOn } from '../../core/rules/flags'
import { isFilled } from '../../core/state'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'

/** What the address of a hosting page, or a framing page, may choose for the customer. */
export interface PageParams {
  branch?: string
  lang?: string
  category?: string
  product?: string
  mode?: string
  duetime?: string | number
}

let applied = false
/** The page's own address still has a say in what the first screen shows. */
export const areParamsPending = (): boolean => Boolean(vimo.vars.urlParams) && !applied

const knowsBranches = (): boolean => isFilled(vimo.datas.branchs)

/**
 * Applies the parameters to the cart and the language. True when they name a category or a product: the whole page is
 * then loading anew, or will be as soon as the branches have arrived.
 */
export function applyParams(params: PageParams | undefined): boolean {
  if (!params) return false
  const route = routeOf(params)
  // Whether a branch may be chosen, and which modes it offers, stands in its record.
  if (params.branch) until(knowsBranches, { every: 20, limit: 10_000 }, apply, apply)
  else apply()
  return route !== undefined

  function apply(): void {
    const isFilledIn = fillCart(params!)
    const { lang } = params!
    if (lang && lang !== vimo.cfg.language && vimo.cfg.supportedLanguages.system.includes(lang))
      vimo.functions.language.change(lang)
    if (route === undefined) {
      applied = true
      if (!isFilledIn) return
      vimo.modules.cart.save()
      // A framing page may choose while the customer looks at the page.
      changed()
      return
    }
    if (isFilledIn) vimo.modules.cart.saveNow()
    openPage(route)
  }
}

/** The page of the category or product; the one named last wins. */
function routeOf(params: PageParams): string | undefined {
  let route: string | undefined
  for (const [key, value] of Object.entries(params))
    if ((key === 'category' || key === 'product') && value) route = `#!/${key}/${encodeURIComponent(value)}`
  return route
}

/** True when the cart has changed. */
function fillCart(params: PageParams): boolean {
  const { cart, branchs } = vimo.datas
  const mode = vimo.vars.modes.find((one) => one === params.mode)
  const duetime = isDueTime(params.duetime) ? String(params.duetime) : undefined
  const branch = params.branch && Object.hasOwn(branchs, params.branch) ? branchs[params.branch] : undefined
  if (branch && !branch.stealth) {
    const offered = mode && isOn(branch.configs?.modes?.[mode]?.enabled)
    Object.assign(cart, {
      branch: params.branch,
      mode: offered ? mode : null,
      duetime: duetime ?? null,
    } satisfies Partial<Cart>)
    return true
  }
  if (mode) cart.mode = mode
  if (duetime) cart.duetime = duetime
  return Boolean(mode || duetime)
}

/** Loads the whole page anew at a route, also when the address differs in nothing but the route. */
function openPage(route: string): void {
  const target = new URL(`${vimo.serverurl}/${vimo.cfg.site.id}${route}`, location.href)
  const samePage = target.href.split('#')[0] === location.href.split('#')[0]
  location.replace(target)
  if (samePage) location.reload()
}
