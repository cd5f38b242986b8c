import { $ } from '../../core/dom'
import { join } from '../../core/late'
import { redirect } from '../../core/redirect'
import { isFilled } from '../../core/state'
import { vimo } from '../../core/vimo'
import { open, showUnavailable } from '../system/screens'

/** The pages of the account by their address. */
const pages: Record<string, (part?: string) => void> = {
  '': () => void open(account.base, 'show'),
  addresses: () => void open(account.addresses, 'list'),
  favoriteProducts: () => void open(vimo.modules.products.favoriteProducts, 'load'),
  orderHistory: () => void open(account.orders.list, 'init'),
  savedOrders: () => void open(account.orders, 'savedOrders'),
  order(id = '') {
    const { orders } = account
    if (id === 'latest') open(orders, 'latest')
    else open(orders, 'openOrder', id)
  },
}

/** Opens a page of the account. Any address that nobody knows leads here too: the present page stays. */
function load([, page = '', part]: string[]): void {
  const { user } = vimo.datas
  if (!location.hash.includes('#!/account')) {
    // Whoever begins at such an address would wait for a page for ever.
    if (!$('#Pane-Content .colwrapper').children().length) showUnavailable()
    return
  }
  if (!isFilled(user)) return redirect('#!/home', 'account.load: nobody is signed in')
  if (page && page !== 'addresses' && user?.accountStatus === 'disabled')
    return redirect('#!/account', 'account.load: the account is disabled')
  if (Object.hasOwn(pages, page)) pages[page]!(part)
  // An old or mistyped link, which he may have followed by way of a sign-in.
  else redirect('#!/account', `account.load: no page ${page}`)
}

const account: typeof vimo.modules.account = join(vimo.modules.account, { load })
