import { setContext } from '../../core/context'
import { isFormersPage, redirect } from '../../core/redirect'
import { isDueTime } from '../../core/rules/dueTime'
import { currentRoute, isAnonymousKiosk, isFilled, modesHere } from '../../core/state'
import { vimo } from '../../core/vimo'
import { until } from '../../core/wait'
import { takePrices } from '../branchs/selection'
import { getShopMode } from './page'
import { open } from './screens'

/** Opens the page of an address's parts; false when the route ends early and is not to be reported. */
type Route = (parts: string[]) => boolean

const signedIn = (): boolean => isFilled(vimo.datas.user)
const canSeeMenu = (): boolean => vimo.modules.account.canSeeMenu()

function sendOn(hash: string, reason: string): false {
  redirect(hash, `system.hashChange ${reason}`)
  return false
}

/** The customer comes back to this page after signing in; an old or mistyped address that has led here would lead nowhere. */
function signInFirst(page: string): false {
  vimo.datas.pageAfterSignin = currentRoute().split('/')[0] === page ? location.hash : null
  return sendOn('#!/signin', `#!/${page} && !user`)
}

const selectAddress = (page: string, reason: string): false => sendOn('#!/cart/selectAddress', `#!/${page} ${reason}`)

/** A page for newcomers; whoever is known goes on to his address. The route is complete either way. */
function joinIn(page: string, isKnown: boolean, join: () => boolean): boolean {
  return isKnown ? !selectAddress(page, 'but user exists') : join()
}

/** Opens a screen beside the side cart and the categories. */
const openInMenu: typeof open = (...screen) => {
  vimo.modules.system.loadMenuLayout()
  return open(...screen)
}

const category: Route = ([, id]) => {
  if (!isAnonymousKiosk() && !canSeeMenu()) return false
  if (vimo.datas.cart.branch) return openInMenu(vimo.modules.products, 'load', id)
  vimo.modules.home.chooseFirst()
  return false
}

const terms: Route = (parts) => {
  vimo.modules.system.title.set('<span vimo-lang="system.privacy_policy.title"></span>')
  return open(vimo.modules.system, 'termsOfUseLoad', parts)
}

/** Takes the branch that an address names, with the mode and the due time that follow it. */
function selectBranch(branch: string, choices: string): void {
  const isOther = branch !== vimo.datas.cart.branch
  vimo.modules.branchs.takeMenu(branch)
  const { duetime, mode } = Object.fromEntries(choices.split('&').map((choice) => choice.split('=')))
  setContext({
    branch,
    ...(mode !== undefined && { mode: modesHere().find((one) => one === mode) ?? getShopMode(branch) }),
    ...(duetime !== undefined && { duetime: isDueTime(duetime) ? duetime : 'asap' }),
  })
  if (isOther) takePrices()
}

/** The page that somebody wants to see whose address has lost its end. */
const firstPages: Record<string, string> = {
  category: 'featured',
  catering: 'list',
  legal: 'refund-returns-and-delivery',
}

/** The parts of an address, without the slashes at its end. */
export function wholeParts(path: string): string[] {
  const parts = path.replace(/^\/|\/+$/g, '').split('/')
  const [page = ''] = parts
  return parts.length === 1 && Object.hasOwn(firstPages, page) ? [page, firstPages[page]!] : parts
}

/** The screens by the first part of their address. Any other address leads to the account. */
export const routes: Record<string, Route> = {
  account(parts) {
    if (isFormersPage()) return sendOn('#!/home', 'a page of the former customer')
    return signedIn() ? open(vimo.modules.account, 'load', parts) : signInFirst('account')
  },
  bugs: () => open(vimo.modules.bugs, 'show'),
  cart([, page]) {
    if (!canSeeMenu()) return false
    const { main, selectAddress } = vimo.modules.cart
    return page === 'selectAddress' ? openInMenu(selectAddress, 'list') : openInMenu(main, 'show')
  },
  categories: () => canSeeMenu() && open(vimo.modules.categories, 'page'),
  category,
  subcategory: category,
  catering: (parts) => open(vimo.modules.cart.catering, 'show', parts),
  changelog: (parts) => open(vimo.modules.system, 'changelog', parts),
  checkout: () => canSeeMenu() && openInMenu(vimo.modules.checkout, '_init'),
  complements() {
    const { guestInfos, mode, userAddress } = vimo.datas.cart
    if (!isAnonymousKiosk()) {
      if (!canSeeMenu()) return false
      if (!guestInfos && !signedIn()) return signInFirst('complements')
      if (!guestInfos && mode === 'Delivery' && !userAddress)
        return selectAddress('complements', '&& !cart.userAddress')
    }
    return openInMenu(vimo.modules.complements, 'show')
  },
  guestSelectBranch([, branch = '', choices = '']) {
    const leave = (): void => redirect('#!/home')
    const select = (): void => {
      selectBranch(branch, choices)
      leave()
    }
    const choose = (): void => {
      if (Object.hasOwn(vimo.datas.branchs, branch)) vimo.modules.branchs.settleMenu(branch, select, leave)
      else leave()
    }
    const isKnown = (): boolean => isFilled(vimo.datas.branchs)
    until(isKnown, { every: 20, route: location.hash, limit: 10_000 }, choose, choose)
    return true
  },
  guestSignup: () => open(vimo.modules.signup, 'createAccount'),
  home: (parts) => canSeeMenu() && open(vimo.modules.home, 'show', parts),
  legal([, page]) {
    if (page === 'refund-returns-and-delivery') open(vimo.modules.system, 'refundPolicy')
    vimo.scrollTo('#toTopOfTheWorld', 300)
    return true
  },
  'politique-de-confidentialite-et-conditions-d-utilisation': terms,
  'privacy-policy-and-conditions-of-usage': terms,
  product([, id]) {
    if (!canSeeMenu()) return false
    vimo.modules.categories.load()
    return open(vimo.modules.products.productPage, 'load', id)
  },
  productBuilder: ([, id]) => canSeeMenu() && open(vimo.modules.productBuilder.base, 'show', id),
  signin: () => joinIn('signin', signedIn(), () => open(vimo.modules.signin, 'load')),
  signup: ([, page]) => joinIn('signup', Boolean(vimo.datas.user?.type), () => open(vimo.modules.signup, 'load', page)),
}
